#pragma once

#include <atomic>
#include <deque>
#include <functional>
#include <string>

#include "engine/core/Component.h"
#include "engine/core/Inbox.h"
#include "engine/core/Log.h"
#include "engine/core/WorldValue.h"
#include "engine/text/Format.h"

namespace Orvex {

/// The client's one logging front. The settings decide what reaches the console. Any thread may write.
class LogMgr final : public engine::Component {
public:
    using Kind = engine::log::Kind;
    using Output = void (*)(std::string_view line);
    enum LogLevel : int { INFO = 0, WARNING = 1, ERROR = 2 };
    enum LOG_TYPE : int { DEGUG_LOG = 0, WARNING_LOG = 1, ERROR_LOG = 2 };

    /// An error line kept for the in-game view.
    struct LogRecord {
        Kind Type = Kind::Error;
        std::string Condition;
        std::string StackTrace;
        static void Describe(engine::TypeBuilder<LogRecord>& type);
    };

    inline static const std::string ClassName = "Orvex.LogMgr";
    inline static const std::string FileName = "LogMgr";
    static constexpr int MaxLogRecord = 20;

    // Where finished lines go; each can be switched to its silent form.
    inline static engine::WorldValue<std::atomic<Output>> OutputLog = engine::log::Info;
    inline static engine::WorldValue<std::atomic<Output>> OutputWarning = engine::log::Warning;
    inline static engine::WorldValue<std::atomic<Output>> OutputError = engine::log::Error;
    static void LogNull(std::string_view) {}
    static void LogWarningNull(std::string_view) {}
    static void LogErrorNull(std::string_view) {}

    inline static engine::WorldValue<std::atomic<bool>> m_isDebug = true;
    inline static engine::WorldValue<std::atomic<bool>> EnableLog = false;
    inline static engine::WorldValue<std::atomic<bool>> ShowAILog = false;
    inline static engine::WorldValue<bool> useAssetBoundle = false;
    inline static engine::WorldValue<bool> mGMSwitch = true;
    inline static engine::WorldValue<bool> mDebugInfo = true;
    inline static engine::WorldValue<std::function<void(const std::string&)>> onOutputLog;
    inline static engine::WorldValue<std::deque<LogRecord>> Records;  // oldest first

    // Nothing is formatted while EnableLog is off or the output silent.
    template <class... A>
    static void Log(std::string_view format, const A&... args) {
        if (EnableLog) Put(OutputLog, LogNull, format, args...);
    }
    template <class... A>
    static void LogWarning(std::string_view format, const A&... args) {
        if (EnableLog) Put(OutputWarning, LogWarningNull, format, args...);
    }
    template <class... A>
    static void LogError(std::string_view format, const A&... args) {
        if (EnableLog) Put(OutputError, LogErrorNull, format, args...);
    }
    template <class... A>
    static void LogAI(std::string_view format, const A&... args) {
        if (ShowAILog) LogWarning(format, args...);
    }

    // The debug family: a text without arguments goes out as it is, braces included.
    template <class... A>
    static void DebugLog(std::string_view text, const A&... args) {
        if (m_isDebug) WriteLog(Finished(text, args...), DEGUG_LOG);
    }
    template <class... A>
    static void WarningLog(std::string_view text, const A&... args) {
        if (sizeof...(A) == 0 || m_isDebug) WriteLog(Finished(text, args...), WARNING_LOG);
    }
    template <class... A>
    static void ErrorLog(std::string_view text, const A&... args) {
        if (sizeof...(A) == 0 || m_isDebug) WriteLog(Finished(text, args...), ERROR_LOG);
    }
    static void WriteLog(const std::string& msg, LOG_TYPE type, bool showInConsole = true);
    /// Into the debug family by its kind; asserts and exceptions are dropped.
    static void Log(const std::string& logString, const std::string& stackTrace, Kind type);

    static bool isDebug() { return m_isDebug; }
    static void SetLogSwitch(bool value);
    static bool GMSwitch() { return mGMSwitch; }
    static void SetGMSwitch(bool value) { mGMSwitch = value; }
    static bool DebugInfo() { return mDebugInfo; }
    static void SetDebugInfo(bool value) { mDebugInfo = value; }
    static void init();
    /// Sets all switches from the client settings.
    static void LoginInit();

    /// For other threads: one such line is printed a frame.
    static void ThreadLog(std::string msg);

    // The lines of all threads are recorded on the main thread. A listener of GE_RECORD_LOG may log: its own lines are
    // not recorded.
    static void StartSaveLog();
    static void StopSaveLog();
    /// Keeps errors, asserts and exceptions, the last 20, and raises GE_RECORD_LOG for each.
    static void LogCallback(const std::string& condition, const std::string& stackTrace, Kind type);
    static std::string GetLosShow();

    // The log file belongs to the desktop editor alone.
    static void Log(LogLevel, const std::string&, const std::string&) {}
    static void WriteLog(LogLevel, const std::string&, const std::string&) {}
    static void SaveStackTrace(const std::string&) {}

    void OnStart() override;
    void FrameStep() override;
    void OnDestroyed() override { sQueueMsg.TakeAll(); }

    static void Describe(engine::TypeBuilder<LogMgr>& type);

private:
    template <class... A>
    static void Put(Output output, Output silent, std::string_view format, const A&... args) {
        if (output != silent) output(engine::Format(format, args...));
    }
    template <class... A>
    static std::string Finished(std::string_view text, const A&... args) {
        if constexpr (sizeof...(A) == 0)
            return std::string(text);
        else
            return engine::Format(text, args...);
    }
    static void SetOutputs(bool on);

    inline static engine::Inbox<std::string> sQueueMsg{1024};
};

}  // namespace Orvex
