/*
 * Checks which log lines get printed, how they are formatted, and which are kept as records.
 * Switches come from the settings file, SetLogSwitch and EnableLog, and the tests compare the
 * captured lines after changing them. Lines from other threads appear with the next Frame(), while
 * lines of the test's own thread are there at once. Errors and exceptions between StartSaveLog and
 * StopSaveLog go into a bounded list of records and raise an event.
 */
#include <gtest/gtest.h>

#include <thread>

#include "client/core/EventMgr.h"
#include "client/ui/lua/LuaMgr.h"
#include "tests/support/client/ClientWorld.h"

using namespace Orvex;
using engine::log::Kind;

namespace {

struct LogTest : testing::Test, ClientWorld {
    LogTest() { Put("Data/UpSetting.txt", "IsTestMode = 1\n"); }
    // Writing the file is not enough: LoginInit has to run afterwards for the new switches to
    // hold.
    void Settings(const std::string& text) {
        Put("Data/CommonSetting.txt", text);
        LogMgr::LoginInit();
    }
};

}  // namespace

TEST_F(LogTest, TheSettingsDecideWhatIsPrinted) {
    Settings("IS_DEBUG = 0\nIS_PT_ERROR = 1\n");
    LogMgr::Log("formatted {0}", 1);
    LogMgr::LogError("formatted {0}", 2);
    LogMgr::DebugLog("debug");
    // With IS_DEBUG off, an ErrorLog with arguments is silent, while the one with a single text
    // further down is printed. That one is no format either, so its braces stay.
    LogMgr::ErrorLog("debug {0}", 3);
    LogMgr::OutputLog.load()("plain");
    EXPECT_EQ(log.All(), "");
    LogMgr::WarningLog("warning");
    LogMgr::OutputError.load()("plain error");
    LogMgr::ErrorLog("{braces} stay");
    EXPECT_EQ(log.All(), "plain error\n{braces} stay\n");
    // The switch goes over the settings: even the plain ErrorLog that was printed a moment ago is
    // silent now, and the count stays at 2.
    LogMgr::SetLogSwitch(false);
    LogMgr::ErrorLog("silent");
    EXPECT_EQ(log.lines.size(), 2u);

    log.lines.clear();
    LogMgr::SetLogSwitch(true);
    LogMgr::EnableLog = true;
    LogMgr::LogAI("off");
    LogMgr::Log("{0} of {1}", 1, "two");
    LogMgr::DebugLog("{0}", 3);
    // Two strings and a kind select the form for the engine's own lines: the text is not
    // formatted, the stack is not printed, the kind is kept, and an Exception is dropped.
    LogMgr::Log(std::string("an engine's {line}"), std::string("stack"), Kind::Warning);
    LogMgr::Log(std::string("dropped"), std::string("stack"), Kind::Exception);
    EXPECT_EQ(log.All(), "1 of two\n3\nan engine's {line}\n");
    EXPECT_EQ(log.lines.back().kind, Kind::Warning);
}

TEST_F(LogTest, ScriptsFillTheirLinesAndReadTheRecords) {
    Put("Lua/main.lua", "");
    Put("Lua/Dispose.lua", "");
    LuaMgr::Instance();
    LogMgr::SetLogSwitch(true);
    LogMgr::EnableLog = true;
    log.lines.clear();
    // Scripts go through the same names with loosely typed arguments. {3:D2} turns 7 into 07,
    // booleans are written True and False, and a table uses its __tostring. The 2 after 'its
    // stack' is taken as the kind Warning. LogAI, the calls that begin with a number,
    // SaveStackTrace and LogCallback print nothing; LogCallback fills a record instead.
    LuaMgr::DoString(R"(local log = Orvex.LogMgr
        log.Log('a {0}', 5)
        log.Log('{0} of {1}', 'one', 2.5)
        log.Log('a line', 'its stack', 2)
        log.LogWarning('{0}')
        log.LogAI('off')
        log.WriteLog('written', 2)
        log.Log('{0} {1} {2} {3:D2} {4} {5}', true, false, nil, 7, 'x', setmetatable({}, {__tostring = function() return 'row' end}))
        log.DebugLog('{0}', Orvex.CoreEntry.CoreRootObj)
        log.WarningLog('{0} {1}', 1, 2)
        log.ErrorLog('{0}', 'wrong')
        log.WriteLog(0, 'net', 'for the file')
        log.Log(1, 'net', 'for the file')
        log.SaveStackTrace('where')
        log.LogCallback('kept', 'stack', 0))");
    EXPECT_EQ(log.All(),
              "a 5\none of 2.5\na line\n{0}\nwritten\nTrue False nil 07 x row\nSceneObject CoreRoot\n1 2\nwrong\n");
    EXPECT_EQ(log.lines.at(2).kind, Kind::Warning);
    EXPECT_EQ(LuaMgr::DoString("return Orvex.LogMgr.Records[1].Condition").at(0).As<std::string>(), "kept");
    EXPECT_EQ(LuaMgr::DoString("return Orvex.LogMgr.MaxLogRecord").at(0).As<int>(), 20);
    // With the switch off, a script's plain ErrorLog is still printed, unlike the C++ call in the
    // first test; the one with arguments is not.
    LogMgr::SetLogSwitch(false);
    LuaMgr::DoString(R"(local log = Orvex.LogMgr
        log.ErrorLog('always')
        log.ErrorLog('{0}', 'while debugging')
        log.WriteLog('this too', log.WARNING_LOG))");
    EXPECT_TRUE(log.All().ends_with("\nalways\nthis too\n")) << log.All();
}

TEST_F(LogTest, TheLastErrorsAreKeptAndAListenerMayLogItself) {
    int raised = 0;
    struct Ear : engine::Component {
        int* raised;
        // Logs an error from inside the event that an error raises. This must neither raise the
        // event again nor add a record, or it would go round without end.
        void Hear(GameEvent, EventParameter*) { LogMgr::ErrorLog("heard " + std::to_string(++*raised)); }
    };
    auto& ear = engine::SceneObject::Create("ear").Add<Ear>();
    ear.raised = &raised;
    CoreEntry::gEventMgr()->AddListener(GE_RECORD_LOG, EventFunction::Of<&Ear::Hear>(&ear), false);
    LogMgr::ErrorLog("before");
    LogMgr::StartSaveLog();
    // A second start must not make an error count twice.
    LogMgr::StartSaveLog();
    LogMgr::WarningLog("no error");
    for (int i = 1; i <= 20; ++i) LogMgr::ErrorLog("error " + std::to_string(i));
    // The last argument 0 keeps a HOME that is already set, so getenv below surely finds a value.
    setenv("HOME", "/home/anna", 0);
    engine::log::Write(Kind::Exception, "a fault", std::string("in ") + std::getenv("HOME") + "/game");
    LogMgr::StopSaveLog();
    LogMgr::ErrorLog("after");
    // 20 errors and one exception make 21; "before", "after" and the warning raise nothing. The
    // list holds 20, so "error 1" has been pushed out and "error 2" comes first. The home folder
    // in the stack is shown as ~.
    EXPECT_EQ(raised, 21);
    std::string shown = LogMgr::GetLosShow();
    EXPECT_TRUE(shown.starts_with("Error - error 2\nError - error 3\n")) << shown;
    EXPECT_TRUE(shown.ends_with("Error - error 20\nException - a fault\nin ~/game\n")) << shown;
}

TEST_F(LogTest, LinesOfOtherThreadsKeepTheirLevelAndReachTheRecords) {
    LogMgr::StartSaveLog();
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back([] {
            // 4 threads x 5 rounds give 20 errors and 20 warnings, 40 lines in total, which wait
            // for Frame().
            for (int k = 0; k < 5; ++k) LogMgr::LogError("{0}", k), LogMgr::LogWarning("{0}", k);
        });
    for (auto& thread : threads) thread.join();
    EXPECT_TRUE(log.lines.empty());
    Frame();
    EXPECT_EQ(std::count_if(log.lines.begin(), log.lines.end(), [](auto& line) { return line.kind == Kind::Error; }),
              20);
    EXPECT_EQ(log.lines.size(), 40u);
    EXPECT_EQ(LogMgr::Records.size(), 20u);
}

TEST_F(LogTest, ThreadLogPrintsOneLineAFrame) {
    // The log manager has to exist and have had a frame before the thread hands it lines.
    CoreEntry::gLogMgr();
    Frame();
    LogMgr::EnableLog = true;
    log.lines.clear();
    std::thread([] {
        for (const char* line : {"{0}", "second", "third"}) LogMgr::ThreadLog(line);
    }).join();
    Frame();
    EXPECT_EQ(log.All(), "{0}\n");
    // Two frames bring the remaining two lines; the third shows that nothing is printed again.
    Frame();
    Frame();
    Frame();
    EXPECT_EQ(log.All(), "{0}\nsecond\nthird\n");
}
