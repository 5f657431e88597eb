#include "client/core/LogMgr.h"

#include "client/config/CommonSetting.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "engine/core/Describe.h"
#include "engine/device/Application.h"

namespace Orvex {

namespace {

// Lines that no frame has printed yet; more are dropped.
constexpr size_t mostThreadLines = 1024;

const char* KindName(LogMgr::Kind kind) {
    switch (kind) {
        case LogMgr::Kind::Assert:
            return "Assert";
        case LogMgr::Kind::Exception:
            return "Exception";
        default:
            return "Error";
    }
}

// As the scripts call them: with a finished line.
void LogLine(const std::string& text) { LogMgr::Log("{0}", text); }
void WarnLine(const std::string& text) { LogMgr::LogWarning("{0}", text); }
void ErrorLine(const std::string& text) { LogMgr::LogError("{0}", text); }
template <std::atomic<bool>* flag>
bool IsOn() {
    return *flag;
}
template <std::atomic<bool>* flag>
void Turn(bool on) {
    *flag = on;
}

}  // namespace

LogMgr::Queue& LogMgr::sQueueMsg() {
    static Queue queue;
    return queue;
}

void LogMgr::WriteLog(const std::string& msg, LOG_TYPE type, bool) {
    switch (type) {
        case DEGUG_LOG:
            return engine::log::Info(msg);
        case WARNING_LOG:
            return engine::log::Warning(msg);
        case ERROR_LOG:
            return engine::log::Error(msg);
    }
}

void LogMgr::Log(const std::string& logString, const std::string&, Kind type) {
    if (!m_isDebug) return;
    if (type == Kind::Error) ErrorLog(logString);
    if (type == Kind::Warning) WarningLog(logString);
    if (type == Kind::Log) DebugLog(logString);
}

void LogMgr::SetOutputs(bool on) {
    OutputLog = on ? Output(engine::log::Info) : LogNull;
    OutputWarning = on ? Output(engine::log::Warning) : LogWarningNull;
    OutputError = on ? Output(engine::log::Error) : LogErrorNull;
}

void LogMgr::SetLogSwitch(bool value) {
    m_isDebug = value;
    if (value) engine::Application::SetTargetFrameRate(0);
    SetOutputs(value);
}

void LogMgr::init() { SetOutputs(m_isDebug); }

void LogMgr::LoginInit() {
    CommonSetting& settings = CommonSetting::Instance();
    mGMSwitch = settings.GetBoolValue("GMSwitch");
    mDebugInfo = settings.GetBoolValue("DebugInfo");
    m_isDebug = settings.GetBoolValue("IS_DEBUG");
    EnableLog = m_isDebug.load();
    SetOutputs(m_isDebug);
    if (!m_isDebug && settings.GetBoolValue("IS_PT_ERROR")) OutputError = engine::log::Error;
}

void LogMgr::ThreadLog(std::string msg) {
    Queue& queue = sQueueMsg();
    std::lock_guard guard(queue.lock);
    if (queue.lines.size() == mostThreadLines) msg = "Lines of other threads come faster than they are printed";
    if (queue.lines.size() <= mostThreadLines) queue.lines.push_back(std::move(msg));
}

void LogMgr::StartSaveLog() {
    if (!m_listener)
        m_listener = engine::log::AddListener(
            [](Kind kind, const std::string& text, const std::string& stack) { LogCallback(text, stack, kind); });
}

void LogMgr::StopSaveLog() { engine::log::RemoveListener(std::exchange(m_listener, 0)); }

void LogMgr::LogCallback(const std::string& condition, const std::string& stackTrace, Kind type) {
    if (type == Kind::Warning || type == Kind::Log) return;
    if (Records.size() >= MaxLogRecord) Records.pop_front();
    Records.push_back({type, condition, stackTrace});
    if (auto events = CoreEntry::gEventMgr()) events->TriggerEvent(GE_RECORD_LOG, EventParameter::Get());
}

std::string LogMgr::GetLosShow() {
    std::string all;
    for (const LogRecord& record : Records) {
        all += engine::Format("{0} - {1}\n", KindName(record.Type), record.Condition);
        if (record.Type == Kind::Exception) all += record.StackTrace + "\n";
    }
    return all;
}

void LogMgr::Reset() {
    StopSaveLog();
    Records.clear();
    m_isDebug = mGMSwitch = mDebugInfo = true;
    EnableLog = ShowAILog = false;
    init();
}

void LogMgr::OnStart() {
    init();
    LoginInit();
}

void LogMgr::FrameStep() {
    Queue& queue = sQueueMsg();
    std::string line;
    {
        std::lock_guard guard(queue.lock);
        if (queue.lines.empty()) return;
        line = std::move(queue.lines.front());
        queue.lines.pop_front();
    }
    if (EnableLog) engine::log::Info(line);
}

void LogMgr::LogRecord::Describe(engine::TypeBuilder<LogRecord>& type) {
    type.Name("Orvex.LogRecord")
        .Field<&LogRecord::Type>("Type")
        .Field<&LogRecord::Condition>("Condition")
        .Field<&LogRecord::StackTrace>("StackTrace");
}

void LogMgr::Describe(engine::TypeBuilder<LogMgr>& type) {
    using Line = void (*)(std::string_view);
    type.Name("Orvex.LogMgr")
        .Base<engine::Component>()
        .Field<&LogMgr::ClassName>("ClassName")
        .Field<&LogMgr::FileName>("FileName")
        .Field<&LogMgr::useAssetBoundle>("useAssetBoundle")
        .Field<&LogMgr::onOutputLog>("onOutputLog")
        .Property<&LogMgr::isDebug>("isDebug")
        .Property<&LogMgr::GMSwitch, &LogMgr::SetGMSwitch>("GMSwitch")
        .Property<&LogMgr::DebugInfo, &LogMgr::SetDebugInfo>("DebugInfo")
        .Property<&IsOn<&LogMgr::EnableLog>, &Turn<&LogMgr::EnableLog>>("EnableLog")
        .Property<&IsOn<&LogMgr::ShowAILog>, &Turn<&LogMgr::ShowAILog>>("ShowAILog")
        .Method<&LogLine>("Log")
        .Method<&WarnLine>("LogWarning")
        .Method<&ErrorLine>("LogError")
        .Method<static_cast<Line>(&LogMgr::DebugLog<>)>("DebugLog")
        .Method<static_cast<Line>(&LogMgr::WarningLog<>)>("WarningLog")
        .Method<static_cast<Line>(&LogMgr::ErrorLog<>)>("ErrorLog")
        .Method<&LogMgr::SetLogSwitch>("SetLogSwitch")
        .Method<&LogMgr::init>("init")
        .Method<&LogMgr::LoginInit>("LoginInit")
        .Method<&LogMgr::ThreadLog>("ThreadLog")
        .Method<&LogMgr::StartSaveLog>("StartSaveLog")
        .Method<&LogMgr::StopSaveLog>("StopSaveLog")
        .Method<&LogMgr::GetLosShow>("GetLosShow");
}

}  // namespace Orvex
