/*
 * Drives the client's reconnecting against an in-process server and reads what the player would
 * see from a script global. The scripts write the text of each dialog to "shown" and keep its
 * confirm function in "press". The tests lose the link through a silent server, closed links or an
 * error passed in by hand, or pass in the server's verdict themselves. They then run frames until
 * the reconnect state or the text is as expected.
 */
#include "engine/core/Describe.h"
#include "engine/lua/Script.h"
#include "tests/client/net/NetFixture.h"
#include "tests/support/client/TestDialog.h"

using namespace Orvex;

namespace {

/// In a map, with scripts that note what the player is shown.
class ReconnectTest : public NetFixture {
protected:
    // With values this small a silent server is noticed after little game time. No timeout is
    // given, so that the first test can find the default.
    ReconnectTest() : NetFixture("HEART_BEAT_CHECK = 1\nHEART_BEAT_GAP = 0.5\nHEART_BEAT_LOST_MAX = 2") {
        // ShowTipSinginDlg appends to "shown" where ShowTipDlg replaces it, so a loss that is
        // announced twice shows up as doubled text. It also opens the panel, as a real dialog
        // would. GetDoc turns 1102 into "#1102 ", and the reason follows it.
        scripts.Run(
            "shown = '' Common = {}"
            "function Common.GetDoc(id) return '#' .. id .. ' ' end "
            "function Common.ShowTips(text) end "
            "function Common.ShowTipDlg(title, text, ok) shown, press = text, ok end "
            "function Common.ShowTipSinginDlg(title, text, ok) shown, press = shown .. text, ok "
            " Orvex.MainPanelMgr.Instance:Open('UICommonTk') end "
            "function Common.ReconnectSwitchLine() shown = 'back' end",
            "@common");
        // On the login map a network error starts no reconnect, so the tests need an ordinary map.
        MapMgr::Instance().CurMapType = MapMgr::Map_Common;
        AddDialog(*this, "UICommonTk");
    }

    std::string Shown() { return scripts.Globals().Get<std::string>("shown"); }
    bool IsReconnecting() { return NetReconnect::Current()->IsStartReconnect(); }
    // What the layer above does after each connect.
    bool ConnectToGame() {
        // The link must be up before the handlers are bound and the heartbeat is switched on, so
        // each new connection in these tests goes through here.
        if (!Connect()) return false;
        NetReconnect::Current()->BindConnect();
        NetReconnect::Current()->RegisterNetMsg();
        NetMgr::HeartTick = true;
        return true;
    }

    engine::lua::Environment scripts;
};

// Puts the account and the cookie into RoleMgr. The cookie found there decides how the server
// answers a later reconnect request.
struct LoginKeeper : engine::Component {
    void OnLogin(const MsgDataPtr& message) {
        auto& account = dynamic_cast<MsgData_sLogin&>(*message).Account;
        RoleMgr::Instance().AccountIDBytes.assign(account.begin(), account.end());
    }
    void OnCookie(const MsgDataPtr& message) {
        auto& cookie = dynamic_cast<MsgData_sCookieUpdate&>(*message).Cookie;
        RoleMgr::Instance().Cookie.assign(cookie.begin(), cookie.end());
    }
};

}  // namespace

TEST_F(ReconnectTest, ALostLinkIsNoticedAndTheGameGoesOnWithTheCookie) {
    auto& keeper = engine::SceneObject::Create("keeper").Add<LoginKeeper>();
    ASSERT_TRUE(ConnectToGame());
    net->bindMsgHandler(NetMsgDef::S_LOGIN, MsgHandler::Of<&LoginKeeper::OnLogin>(&keeper));
    net->bindMsgHandler(NetMsgDef::S_COOKIE_UPDATE, MsgHandler::Of<&LoginKeeper::OnCookie>(&keeper));
    MsgData_cLogin login;
    std::copy_n("ann", 3, login.Account.begin());
    net->send(NetMsgDef::C_LOGIN, login);
    // Without a cookie the reconnect at the end of this test would have nothing to present.
    ASSERT_TRUE(Wait([&] { return !RoleMgr::Instance().Cookie.empty(); }));
    ASSERT_TRUE(Wait([&] { return server.CountRequests(NetMsgDef::C_HEART_BEAT) > 6; }));
    EXPECT_EQ(NetMgr::HEAR_BEAT_TIME_OUT, 10);  // the settings have none
    // More than six beats have gone out by now, yet the list of delays stops at five.
    EXPECT_EQ(net->HearBeatDelay().size(), 5u);
    for (int32_t delay : net->HearBeatDelay()) EXPECT_TRUE(delay >= 0 && delay < 5000) << delay;
    const int beats = server.CountRequests(NetMsgDef::C_HEART_BEAT);

    // The link stays open and only the answers stop, so the loss can be found by missing
    // heartbeats alone.
    server.Misbehave({.silent = true});
    ASSERT_TRUE(Wait([&] { return !net->IsNetConnectted(); }));
    // The client has to send at least as many unanswered beats as HEART_BEAT_LOST_MAX allows
    // before it gives up.
    EXPECT_GE(server.CountRequests(NetMsgDef::C_HEART_BEAT), beats + 2);
    EXPECT_EQ(NetReconnect::CloseReason, -1);
    EXPECT_TRUE(IsReconnecting());
    // Two more frames give the dialog a chance to come again, which would read "#1102 -1#1102 -1".
    Frame(0.1f);
    Frame(0.1f);
    EXPECT_EQ(Shown(), "#1102 -1");  // once

    server.Misbehave({});
    ASSERT_TRUE(ConnectToGame());
    EXPECT_TRUE(Wait([&] { return Shown() == "back"; })) << Shown();
    EXPECT_FALSE(IsReconnecting());
    EXPECT_TRUE(Wait([&] { return !net->HearBeatDelay().empty(); }));
}

TEST_F(ReconnectTest, TheServersVerdictIsShownAndLeadsToTheLogin) {
    ASSERT_TRUE(ConnectToGame());
    struct Case {
        uint8_t result;
        const char* text;
    };
    // Each verdict goes straight to the handler, without the server. The texts match exactly
    // although "shown" is not cleared in between, so they come through the dialog that replaces
    // the text.
    for (auto [result, text] : {Case{1, "#1101 "}, Case{2, "#1102 -2"}, Case{3, "#1103 "}}) {
        auto verdict = std::make_shared<MsgData_sReconnect>();
        verdict->Result = result;
        NetReconnect::Current()->RespReconnect(verdict);
        EXPECT_EQ(Shown(), text);
    }
    // Set beforehand so that the confirm function of the last dialog has something to clear.
    RoleMgr::Instance().IsLogin = true;
    scripts.Run("press()", "@test");
    EXPECT_FALSE(RoleMgr::Instance().IsLogin);
    EXPECT_FALSE(net->IsLogin());
}

TEST_F(ReconnectTest, WhoLogsInElsewhereEndsTheGameHere) {
    auto& keeper = engine::SceneObject::Create("keeper").Add<LoginKeeper>();
    engine::Bytes& cookie = RoleMgr::Instance().Cookie;
    auto login = [&] {
        // An old cookie would end the wait below at once, before the server has answered this
        // login.
        cookie.clear();
        if (!ConnectToGame()) return false;
        net->bindMsgHandler(NetMsgDef::S_COOKIE_UPDATE, MsgHandler::Of<&LoginKeeper::OnCookie>(&keeper));
        MsgData_cLogin login;
        std::copy_n("ann", 3, login.Account.begin());
        net->send(NetMsgDef::C_LOGIN, login);
        return Wait([&] { return !cookie.empty(); });
    };
    ASSERT_TRUE(login());
    // This has to be a copy, because "cookie" refers to the one in RoleMgr, which the second login
    // overwrites.
    const engine::Bytes first = cookie;
    net->disconnect();
    ASSERT_TRUE(login());
    // OnLogin is not bound in this test, so the account is set by hand.
    RoleMgr::Instance().AccountIDBytes = {'a', 'n', 'n'};
    // The cookie of the latest login brings the game back, that of the earlier login tells of the
    // other one, and unknown bytes are refused. The pairs hold copies, so assigning to the cookie
    // in the loop doesn't change the cases still to come.
    for (const auto& [known, text] : {std::pair(cookie, "back"), {first, "#1101 "}, {{1, 2, 3}, "#1102 -2"}}) {
        scripts.Run("shown = ''", "@test");
        cookie = known;
        NetReconnect::Current()->ReqReconnect();
        EXPECT_TRUE(Wait([&] { return Shown() == text; })) << Shown() << " for " << text;
    }
}

TEST_F(ReconnectTest, ARefusalWaitsForTheMapThatLoadsAndEndsWithTheNextTry) {
    ASSERT_TRUE(ConnectToGame());
    auto refusal = std::make_shared<MsgData_sReconnect>();
    refusal->Result = 2;
    for (bool triesAgain : {false, true}) {
        scripts.Run("shown = ''", "@test");
        MapMgr::Instance().IsLoading = true;
        NetReconnect::Current()->RespReconnect(refusal);
        Frame(0.1f);
        EXPECT_EQ(Shown(), "") << "the map's first panel would hide it";
        // A new attempt drops the refusal that is still waiting; otherwise it would appear after
        // loading although it belongs to the attempt before.
        if (triesAgain) NetReconnect::Current()->ReqReconnect();
        MapMgr::Instance().IsLoading = false;
        Frame(0.1f);
        EXPECT_EQ(Shown(), triesAgain ? "" : "#1102 -2");
    }
}

TEST_F(ReconnectTest, OnlyAGameThatLosesItsNetworkReconnects) {
    ASSERT_TRUE(ConnectToGame());
    NetReconnect::Current()->onConnectedError(10054);
    EXPECT_FALSE(IsReconnecting());
    // The same error is raised on both maps, so the map type alone makes the difference.
    MapMgr::Instance().CurMapType = MapMgr::Map_Login;
    NetReconnect::Current()->onConnectedError(10051);
    EXPECT_FALSE(IsReconnecting());
    MapMgr::Instance().CurMapType = MapMgr::Map_Common;
    NetReconnect::Current()->onConnectedError(10051);
    EXPECT_TRUE(IsReconnecting());
}

TEST_F(ReconnectTest, ALossBehindADialogIsHandledOnceTheDialogIsGone) {
    auto panels = MainPanelMgr::Instance();
    panels->Open("UICommonTk");
    ASSERT_TRUE(ConnectToGame());
    server.CloseLinks(1);
    ASSERT_TRUE(Wait([&] { return !net->IsNetConnectted(); }));
    Frame(0.1f);
    // The open dialog holds the loss back, and the first frame after it closes takes it up.
    EXPECT_FALSE(IsReconnecting());
    panels->Close("UICommonTk");
    Frame(0.1f);
    EXPECT_TRUE(IsReconnecting());

    // Back again before the dialog is closed: forgotten.
    panels->Open("UICommonTk");
    ASSERT_TRUE(ConnectToGame());
    // The first reconnect must be over, or the last check could see its state instead of that of
    // the second loss.
    ASSERT_TRUE(Wait([&] { return !IsReconnecting(); }));
    server.CloseLinks(1);
    ASSERT_TRUE(Wait([&] { return !net->IsNetConnectted(); }));
    ASSERT_TRUE(ConnectToGame());
    Frame(0.1f);
    panels->Close("UICommonTk");
    Frame(0.1f);
    EXPECT_FALSE(IsReconnecting());
}

TEST_F(ReconnectTest, ALossWhileASceneLoadsIsToldWhenItHasLoaded) {
    ASSERT_TRUE(ConnectToGame());
    CoreEntry::gEventMgr()->TriggerEvent(GE_BEGIN_LOADSCENE);
    server.CloseLinks(9);
    // Reconnecting starts while the scene still loads; only the message waits.
    ASSERT_TRUE(Wait([&] { return IsReconnecting(); }));
    Frame(0.1f);
    EXPECT_EQ(Shown(), "");
    CoreEntry::gEventMgr()->TriggerEvent(GE_LOADSCENE_FINISH);
    // No frame lies between the event and this check, so the text must be shown from within the
    // event. The 9 is the reason given to CloseLinks.
    EXPECT_EQ(Shown(), "#1102 9");
}
