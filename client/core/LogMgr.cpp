/*
 * Carries log lines from native code, scripts and other threads to the engine's log, and keeps
 * recent errors for display. EnableLog gates the Log family and m_isDebug the debug family, though
 * finished warnings and errors pass the latter. Both families write through three outputs, which
 * SetOutputs makes real or silent. ThreadLog lines wait in a queue until FrameStep prints them.
 * After StartSaveLog, the engine's log calls LogCallback, which fills Records and raises
 * GE_RECORD_LOG.
 */
#include "client/core/LogMgr.h"

#include <cstdlib>
#include <span>
#include <variant>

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
    // Ends the recording with the world, even if StopSaveLog was never called.
    ~SavedLog() override { engine::log::RemoveListener(listener); }
    static SavedLog& Current() { return engine::World::Current().Module<SavedLog>(); }

    // 0 while nothing is registered; StartSaveLog tests for it.
    int listener = 0;
};

const char* KindName(LogMgr::Kind kind) {
    switch (kind) {
        case LogMgr::Kind::Assert:
            return "Assert";
        case LogMgr::Kind::Exception:
            return "Exception";
        // Warnings and plain lines would land here too, but LogCallback keeps neither.
        default:
            return "Error";
    }
}

/// Published scripts read what is kept, and the player's home folder often has the player's name.
std::string WithoutHome(std::string text) {
    const char* home = std::getenv("HOME");
    // Without HOME the folder is empty and the loop must not start: an empty text is found at
    // every position, so each pass would insert another "~" without end.
    const std::string_view folder = home ? home : "";
    for (size_t at = folder.empty() ? text.npos : text.find(folder); at != text.npos; at = text.find(folder, at + 1))
        text.replace(at, folder.size(), "~");
    return text;
}

/// What a script hands over, however much it is, ready for Format. Truth values, objects and tables are texts.
struct Arguments {
    std::vector<std::variant<int64_t, double, std::string>> all;

    // Whole numbers only: 3 counts, 3.5 is held as a double and does not.
    bool HasNumber(size_t at) const { return at < all.size() && std::holds_alternative<int64_t>(all[at]); }
    bool HasText(size_t at) const { return at < all.size() && std::holds_alternative<std::string>(all[at]); }
};

/// The first, filled with those behind it. One alone is a finished line.
std::string Filled(const Arguments& arguments) {
    std::vector<engine::FormatValue> values;
    for (const auto& argument : arguments.all)
        std::visit([&](const auto& value) { values.emplace_back(value); }, argument);
    // first(1) below needs at least one value.
    if (values.empty()) return "";
    // Going through "{0}" turns a first argument that is a number into text as well.
    std::string line = engine::FormatValues("{0}", std::span(values).first(1));
    // The places count from the second argument: "hp {0}/{1}" with 3 and 5 gives "hp 3/5". A
    // single argument is never read as a format, so its braces stay.
    return values.size() == 1 ? line : engine::FormatValues(line, std::span(values).subspan(1));
}

// As the scripts call them.
void LogLine(const Arguments& line) {
    // The log file, which belongs to the desktop editor alone: a level, a channel and a text.
    if (line.all.size() == 3 && line.HasNumber(0)) return;
    // A text without a place for them comes from the console, with its stack and kind.
    if (line.all.size() == 3 && line.HasText(0) && line.HasText(1) && line.HasNumber(2))
        if (const auto& text = std::get<std::string>(line.all[0]); text.find('{') == std::string::npos)
            return LogMgr::Log(text, std::get<std::string>(line.all[1]),
                               static_cast<LogMgr::Kind>(std::get<int64_t>(line.all[2])));
    // The line is already filled. Passing it as a value for "{0}" keeps braces left in it from
    // being read as places again.
    LogMgr::Log("{0}", Filled(line));
}
void WarnLine(const Arguments& line) { LogMgr::LogWarning("{0}", Filled(line)); }
void ErrorLine(const Arguments& line) { LogMgr::LogError("{0}", Filled(line)); }
void AILine(const Arguments& line) { LogMgr::LogAI("{0}", Filled(line)); }
// DebugLog prints a text without arguments as it is, so this one needs no "{0}".
void DebugLine(const Arguments& line) { LogMgr::DebugLog(Filled(line)); }
// No switch holds a finished line back.
void UngatedWarning(const Arguments& line) {
    // Goes straight to the engine's log, not through OutputWarning, so SetLogSwitch(false) does
    // not silence a finished line.
    if (line.all.size() == 1 || LogMgr::isDebug()) engine::log::Warning(Filled(line));
}
void UngatedError(const Arguments& line) {
    if (line.all.size() == 1 || LogMgr::isDebug()) engine::log::Error(Filled(line));
}
void WriteLine(const std::string& text, int type, bool) {
    if (type == LogMgr::DEGUG_LOG) engine::log::Info(text);
    if (type == LogMgr::WARNING_LOG) engine::log::Warning(text);
    if (type == LogMgr::ERROR_LOG) engine::log::Error(text);
}
// A copy, so records that come or go later do not change a list already handed out.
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

}  // namespace Orvex

// Collects all arguments of a script's call from the given index on, which lets the functions
// above take any number of them.
template <>
struct engine::lua::Argument<const Orvex::Arguments&> {
    Orvex::Arguments taken;

    Argument(lua_State* lua, int first) {
        for (int index = first, end = first + CountFrom(lua, first); index < end; ++index) {
            // Whole numbers are tried first so that they stay int64_t, which HasNumber looks for.
            // Truth values become "True" or "False", unlike Lua's own spelling. Nil is kept away
            // from TakeText and ends, like tables, at Lua's tostring, which makes it "nil".
            if (int64_t whole = 0; TakeInteger(lua, index, whole))
                taken.all.emplace_back(whole);
            else if (double number = 0; TakeNumber(lua, index, number))
                taken.all.emplace_back(number);
            else if (bool is = false; TakeBool(lua, index, is))
                taken.all.emplace_back(is ? "True" : "False");
            else if (std::string text; !IsNil(lua, index) && TakeText(lua, index, text))
                taken.all.emplace_back(std::move(text));
            else
                taken.all.emplace_back(LuaFunction<std::string(Value)>("tostring")(Take<Value>(lua, index)));
        }
    }
    const Orvex::Arguments& Pass() const { return taken; }
    static int Fits(lua_State*, int) { return 1; }
};

namespace Orvex {

// Tests no switch itself: the callers do that, and a silent output swallows the line. load() takes
// the pointer in one step, as another thread may be switching it.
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
    // Needed here, because WarningLog and ErrorLog let a text without arguments through even when
    // m_isDebug is off.
    if (!m_isDebug) return;
    if (type == Kind::Error) ErrorLog(logString);
    if (type == Kind::Warning) WarningLog(logString);
    if (type == Kind::Log) DebugLog(logString);
}

// Silent means a function that does nothing, not null. WriteLog can therefore call an output
// without a test, and Put compares with the silent one to skip the formatting.
void LogMgr::SetOutputs(bool on) {
    OutputLog = on ? Output(engine::log::Info) : LogNull;
    OutputWarning = on ? Output(engine::log::Warning) : LogWarningNull;
    OutputError = on ? Output(engine::log::Error) : LogErrorNull;
}

void LogMgr::SetLogSwitch(bool value) {
    m_isDebug = value;
    // Only switching on touches the frame rate; switching off leaves it as it is.
    if (value) engine::Application::SetTargetFrameRate(0);
    SetOutputs(value);
}

// Setting m_isDebug directly moves no output; this brings the three in line with it.
void LogMgr::init() { SetOutputs(m_isDebug); }

void LogMgr::ThreadLog(std::string msg) { sQueueMsg.Put(std::move(msg)); }

void LogMgr::StartSaveLog() {
    int& listener = SavedLog::Current().listener;
    // A second call changes nothing; another listener would record each line twice.
    if (!listener)
        listener = engine::log::AddListener(
            [](Kind kind, const std::string& text, const std::string& stack) { LogCallback(text, stack, kind); });
}

// The exchange leaves 0 behind, so a later StartSaveLog registers anew and the destructor does not
// remove the same listener again.
void LogMgr::StopSaveLog() { engine::log::RemoveListener(std::exchange(SavedLog::Current().listener, 0)); }

void LogMgr::LogCallback(const std::string& condition, const std::string& stackTrace, Kind type) {
    if (type == Kind::Warning || type == Kind::Log) return;
    // Makes room before adding: with 20 kept, the 21st pushes out the oldest.
    if (Records.size() >= MaxLogRecord) Records.pop_front();
    Records.push_back({type, WithoutHome(condition), WithoutHome(stackTrace)});
    // Raised once the record is stored, so a listener that calls GetLosShow finds it there. The
    // parameter carries nothing.
    Raise(GE_RECORD_LOG, EventParameter::Get());
}

std::string LogMgr::GetLosShow() {
    std::string all;
    for (const LogRecord& record : Records) {
        all += engine::Format("{0} - {1}\n", KindName(record.Type), record.Condition);
        // Only exceptions show their stack; the others take one line, such as "Error - text".
        if (record.Type == Kind::Exception) all += record.StackTrace + "\n";
    }
    return all;
}

void LogMgr::FrameStep() {
    if (size_t dropped = sQueueMsg.TakeDropped())
        engine::log::Warning(std::to_string(dropped) + " lines of other threads came faster than they are printed");
    // The line is taken even while EnableLog is off. Otherwise old lines would pile up and be
    // printed once it is switched on.
    if (std::optional<std::string> line = sQueueMsg.TakeFirst(); line && EnableLog) engine::log::Info(*line);
}

void LogMgr::LogRecord::Describe(engine::TypeBuilder<LogRecord>& type) {
    type.Name("Orvex.LogRecord")
        .Property<&LogRecord::Type>()
        .Property<&LogRecord::Condition>()
        .Property<&LogRecord::StackTrace>();
}

// The Log family is bound to the free functions above, which take a script's arguments in any
// number. WriteLog stands twice: the form with a LOG_TYPE number prints, the one with a LogLevel
// does nothing.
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
        .Method<&DebugLine>("DebugLog")
        .Method<&UngatedWarning>("WarningLog")
        .Method<&UngatedError>("ErrorLog")
        .Method<&WriteLine, true>("WriteLog")
        .Method<engine::Overload<LogLevel, const std::string&, const std::string&>(&LogMgr::WriteLog)>("WriteLog")
        .Method<&LogMgr::SaveStackTrace>()
        .Method<&LogMgr::LogCallback>()
        .Property<&AllRecords>("Records")
        .Property<&MostRecords>("MaxLogRecord")
        .Method<&LogMgr::SetLogSwitch>()
        .Method<&LogMgr::init>()
        .Method<&LogMgr::LoginInit>()
        .Method<&LogMgr::ThreadLog>()
        .Method<&LogMgr::StartSaveLog>()
        .Method<&LogMgr::StopSaveLog>()
        .Method<&LogMgr::GetLosShow>()
        .Constants<LOG_TYPE>()
        .Constants<LogLevel>();
}

}  // namespace Orvex
