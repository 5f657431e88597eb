#include "client/net/records/Scene.h"
#include "demo/SceneWorld.h"
#include "tests/client/net/NetFixture.h"

using namespace Orvex;

namespace {

/// A player in the first map of the demo server, whose clock the test turns.
class SceneWorldTest : public NetFixture {
protected:
    struct Ear : engine::Component {
        int64_t role = 0, gathered = 0, snapped = 0;
        int32_t map = 0;

        void OnRole(const MsgDataPtr& message) { role = dynamic_cast<MsgData_sCreateRole&>(*message).ID; }
        void OnMap(const MsgDataPtr& message) { map = dynamic_cast<MsgData_sEnterScene&>(*message).MapID; }
        void OnResult(const MsgDataPtr& message) { gathered = dynamic_cast<MsgData_sStructDefResult&>(*message).cID; }
        void OnTrap(const MsgDataPtr& message) {
            snapped = static_cast<int64_t>(dynamic_cast<MsgData_sTriggerTrap&>(*message).TrapRoleID);
        }
    };

    void SetUp() override {
        ASSERT_TRUE(Connect());
        net->bindMsgHandler(NetMsgDef::S_CREATEROLE, MsgHandler::Of<&Ear::OnRole>(&ear));
        net->bindMsgHandler(NetMsgDef::S_ENTERSCENE, MsgHandler::Of<&Ear::OnMap>(&ear));
        net->bindMsgHandler(NetMsgDef::S_TriggerObject_Result, MsgHandler::Of<&Ear::OnResult>(&ear));
        net->bindMsgHandler(NetMsgDef::S_TRAPTRIGGER, MsgHandler::Of<&Ear::OnTrap>(&ear));
        MsgData_cLogin login;
        login.Account[0] = 'a';
        net->send(NetMsgDef::C_LOGIN, login);
        MsgData_cCreateRole create;
        create.RoleName[0] = 'A';
        net->send(NetMsgDef::C_CREATEROLE, create);
        ASSERT_TRUE(Wait([&] { return ear.role != 0; }));
        MsgData_cEnterGame enter;
        enter.SelectedRole = ear.role;
        net->send(NetMsgDef::C_ENTERGAME, enter);
        ASSERT_TRUE(Wait([&] { return ear.map != 0; }));
        Arrive();
    }
    void Arrive() {
        const int before = server.CountRequests(NetMsgDef::C_MAINPLAYERENTERSCEN);
        net->send(NetMsgDef::C_MAINPLAYERENTERSCEN, MsgData_cMainPlayerEnterScene());
        ASSERT_TRUE(Wait([&] { return server.CountRequests(NetMsgDef::C_MAINPLAYERENTERSCEN) > before; }));
        demoWorld.Pass(0.1f);
    }
    void Touch(int64_t object) {
        MsgData_cStructDef request;
        request.cID = object;
        const int before = server.CountRequests(NetMsgDef::C_TriggerObject);
        net->send(NetMsgDef::C_TriggerObject, request);
        ASSERT_TRUE(Wait([&] { return server.CountRequests(NetMsgDef::C_TriggerObject) > before; }));
    }
    /// The first one that the player sees.
    const demo::SceneWorld::Being* Seen(EntityType type, int config = 0) {
        const demo::SceneWorld::Being* found = nullptr;
        server.ForEachLink([&](demo::GameLink& link) {
            for (const auto& being : demoWorld.Beings())
                if (!found && being.type == type && (!config || being.config == config) &&
                    link.view.seen.contains(being.id))
                    found = &being;
        });
        return found;
    }

    demo::SceneWorld demoWorld{server, "content"};
    Ear& ear = engine::SceneObject::Create("ear").Add<Ear>();
};

}  // namespace

TEST_F(SceneWorldTest, ThingsAreGatheredTrapsSnapAndPortalsLeadOn) {
    for (EntityType type : {EnEntType_Monster, EnEntType_NPC, EnEntType_StaticObj, EnEntType_GatherObj, EnEntType_Trap,
                            EnEntType_BiaoChe, EnEntType_Patrol})
        EXPECT_TRUE(Seen(type)) << int{type};

    const auto* herb = Seen(EnEntType_GatherObj);
    ASSERT_TRUE(herb);
    const int64_t id = herb->id;
    Touch(id);
    demoWorld.Pass(1);
    EXPECT_TRUE(herb->isHere);
    demoWorld.Pass(8);
    ASSERT_TRUE(Wait([&] { return ear.gathered == id; }));
    EXPECT_FALSE(herb->isHere);
    demoWorld.Pass(20);
    EXPECT_TRUE(herb->isHere && herb->id != id) << "another one has grown";

    const auto* trap = Seen(EnEntType_Trap);
    ASSERT_TRUE(trap);
    MsgData_cMoveStop stop;
    stop.StopX = demo::SceneWorld::ToServer(trap->x);
    stop.StopY = demo::SceneWorld::ToServer(trap->z);
    net->send(NetMsgDef::C_MOVESTOP, stop);
    ASSERT_TRUE(Wait([&] { return server.CountRequests(NetMsgDef::C_MOVESTOP) > 0; }));
    demoWorld.Pass(8);
    EXPECT_TRUE(Wait([&] { return ear.snapped == trap->id; }));

    const auto* portal = Seen(EnEntType_StaticObj, 40001);
    ASSERT_TRUE(portal);
    Touch(portal->id);
    ASSERT_TRUE(Wait([&] { return ear.map == 1002; }));
    Arrive();
    EXPECT_TRUE(Seen(EnEntType_StaticObj, 40002));
    EXPECT_FALSE(Seen(EnEntType_StaticObj, 40001));
}

TEST_F(SceneWorldTest, WhoComesIntoAnotherMapIsThereAliveAndAsFastAsItRides) {
    auto own = [&](auto&& call) {
        server.ForEachLink([&](demo::GameLink& link) {
            if (link.role == ear.role) call(link);
        });
    };
    own([](demo::GameLink& link) {
        link.life = 0;
        link.Show(6, 1);  // rides
    });
    demoWorld.Pass(0.1f);
    EXPECT_EQ(demoWorld.Find(ear.role)->looks.Speed, 8000);
    MsgData_cTeleport travel;
    travel.Type = 1;
    travel.MapID = 1002;
    net->send(NetMsgDef::C_TELEPORT, travel);
    MsgData_cMoveTo last;  // of the old map
    last.SrcX = last.SrcY = 10000;
    net->send(NetMsgDef::C_MOVETO, last);
    ASSERT_TRUE(Wait([&] { return ear.map == 1002; }));
    Arrive();
    own([](const demo::GameLink& link) {
        EXPECT_EQ(link.view.x, 48);
        EXPECT_EQ(link.life, demo::GameLink::fullLife);
    });
    EXPECT_TRUE(demoWorld.Find(ear.role)->isAlive);
}

TEST_F(SceneWorldTest, NobodyKeepsAPartnersShapeWherePartnersCantCome) {
    for (int map : {1002, 1003}) {
        SCOPED_TRACE(map);
        demoWorld.Pass(0.1f);
        demoWorld.Find(ear.role)->looks.ChangeID = 1;
        MsgData_cTeleport travel;
        travel.Type = 1;
        travel.MapID = map;
        net->send(NetMsgDef::C_TELEPORT, travel);
        ASSERT_TRUE(Wait([&] { return ear.map == map; }));
        Arrive();
        EXPECT_EQ(demoWorld.Find(ear.role)->looks.ChangeID, map == 1002 ? 1u : 0u);
    }
}
