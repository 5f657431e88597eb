/*
 * Feeds hand-made server messages to the role manager through the client's event manager and
 * checks what it keeps, then connects to the demo server to see what it sends on entering the
 * game. RoleMgr is a singleton, so the fixture calls Init() before each test. In the second test
 * the state builds up in order: login, role list, creation, entry.
 */
#include "client/core/tools/UiUtil.h"
#include "client/net/records/Login.h"
#include "demo/Unpack.h"
#include "tests/client/net/NetFixture.h"

using namespace Orvex;

namespace {

class RoleTest : public NetFixture {
protected:
    RoleTest() {
        CoreEntry::CoreInit();
        roles.Init();
    }
    template <class Record>
    void Tell(GameEvent ge, const Record& record) {
        // Hands over a shared copy, so the caller may change and reuse its own record. The tests
        // check right after this returns, so they count on handlers that run within
        // TriggerEvent().
        CoreEntry::gEventMgr()->TriggerEvent(
            ge, EventParameter::Get(std::static_pointer_cast<MsgData>(std::make_shared<Record>(record))));
    }
    void Login(int result) {
        MsgData_sLogin reply;
        reply.ResultCode = result;
        reply.Account[0] = 'a';
        reply.ServerID = 3;
        reply.AccountGUID = 77;
        reply.ServerTime = std::time(nullptr) + 1000;
        Tell(GE_LOGIN_MSG, reply);
    }

    RoleMgr& roles = RoleMgr::Instance();
};

}  // namespace

TEST_F(RoleTest, TheAccountIsKnownOnceItIsLetIn) {
    // Results 0 and -1 let the account in; the -5 between them shows that a refusal takes an
    // earlier login back.
    for (auto [result, isIn] : {std::pair(2, false), {0, true}, {-5, false}, {-1, true}}) {
        Login(result);
        EXPECT_EQ(roles.IsLogin, isIn) << result;
        EXPECT_EQ(roles.RoleNum(), 0);
    }
    EXPECT_EQ(roles.AccountId, "a");
    EXPECT_NEAR(static_cast<double>(UiUtil::CSTimeOffset), 1000, 2);
    EXPECT_NEAR(static_cast<double>(roles.GetCurrRoleCreateTime()), static_cast<double>(UiUtil::GetNowTimeStamp()), 1)
        << "without a role";
}

TEST_F(RoleTest, ANewRoleIsChosenAndEntersTheGame) {
    Login(0);
    MsgData_sRoleInfo list;
    list.Roles.resize(2);
    list.Roles[0].ID = 5;
    list.Roles[1].ID = 6;
    list.Roles[1].CreateTime = 60;
    list.SelectIndex = 1;
    Tell(GE_SC_ROLE_INFO, list);
    EXPECT_FALSE(roles.GetRoleInfo(-1) || roles.GetRoleInfo(2));
    EXPECT_EQ(roles.GetRoleInfoByGuid(6), roles.GetRoleInfo(1));
    EXPECT_EQ(roles.GetCurrRoleCreateTime(), 60);

    MsgData_sCreateRole made;
    made.Result = -1;
    Tell(GE_SC_CREATE_ROLE, made);
    EXPECT_EQ(roles.RoleNum(), 2);
    made.Result = 0;
    made.ID = 9;
    made.Name[0] = 'm';
    Tell(GE_SC_CREATE_ROLE, made);
    // The new role goes behind the two others, to index 2, and is chosen instead of index 1. That
    // is why the request below names role 9.
    EXPECT_EQ(roles.SelectIndex, 2);
    EXPECT_EQ(roles.GetRoleInfo(2)->Level, 1);

    ASSERT_TRUE(Connect());
    roles.EnterGame();
    ASSERT_TRUE(Wait([&] { return server.CountRequests(NetMsgDef::C_ENTERGAME) > 0; }));
    for (const demo::Request& request : server.Requests()) {
        if (request.id != NetMsgDef::C_ENTERGAME) continue;
        auto sent = demo::Unpacked<MsgData_cEnterGame>(request);
        EXPECT_EQ(UiUtil::GetNetString(sent.Account), "a");
        EXPECT_EQ(UiUtil::GetNetString(sent.Exts), "0;");
        EXPECT_TRUE(sent.SelectedRole == 9 && sent.ServerID == 3 && sent.LoginType == 1 && sent.AccountGUID == 77);
    }
    EXPECT_TRUE(roles.IsReqEnter);
    EXPECT_EQ(roles.RoleName, "m");
}
