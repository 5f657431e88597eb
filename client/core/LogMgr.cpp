#include "client/core/LogMgr.h"

#include <cmath>

#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "engine/core/Describe.h"
#include "engine/core/World.h"
#include "engine/device/Application.h"
#include "engine/lua/Script.h"

namespace Orvex {

namespace {

/// The log's listener while lines are saved.
struct SavedLog final : engine::WorldModule {
    explicit SavedLog(engine::World&) {}
    ~SavedLog() override { engine::log::RemoveListener(listener); }
    static SavedLog& Current() { return engine::World::Current().Module<SavedLog>(); }

    int listener = 0;
};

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

/// A script's text, filled with the values that follow it. One without is a finished line.
std::string Filled(const std::string& text, std::vector<engine::Any> values) {
    while (!values.empty() && !values.back()) values.pop_back();
    if (values.empty()) return text;
    std::vector<std::string> texts;
    texts.reserve(values.size());
    std::vector<engine::FormatValue> list;
    for (const engine::Any& value : values) {
        if (!value.IsNumber()) {
            list.emplace_back(texts.emplace_back(value.IsText() ? value.As<std::string>() : value ? "..." : "nil"));
        } else if (double number = value.As<double>(); number == std::floor(number)) {
            list.emplace_back(value.As<int64_t>());
        } else {
            list.emplace_back(number);
        }
    }
    return engine::FormatValues(text, list);
}

// As the scripts call them.
using engine::Any;
void LogLine(const std::string& text, const Any& a, const Any& b, const Any& c, const Any& d) {
    // A text without a place for them comes from the console, with its stack and kind.
    if (text.find('{') == std::string::npos && a.IsText() && b.IsNumber())
        LogMgr::Log(text, a.As<std::string>(), static_cast<LogMgr::Kind>(b.As<int>()));
    else
        LogMgr::Log("{0}", Filled(text, {a, b, c, d}));
}
void WarnLine(const std::string& text, const Any& a, const Any& b, const Any& c, const Any& d) {
    LogMgr::LogWarning("{0}", Filled(text, {a, b, c, d}));
}
void ErrorLine(const std::string& text, const Any& a, const Any& b, const Any& c, const Any& d) {
    LogMgr::LogError("{0}", Filled(text, {a, b, c, d}));
}
void AILine(const std::string& text, const Any& a, const Any& b, const Any& c, const Any& d) {
    LogMgr::LogAI("{0}", Filled(text, {a, b, c, d}));
}
// No switch holds them back.
void UngatedWarning(const std::string& text) { engine::log::Warning(text); }
void UngatedError(const std::string& text) { engine::log::Error(text); }
void WriteLine(const std::string& text, int type, bool) { LogMgr::WriteLog(text, static_cast<LogMgr::LOG_TYPE>(type)); }
std::vector<LogMgr::LogRecord> AllRecords() { return {LogMgr::Records.begin(), LogMgr::Records.end()}; }
int MostRecords() { return LogMgr::MaxLogRecord; }
template <auto* flag>
bool IsOn() {
    return *flag;
}
template <auto* flag>
void Turn(bool on) {
    *flag = on;
}

}  // namespace

void LogMgr::WriteLog(const std::string& msg, LOG_TYPE type, bool) {
    switch (type) {
        case DEGUG_LOG:
            return OutputLog.load()(msg);
        case WARNING_LOG:
            return OutputWarning.load()(msg);
        case ERROR_LOG:
            return OutputError.load()(msg);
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

void LogMgr::ThreadLog(std::string msg) { sQueueMsg.Put(std::move(msg)); }

void LogMgr::StartSaveLog() {
    int& listener = SavedLog::Current().listener;
    if (!listener)
        listener = engine::log::AddListener(
            [](Kind kind, const std::string& text, const std::string& stack) { LogCallback(text, stack, kind); });
}

void LogMgr::StopSaveLog() { engine::log::RemoveListener(std::exchange(SavedLog::Current().listener, 0)); }

void LogMgr::LogCallback(const std::string& condition, const std::string& stackTrace, Kind type) {
    if (type == Kind::Warning || type == Kind::Log) return;
    if (Records.size() >= MaxLogRecord) Records.pop_front();
    Records.push_back({type, condition, stackTrace});
    Raise(GE_RECORD_LOG, EventParameter::Get());
}

std::string LogMgr::GetLosShow() {
    std::string all;
    for (const LogRecord& record : Records) {
        all += engine::Format("{0} - {1}\n", KindName(record.Type), record.Condition);
        if (record.Type == Kind::Exception) all += record.StackTrace + "\n";
    }
    return all;
}

void LogMgr::FrameStep() {
    if (size_t dropped = sQueueMsg.TakeDropped())
        engine::log::Warning(std::to_string(dropped) + " lines of other threads came faster than they are printed");
    if (std::optional<std::string> line = sQueueMsg.TakeFirst(); line && EnableLog) engine::log::Info(*line);
}

void LogMgr::LogRecord::Describe(engine::TypeBuilder<LogRecord>& type) {
    type.Name("Orvex.LogRecord")
        .Property<&LogRecord::Type>()
        .Property<&LogRecord::Condition>()
        .Property<&LogRecord::StackTrace>();
}

void LogMgr::Describe(engine::TypeBuilder<LogMgr>& type) {
    type.Property<&LogMgr::ClassName>()
        .Property<&LogMgr::FileName>()
        .Property<&LogMgr::useAssetBoundle>()
        .Property<&LogMgr::onOutputLog>()
        .Property<&LogMgr::isDebug>()
        .Property<&LogMgr::GMSwitch, &LogMgr::SetGMSwitch>()
        .Property<&LogMgr::DebugInfo, &LogMgr::SetDebugInfo>()
        .Property<&IsOn<&LogMgr::EnableLog>, &Turn<&LogMgr::EnableLog>>("EnableLog")
        .Property<&IsOn<&LogMgr::ShowAILog>, &Turn<&LogMgr::ShowAILog>>("ShowAILog")
        .Method<&LogLine>("Log")
        .Method<&WarnLine>("LogWarning")
        .Method<&ErrorLine>("LogError")
        .Method<&AILine>("LogAI")
        .Method<static_cast<void (*)(std::string_view)>(&LogMgr::DebugLog<>)>()
        .Method<&UngatedWarning>("WarningLog")
        .Method<&UngatedError>("ErrorLog")
        .Method<&WriteLine, true>("WriteLog")
        .Method<&LogMgr::LogCallback>()
        .Property<&AllRecords>("Records")
        .Property<&MostRecords>("MaxLogRecord")
        .Method<&LogMgr::SetLogSwitch>()
        .Method<&LogMgr::init>()
        .Method<&LogMgr::LoginInit>()
        .Method<&LogMgr::ThreadLog>()
        .Method<&LogMgr::StartSaveLog>()
        .Method<&LogMgr::StopSaveLog>()
        .Method<&LogMgr::GetLosShow>();
}

}  // namespace Orvex
