/*
 * Plays the client from its start scene against game servers that run inside the test. The fixture
 * prepares the content and loads the first scene; a test then logs in through the Lua function
 * Login.Start, travels, and disturbs the link or the server. Progress comes from repeated frames
 * with a condition checked after each, since client and server answer each other over real local
 * connections. Results are read from the client's scene, map and panels, from the server's request
 * and link counts, and from the log, where a script error shows up as a traceback.
 */
#include <gtest/gtest.h>

#include <filesystem>

#include "client/actors/MainPlayer.h"
#include "client/assets/settings/CommonSetting.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/LocalizeDocument.h"
#include "client/core/CoreEntry.h"
#include "client/features/player/RoleMgr.h"
#include "client/net/NetMgr.h"
#include "client/net/game/NetLogicGame.h"
#include "client/net/game/NetReconnect.h"
#include "client/net/records/Bag.h"
#include "client/net/records/Guild.h"
#include "client/net/records/Login.h"
#include "client/net/records/MagicKey.h"
#include "client/start/GameFunction.h"
#include "client/start/Program.h"
#include "client/ui/lua/LuaMgr.h"
#include "client/ui/panels/MainPanelMgr.h"
#include "client/world/MapMgr.h"
#include "demo/GameMaps.h"
#include "demo/GameServer.h"
#include "engine/input/Input.h"
#include "engine/resource/Resources.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "tests/support/client/ClientWorld.h"

using namespace Orvex;

namespace {

/// The client from its first scene on, with the game server beside it.
class StartTest : public testing::Test, public ClientWorld {
protected:
    // The server is a member, so it already exists when this body runs. The content folder and the
    // layer names have to be in place before LoadScene, which starts the client.
    StartTest() {
        // Without a content server: all assets are built in.
        std::filesystem::copy("content", content.Path(), std::filesystem::copy_options::recursive);
        Put("Data/UpSetting.txt", "IsTestMode = 1");
        engine::Resources::Current().SetFolder(content.Path());
        Program::NameLayers();
        engine::Resources::Current().LoadScene("Start");
    }

    /// Something else may keep the machine busy.
    bool WaitUntil(const std::function<bool()>& condition) { return ClientWorld::WaitUntil(condition, 30); }
    /// The game's clock runs ahead of the servers': nothing here takes as long as for a player.
    bool Soon(const std::function<bool()>& condition) {
        // The comma runs one frame of 0.05 first and then looks at the condition, so a condition
        // is checked at least once after a frame.
        return WaitUntil([&] { return Frame(0.05f), condition(); });
    }
    bool InScene(const std::string& name) {
        return Soon([&] { return world.SceneName() == name; });
    }
    void Run(const std::string& chunk) { LuaMgr::Instance()->DoString(chunk); }
    // A fatal assertion in a helper like this one leaves the helper but not the test that called
    // it.
    void LogIn() {
        ASSERT_TRUE(InScene("SceneLogin")) << log.All();
        Enter();
    }
    // The Lua call is put together as text, so the account must not contain a quote. picksRole
    // true leaves the choice of a role to the player; with false the login creates or takes one by
    // itself and goes on into the world. The callback keeps the latest message in the global
    // status.
    void StartLogin(const demo::GameServer& at, bool picksRole = false, const std::string& account = "Mira") {
        Run("Login.Start({id = 1, ip = '127.0.0.1', port = " + std::to_string(at.Port()) + "}, '" + account +
            "', function(text, isOver) status = text end, " + (picksRole ? "true" : "false") + ")");
    }
    void Enter() { Enter(server); }
    void Enter(const demo::GameServer& at) {
        StartLogin(at);
        // The scene's name alone is not enough: the map may still be loading when it already reads
        // "Field".
        ASSERT_TRUE(Soon([&] { return world.SceneName() == "Field" && !MapMgr::Instance().IsLoading; })) << log.All();
    }

    /// Without a question it is false.
    static bool AnswerOK() {
        PanelBase* question = MainPanelMgr::Instance()->GetDialog("UICommonTk");
        if (question) question->GetNode().FindChild("Frame/Answers/OK")->Owner().Get<engine::Button>()->onClick();
        // The pointer serves as a bool here and is not followed again, since the click may have
        // closed the dialog.
        return question;
    }
    // Waits for a question and, by looking for it, also answers it with OK. Whoever calls this has
    // agreed to what the question proposes.
    bool IsAsked() {
        bool isAsked = false;
        return Soon([&] { return isAsked |= AnswerOK(); });
    }

    /// The server has the player in the map that the client shows.
    bool IsInWorld() {
        // Joins both views: the server needs a link with a role that stands in the instance the
        // client entered, and the client must be connected and done loading. The instance is
        // compared instead of the map's id, so a stay in an earlier instance of the same map does
        // not count.
        bool isThere = false;
        server.ForEachLink([&](demo::GameLink& link) {
            isThere |= link.role != 0 && link.view.isThere && link.view.instance == MapMgr::Instance().EnterMapUId;
        });
        return isThere && CoreEntry::netMgr()->IsNetConnectted() && !MapMgr::Instance().IsLoading;
    }

    demo::GameServer server;

public:
    // Public because a test is a class derived from the fixture, and C++ does not let it form
    // &StartTest::CutLinks from a protected member.
    void CutLinks(GameEvent, EventParameter*) { server.CutLinks(); }
};

}  // namespace

TEST_F(StartTest, ThePlayerLogsInLosesTheLinkGoesOnAndLeaves) {
    LogIn();
    auto net = CoreEntry::netMgr();
    EXPECT_TRUE(net->IsLogin());
    EXPECT_TRUE(Soon([&] { return !net->HearBeatDelay().empty(); }));

    server.CloseLinks(7);
    ASSERT_TRUE(Soon([&] { return !net->IsNetConnectted(); }));
    EXPECT_TRUE(Soon([&] {
        // The tip is asked for again in each round of the wait, until its line exists and shows
        // the text of the localized document.
        NetReconnect::Current()->ShowTips(" Time out:");
        engine::SceneObject* line = world.Find("TipLine(Clone)");
        return line && line->GetFirstInTree<engine::Text>(true)->text == LocalizeDocument::GetDoc(10765);
    })) << "the player learns why the world stands still";
    // One request must be enough: a second C_RECONNECT would make the count 2 and fail the wait.
    ASSERT_TRUE(Soon([&] { return server.CountRequests(NetMsgDef::C_RECONNECT) == 1 && net->IsNetConnectted(); }))
        << log.All();
    const double up = engine::Now();
    ASSERT_TRUE(Soon([&] { return !net->HearBeatDelay().empty(); }));
    EXPECT_LT(engine::Now() - up, 5) << "the first heartbeat goes over the new link";
    EXPECT_EQ(world.SceneName(), "Field");

    NetReconnect::Current()->onBtnGotoLogin();
    EXPECT_TRUE(InScene("SceneLogin"));
    EXPECT_TRUE(Soon([&] {
        int links = 0;
        server.ForEachLink([&](demo::GameLink&) { ++links; });
        return links == 0;
    })) << "else the player goes on standing in the world";
    // The second entry is a new login, so the count of reconnects stays at 1.
    Enter();
    EXPECT_EQ(server.CountRequests(NetMsgDef::C_RECONNECT), 1);
    EXPECT_FALSE(log.Has("traceback")) << log.All();
    world.Quit();
}

TEST_F(StartTest, ThePlayerTriesAgainWhenTheServerWasNotThere) {
    ASSERT_TRUE(InScene("SceneLogin"));
    // The listener is a temporary that is gone at the end of the statement. What remains is a port
    // number on which nobody answers.
    const int port = std::make_unique<engine::TcpListener>()->Port();  // free again
    // Counts the final answer alone; messages on the way come with isOver false.
    Run("failures = 0 Login.Start({id = 1, ip = '127.0.0.1', port = " + std::to_string(port) +
        "}, 'Mira', function(text, isOver) if isOver then failures = failures + 1 end end)");
    auto failures = [] { return engine::lua::Environment::Current()->Globals().Get<int>("failures"); };
    ASSERT_TRUE(Soon([&] { return failures() == 1; }));
    LogIn();
    // The failed try went to the other port, so this server sees a single login.
    EXPECT_EQ(server.CountRequests(NetMsgDef::C_LOGIN), 1);
    // The text means "registered twice": the second try must not register its handlers on top of
    // those of the first.
    EXPECT_FALSE(log.Has("重复注册")) << log.All();
}

TEST_F(StartTest, ALinkLostDuringTheLoginIsToldAndThePlayerTriesAgain) {
    ASSERT_TRUE(InScene("SceneLogin"));
    auto global = [](const char* name) {
        return engine::lua::Environment::Current()->Globals().Get<std::string>(name);
    };
    // Resets status and over before it starts, so the answer of an earlier round cannot satisfy
    // the next wait.
    const std::string start =
        "status, over = '', 'no' Login.Start({id = 1, ip = '127.0.0.1', port = " + std::to_string(server.Port()) +
        "}, 'Ann', function(text, isOver) status, over = text, isOver and 'yes' or 'no' end)";
    // The link is cut at one request of the login after the other: the login itself, the creation
    // of the role, the entry into the game. The script has to hear a final answer after each of
    // them, and the next round starts from the same scene.
    for (int16_t id : {NetMsgDef::C_LOGIN, NetMsgDef::C_CREATEROLE, NetMsgDef::C_ENTERGAME}) {
        server.Misbehave({.cutAt = id});
        Run(start);
        ASSERT_TRUE(Soon([&] { return global("over") == "yes"; })) << id << "\n" << log.All();
        EXPECT_EQ(global("status"), "The server does not answer. Try again?");
    }
    // Here the link holds but no answers come, so the client has to give up by itself.
    server.Misbehave({.silent = true});
    Run(start);
    ASSERT_TRUE(Soon([&] { return global("over") == "yes"; })) << log.All();
    server.Misbehave({});
    // Now the server answers the login with a notice that it closes the link; this too has to end
    // the try.
    server.On(NetMsgDef::C_LOGIN, [](demo::GameLink& link, const demo::Request&) {
        MsgData_sCloseLink notice;
        notice.m_i4reason = 7;
        link.Send(NetMsgDef::S_COLSE_LINK, notice);
    });
    Run(start);
    ASSERT_TRUE(Soon([&] { return global("over") == "yes"; })) << log.All();
    EXPECT_EQ(world.SceneName(), "SceneLogin");
}

TEST_F(StartTest, ALostLinkLeadsBackIntoAFullWorld) {
    // Has to be set before the login, so that the very first entry into a map loses its link.
    server.Misbehave({.cutAt = NetMsgDef::C_MAINPLAYERENTERSCEN});
    LogIn();
    struct {
        const char* what;
        std::function<void()> lose;
        int map;
    } cases[] = {
        {"at the end of the first load", [] {}, 1001},
        {"in play", [&] { server.CutLinks(); }, 1001},
        {"at the end of another load",
         [&] {
             // The cut is ordered again for the next entry request, this time the one that
             // Travel.To(1002) leads to.
             server.Misbehave({.cutAt = NetMsgDef::C_MAINPLAYERENTERSCEN});
             Run("Travel.To(1002)");
         },
         1002},
        {"while a map loads",
         [&] {
             CoreEntry::gEventMgr()->AddListener(GE_BEGIN_LOADSCENE, EventFunction::Of<&StartTest::CutLinks>(this),
                                                 false);
             Run("Travel.To(1001)");
         },
         1001},
        {"before the word to enter a map is there",
         [&] {
             // The server falls silent first, and the link is cut once the request has arrived. So
             // the client loses the link while it still waits for the order into the map, and it
             // has to reach 1003 all the same. Misbehave({}) lets the server answer the reconnect.
             const int before = server.CountRequests(NetMsgDef::C_TELEPORT);
             server.Misbehave({.silent = true});
             Run("Travel.To(1003)");
             EXPECT_TRUE(Soon([&] { return server.CountRequests(NetMsgDef::C_TELEPORT) > before; }));
             server.Misbehave({});
             server.CutLinks();
         },
         1003},
    };
    // The login made the first link, and each loss has to lead to at least one more: 2 after the
    // first case, 3 after the second, up to 6. Without this count a check right after the cut
    // could still see the old state and pass.
    for (int links = 2; auto& c : cases) {
        c.lose();
        ASSERT_TRUE(Soon([&] {
            return server.CountLinks() >= links && IsInWorld() && MapMgr::Instance().EnterMapId == c.map;
        })) << c.what
            << "\n"
            << log.All();
        ++links;
    }
    EXPECT_EQ(NetReconnect::CloseReason, 0) << "the heartbeat takes far longer";
    // What the server is told about the first map after the login is the same when it is told again.
    std::vector<int> told;
    // Collects the first byte of each such request. It is 0 for the first map and for its
    // repetition after the cut, and 1 for the four requests that follow.
    for (const demo::Request& request : server.Requests())
        if (request.id == NetMsgDef::C_MAINPLAYERENTERSCEN) told.push_back(request.body.at(0));
    EXPECT_EQ(told, (std::vector{0, 0, 1, 1, 1, 1}));
    const engine::Vec3 there = MainPlayer()->GetPosition() + engine::Vec3(3, 0, 0);
    MainPlayer()->GetNode().SetPosition(there);
    // Cut right after the move, so the new position has to reach the server over the next link. x
    // is compared because the move changed nothing else.
    server.CutLinks();
    EXPECT_TRUE(Soon([&] {
        double x = 0;
        server.ForEachLink([&](const demo::GameLink& link) { x = link.view.x; });
        return std::abs(x - there.x) < 0.01;
    })) << "where the player went meanwhile";
    EXPECT_FALSE(log.Has("traceback")) << log.All();
}

TEST_F(StartTest, WhoeverLosesTheServerIsToldAtTheLogin) {
    ASSERT_TRUE(InScene("SceneLogin"));
    // The server goes at a request: of the login, or of who plays and wants into another map. When it comes back, it
    // knows nobody.
    const struct {
        const char* what;
        int16_t request;
        // isPlaying: the player is in the world before the fatal request is armed. picksRole:
        // passed on to StartLogin. comesBack: a new server takes the same port, so a reconnect
        // finds someone who does not know the player.
        bool isPlaying, picksRole, comesBack;
    } cases[] = {{"login", NetMsgDef::C_LOGIN, false, false, false},
                 {"role, automatically", NetMsgDef::C_ENTERGAME, false, false, false},
                 {"role", NetMsgDef::C_ENTERGAME, false, true, false},
                 {"first map", NetMsgDef::C_MAINPLAYERENTERSCEN, false, true, false},
                 {"first map, comes back", NetMsgDef::C_MAINPLAYERENTERSCEN, false, false, true},
                 {"order into a map", NetMsgDef::C_TELEPORT, true, false, false},
                 {"next map, comes back", NetMsgDef::C_MAINPLAYERENTERSCEN, true, false, true}};
    // Called in each round of the wait, so it returns at once until the role panel is open. While
    // there are no roles it asks for one again and again; as soon as there is one, isEntering is
    // set and it enters just once.
    Run("function TryToPlay()"
        "  if isEntering or not Orvex.MainPanelMgr.Instance:IsOpen('UIRoleSelect') then return end "
        "  isEntering = #Login.Roles() > 0 "
        "  if isEntering then return Login.Enter(Login.Roles()[1]) end "
        "  Orvex.RoleMgr.Instance:SendReqCreateRole('Ann', 1, 0, '', '') end");
    // A fixed port instead of one per server, so that a server that comes back is found at the
    // same address.
    const int port = std::make_unique<engine::TcpListener>()->Port();  // free again
    for (auto& c : cases) {
        SCOPED_TRACE(c.what);
        log.lines.clear();
        // Atomic because the server's handler sets it while the client's frames go on reading it.
        std::atomic<bool> isOver = false;
        auto other = std::make_unique<demo::GameServer>("content", port);
        auto end = [&] { other->On(c.request, [&](demo::GameLink&, const demo::Request&) { isOver = true; }); };
        // In play the handler is set after Enter: the way into the world sends
        // C_MAINPLAYERENTERSCEN too and would end the case too early. For the login cases it has
        // to be there before the first request.
        if (c.isPlaying) {
            Enter(*other);
            end();
            Run("Travel.To(1002)");
        } else {
            end();
            Run("isEntering = false");
            StartLogin(*other, c.picksRole);
        }
        ASSERT_TRUE(Soon([&] { return Run("TryToPlay()"), isOver.load(); })) << log.All();
        other.reset();
        // Time passes first, so the client notices the loss before somebody listens on the port
        // again. In the other cases the port stays dead.
        if (c.comesBack) Pass(4), other = std::make_unique<demo::GameServer>("content", port);
        bool isTold = false;
        ASSERT_TRUE(WaitUntil([&] {
            Frame(0.2f);
            // Being told may take two forms: a question, which is answered with OK on the spot, or
            // a reason that the login keeps. The flag remembers it, because the question is gone
            // by the time the login panel is open.
            isTold |= AnswerOK();
            isTold |= LuaMgr::DoString("return Login.Reason()").at(0).As<std::string>() != "";
            return isTold && world.SceneName() == "SceneLogin" && MainPanelMgr::Instance()->IsOpen("LoginPanel");
        })) << log.All();
    }
}

TEST_F(StartTest, AServerThatHangsIsLeftAndTheLoginOffersTheSameAgain) {
    LogIn();
    server.Misbehave({.silent = true});
    // The client connects again, but the reconnect is not answered. It must send that request once
    // and then give up, not repeat it.
    server.CutLinks();
    // It waits for half a minute, in which the player only stands there.
    ASSERT_TRUE(WaitUntil([&] { return Frame(0.3f), world.SceneName() == "SceneLogin"; })) << log.All();
    ASSERT_TRUE(Soon([] { return MainPanelMgr::Instance()->IsOpen("LoginPanel"); }));
    EXPECT_EQ(server.CountRequests(NetMsgDef::C_RECONNECT), 1);
    PanelBase& panel = *MainPanelMgr::Instance()->GetLoadedPanel("LoginPanel");
    std::string words;
    // Gathers the texts of the whole panel, so it does not matter which of them holds the reason
    // and which the account "Mira" from StartLogin.
    for (auto* text : panel.Owner().GetInTree<engine::Text>()) words += text->text + "\n";
    EXPECT_NE(words.find("The server does not answer. Try again?"), std::string::npos) << words;
    EXPECT_NE(words.find("Mira"), std::string::npos) << words;
}

TEST_F(StartTest, WhoConnectsEndsEarlierTriesWhichWouldCutTheNewLink) {
    ASSERT_TRUE(InScene("SceneLogin"));
    const int port = std::make_unique<engine::TcpListener>()->Port();  // free again
    // First the running game reconnects, then the player logs in anew. In both cases earlier tries
    // are still under way when the new link is made.
    for (bool logsInAgain : {false, true}) {
        SCOPED_TRACE(logsInAgain);
        auto other = std::make_unique<demo::GameServer>("content", port);
        Enter(*other);
        other.reset();
        log.lines.clear();
        // Waits for a failed try, so that the series of tries has surely begun before the server
        // returns. The log was cleared because the first round leaves the same line.
        ASSERT_TRUE(Soon([&] { return log.Has("connect game server failed!"); })) << log.All();
        other = std::make_unique<demo::GameServer>("content", port);
        if (logsInAgain) {
            NetReconnect::Current()->ForceToReconnect();
            ASSERT_TRUE(InScene("SceneLogin"));
            Enter(*other);
        } else {
            Raise(GE_ReconnectEvent);  // as at the end of a load
        }
        ASSERT_TRUE(Soon([&] { return CoreEntry::netMgr()->IsNetConnectted(); }));
        // Gives a leftover try time to strike. If it connected as well, the new server would count
        // 2 links.
        Pass(4);
        EXPECT_EQ(other->CountLinks(), 1);
        NetReconnect::Current()->onBtnGotoLogin();
        ASSERT_TRUE(InScene("SceneLogin"));
    }
}

TEST_F(StartTest, AnyEventMayComeWithoutAParameter) {
    LogIn();
    // Goes through the numbers up to and including NUM_EVENTS, whether or not they have a name.
    for (int event = 0; event <= NUM_EVENTS; ++event)
        if (event != GE_BEFORE_LOADSCENE)  // takes the listeners away
            EXPECT_NO_THROW(CoreEntry::gEventMgr()->TriggerEvent(event, nullptr)) << GameEventName(event);
    // The loop catches what is thrown; errors that were logged instead are looked for here.
    EXPECT_FALSE(log.Has("traceback") || log.Has("failed")) << log.All();
}

TEST_F(StartTest, ComingBackFromAPauseWithoutALinkLeadsToTheLogin) {
    LogIn();
    // The default -1 tells "nothing heard yet" from the 0 that the end of a pause brings.
    auto paused = [] { return engine::lua::Environment::Current()->Globals().Get<int>("paused", -1); };
    Run("Orvex.CoreEntry.gEventMgr:AddListener(Orvex.GameEvent.GE_GAME_PAUSE,"
        "function(_, p) paused = p.intParameter end, false)");
    world.Pause(true);
    EXPECT_EQ(paused(), 1);
    world.Pause(false);
    Pass(0.1f);
    EXPECT_EQ(world.SceneName(), "Field");
    EXPECT_EQ(paused(), 0);
    CoreEntry::netMgr()->forceClose();
    // The same return as above, but now without a link: this time it has to lead to the login.
    world.Pause(false);
    EXPECT_TRUE(InScene("SceneLogin")) << log.All();
}

TEST_F(StartTest, WhoIsSentOutOfTheGameChoosesARoleAgain) {
    LogIn();
    // Notes the map type at the moment of the cleanup. It must still be Map_Common, so the user
    // data goes before the change to the role scene.
    Run("Orvex.CoreEntry.gEventMgr:AddListener(Orvex.GameEvent.GE_CLEANUP_USER_DATA,"
        "function() cleanedIn = Orvex.MapMgr.Instance.CurMapType end, false)");
    CoreEntry::gEventMgr()->TriggerEvent(GE_SC_LEAVE_GAME);
    // Read without a frame in between: the cleanup belongs to the dispatch of GE_SC_LEAVE_GAME
    // itself.
    EXPECT_EQ(engine::lua::Environment::Current()->Globals().Get<int>("cleanedIn"), MapMgr::Map_Common);
    EXPECT_TRUE(InScene("SceneRole")) << log.All();
    EXPECT_FALSE(log.Has("SceneRole:")) << log.All();
    for (int map : {1003, 1002}) {  // on the way into the same scene anew, and into another one
        Enter();
        // Both requests go out in one chunk, so the wish to leave overtakes a journey that has
        // just begun.
        Run("Travel.To(" + std::to_string(map) + ") Orvex.NetLogicGame.Instance:SendReqLeaveGame()");
        EXPECT_TRUE(InScene("SceneRole")) << map << log.All();
        // A load that was still under way could pull the player out of the role scene later, hence
        // a second look after some time.
        Pass(2);
        EXPECT_TRUE(world.SceneName() == "SceneRole" && MainPanelMgr::Instance()->IsOpen("UIRoleSelect")) << map;
    }
}

TEST_F(StartTest, WithoutReconnectsThePlayerIsAskedBackToTheLogin) {
    Put("Data/CommonSetting.txt", "OPEN_NEW_RECONNECT = 0");
    // The client has already started in the fixture, so the changed file has to be read anew.
    CommonSetting::Instance().ReLoadClientSettingData();
    LogIn();
    server.CloseLinks(7);
    ASSERT_TRUE(IsAsked()) << log.All();
    ASSERT_TRUE(InScene("SceneLogin")) << log.All();
    // One link in total: no reconnect was tried behind the player's back.
    EXPECT_EQ(server.CountLinks(), 1);

    server.Misbehave({.cutAt = NetMsgDef::C_MAINPLAYERENTERSCEN});  // the first map never gets the role's data
    StartLogin(server);
    ASSERT_TRUE(IsAsked()) << log.All();
    EXPECT_TRUE(InScene("SceneLogin")) << log.All();
}

TEST_F(StartTest, TheServerLeadsThePlayerFromMapToMap) {
    LogIn();
    // 1001 and 1003 share the scene "Field", so the wait looks at the map's id and leaves the
    // scene's name for afterwards.
    for (auto [map, scene] : {std::pair(1002, "Map1002"), std::pair(1001, "Field"), std::pair(1003, "Field")}) {
        Run("Travel.To(" + std::to_string(map) + ")");
        ASSERT_TRUE(Soon([&, id = map] {
            return MapMgr::Instance().EnterMapId == id && !MapMgr::Instance().IsLoading;
        })) << map
            << log.All();
        EXPECT_EQ(world.SceneName(), scene);
    }
    // The first map after the login and the three journeys make 4.
    EXPECT_EQ(server.CountRequests(NetMsgDef::C_MAINPLAYERENTERSCEN), 4);
    EXPECT_FALSE(log.Has("traceback") || log.Has("damaged")) << log.All();
}

TEST_F(StartTest, WhoeverIsCalledAgainWhileAMapLoadsComesIntoTheLastOne) {
    LogIn();
    // The first pair calls the player into the same map twice, where the id cannot tell the two
    // orders apart; IsInWorld compares the instances as well. The second pair changes the target
    // in the middle of a load.
    for (auto [first, then] : {std::pair(1003, 1003), std::pair(1001, 1002)}) {
        SCOPED_TRACE(then);
        Run("Travel.To(" + std::to_string(first) + ")");
        ASSERT_TRUE(Soon([] { return MapMgr::Instance().IsLoading; }));
        // The order comes from the server unasked, once the client is surely loading the first
        // map.
        server.ForEachLink([map = then](demo::GameLink& link) { link.EnterMap(demo::EntryOf(map)); });
        EXPECT_TRUE(Soon([&, map = then] { return IsInWorld() && MapMgr::Instance().EnterMapId == map; })) << log.All();
    }
}

TEST_F(StartTest, NoTwoRolesHaveTheSameName) {
    LogIn();
    auto leave = [&] {
        NetReconnect::Current()->onBtnGotoLogin();
        return InScene("SceneLogin");
    };
    ASSERT_TRUE(leave());
    StartLogin(server, true, "Ann");
    ASSERT_TRUE(InScene("SceneRole")) << log.All();
    // Tips go into a global instead of onto the screen. The name "Mira" is taken by the role that
    // LogIn made.
    Run("Common.ShowTips = function(text) tip = text end "
        "function Make(name) Orvex.RoleMgr.Instance:SendReqCreateRole(name, 1, 0, '', '') end Make('Mira')");
    auto tip = [] { return engine::lua::Environment::Current()->Globals().Get<std::string>("tip"); };
    EXPECT_TRUE(Soon([&] { return tip() == "Another role has that name."; })) << tip();
    Run("Make('Bo')");
    ASSERT_TRUE(Soon([] { return RoleMgr::Instance().RoleNum() == 1; }));

    // A new account would get a role of its own name.
    ASSERT_TRUE(leave());
    // "Bo" now belongs to a role of the account "Ann", so the automatic way is blocked and the
    // login has to end at the choice of a role.
    StartLogin(server, false, "Bo");
    EXPECT_TRUE(InScene("SceneRole")) << log.All();
}

TEST_F(StartTest, PanelsLeaveOutWhatTheTablesLackAndShowTheRest) {
    LogIn();
    MsgData_sItemAdd piece;  // worn
    piece.UID = 5;
    piece.ID = 999999;
    piece.Count = piece.Bag = 1;
    server.Send(NetMsgDef::S_ITEM_ADD, piece);
    piece.UID = 6;
    piece.Bag = 0;  // carried
    piece.Pos = 9;
    server.Send(NetMsgDef::S_ITEM_ADD, piece);
    MsgData_sExpandBagResult slots;
    slots.NewSize = 2'000'000'000;
    server.Send(NetMsgDef::S_EXPAND_BAG_RESULT, slots);
    // Set before the guild info goes out, so that the client's query for the members is met with a
    // member of the unknown position 77.
    server.On(NetMsgDef::C_GUILD_QUERY_MY_MEMBER, [](demo::GameLink& link, const demo::Request&) {
        MsgData_sQueryMyGuildMems members;
        members.Size = 1;
        members.GuildMemList.emplace_back().Pos = 77;
        link.Send(NetMsgDef::S_GUILD_MEMBER_LIST, members);
    });
    MsgData_sQueryMyGuildInfo guild;
    guild.GuidId = 5;
    server.Send(NetMsgDef::S_GUILD_INFO, guild);
    MsgData_sUpdateMagicKeyInfo keys;
    keys.count = 1;
    keys.items.emplace_back().magickeyID = 999999;
    server.Send(NetMsgDef::S_UPDATEMAGICKEYINFO, keys);
    auto number = [](const std::string& value) { return LuaMgr::DoString("return " + value).at(0).As<int>(); };
    // The list comes over the same link after the items and the slots, so once it is there, they
    // have been taken in too.
    ASSERT_TRUE(Soon([&] { return number("#Orvex.PlayerData.Instance.GuildData.MemberList") == 1; })) << log.All();
    // The size of two thousand million must not be taken over, or the panel would try to show that
    // many slots.
    EXPECT_EQ(number("Orvex.BagData.Instance:GetBagInfo(0).Size"), 80);
    // A profession of 99, a sweep of the unknown 999999 and a quest without goals add to the odd
    // data. The panels are opened on top of it, and one tab is switched so that its content is
    // built too.
    Run("Orvex.PlayerData.Instance.BaseAttr.Prof = 99 "
        "for _, panel in ipairs {'UIBag', 'UIRole', 'UIGuild', 'UIMagicKey', 'UIResLevel'} do Panel.Open(panel) end "
        "local bag = Orvex.MainPanelMgr.Instance:Open('UIBag').object "
        "Panel.Part(bag, 'Frame/Tabs').node:GetChild(2).object:GetComponent('Toggle').isOn = true "
        "Common.Raise('GE_RESLEVEL_SWEEP', {intParameter = 0, intParameter1 = 999999}) "
        "Quests.Note({state = 0, goalsList = {}}, t_maintask[1])");
    Frame();
    EXPECT_FALSE(log.Has("traceback")) << log.All();
}

TEST_F(StartTest, WhoIsRevivedByAScriptStandsWhereTheMapBegins) {
    LogIn();
    EXPECT_GT(ConfigDataMgr::Instance().Ride().GetModelID(1), 0) << "the profession chooses the mount's model";
    // The player is first put at (60, 0, 30), away from the start, so that standing at (48, 0, 48)
    // can only come from Recover.
    Run("player = Orvex.CoreEntry.gActorMgr.MainPlayer "
        "player:SetPosition({x = 60, y = 0, z = 30}) player:Recover(true)");
    const engine::Vec3 place = MainPlayer()->GetPosition();
    EXPECT_TRUE(engine::Approximately(place, {48, 0, 48})) << place.x << " " << place.z;
}

TEST_F(StartTest, TheBackKeyAsksAndTheAnswerEndsTheGame) {
    ASSERT_TRUE(InScene("SceneLogin"));
    auto& game = *CoreEntry::CoreRootObj().Get<GameFunction>();
    // Down and up get a frame each, so that the next press counts as a new one.
    auto pressBack = [&] {
        engine::Input::FeedKey(engine::Key::Back, true);
        Frame();
        engine::Input::FeedKey(engine::Key::Back, false);
        Frame();
    };
    pressBack();
    // Looks the dialog up afresh on each call, because an answer closes it.
    auto question = [] { return MainPanelMgr::Instance()->GetDialog("UICommonTk"); };
    EXPECT_EQ(question(), nullptr);  // login without a platform service: the key means nothing
    game.needLoginFromThirdParty = true;
    pressBack();
    auto press = [&](const std::string& button) {
        question()->GetNode().FindChild("Frame/Answers/" + button)->Owner().Get<engine::Button>()->onClick();
    };
    ASSERT_NE(question(), nullptr) << log.All();
    press("Cancel");
    EXPECT_EQ(question(), nullptr);
    EXPECT_FALSE(world.QuitRequested());
    // After Cancel the key has to ask again, and this time OK ends the game.
    pressBack();
    press("OK");
    EXPECT_TRUE(world.QuitRequested());
}

TEST_F(StartTest, ThePlayerGoesToACrossServerAndComesHomeAgain) {
    LogIn();
    auto net = CoreEntry::netMgr();
    Run("names = 0 Orvex.CoreEntry.gEventMgr:AddListener(Orvex.GameEvent.GE_PLAYER_NAME_CHANGE,"
        "function() names = names + 1 end, false)");
    // Lets one server send a harmless message and waits until the script's counter rises. This
    // shows whose messages reach the client, beyond the mere existence of a link.
    auto hears = [&](demo::GameServer& from) {
        auto names = [] { return engine::lua::Environment::Current()->Globals().Get<int>("names"); };
        const int before = names();
        from.Send(NetMsgDef::S_PlayerNameChange, MsgData_sResPlayerNameChange());
        return Soon([&] { return names() > before; });
    };
    EXPECT_TRUE(hears(server));

    demo::GameServer cross;
    // This server has no login of the player, so the test answers the reconnect itself and thereby
    // lets the client in.
    cross.On(NetMsgDef::C_RECONNECT, [](demo::GameLink& link, const demo::Request&) {
        link.Send(NetMsgDef::S_RECONNECT, MsgData_sReconnect());
    });
    Run("Login.GoToCrossServer('127.0.0.1', " + std::to_string(cross.Port()) + ")");
    ASSERT_TRUE(Soon([&] { return cross.CountRequests(NetMsgDef::C_RECONNECT) == 1; })) << log.All();
    EXPECT_TRUE(hears(cross));
    EXPECT_FALSE(NetMgr::HeartTick);

    Run("Login.GoHome()");
    // The way home is a reconnect to the first server, not a login.
    ASSERT_TRUE(Soon([&] { return server.CountRequests(NetMsgDef::C_RECONNECT) == 1; })) << log.All();
    EXPECT_TRUE(hears(server));
    // HeartTick was off on the cross server; at home the count of beats has to rise again.
    const int beats = server.CountRequests(NetMsgDef::C_HEART_BEAT);
    EXPECT_TRUE(Soon([&] { return server.CountRequests(NetMsgDef::C_HEART_BEAT) > beats; }));
    EXPECT_FALSE(log.Has("重复注册")) << log.All();
    EXPECT_FALSE(NetLogicGame::Instance().IsCrossLinking);

    server.CloseLinks(7);
    // The loss has to show in the log first. A look at the link alone could pass at once, while
    // the old one still seemed to be up.
    EXPECT_TRUE(Soon([&] { return log.Has("connection close! please reconnect!"); })) << log.All();
    EXPECT_TRUE(Soon([&] { return net->IsNetConnectted(); }));
}

TEST_F(StartTest, ATourThroughTheServersFeaturesEndsWhereItBegan) {
    LogIn();
    Run("Tour.Start()");
    ASSERT_TRUE(Soon([&] { return log.Has("Tour: a better slot: GE_EQUIP_POSLEVELUP"); })) << log.All();
    // The tour logs in a second time by itself: one login from LogIn and one from the tour make 2,
    // and after it the player is back in "Field".
    ASSERT_TRUE(Soon([&] { return server.CountRequests(NetMsgDef::C_LOGIN) == 2; })) << log.All();
    EXPECT_TRUE(InScene("Field")) << log.All();
    EXPECT_FALSE(log.Has("traceback")) << log.All();
}
