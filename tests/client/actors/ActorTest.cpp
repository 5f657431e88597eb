#include <gtest/gtest.h>

#include "client/actors/entity/CMonsterObject.h"
#include "client/actors/entity/CNpcObject.h"
#include "client/actors/entity/COtherPlayer.h"
#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/features/player/PlayerData.h"
#include "tests/support/client/ClientWorld.h"

using namespace Orvex;

namespace {

class ActorTest : public testing::Test, public ClientWorld {
protected:
    template <class Kind>
    Kind& Make(int64_t serverID) {
        Kind& actor = engine::SceneObject::Create("actor").Add<Kind>();
        actor.Init(1, 1, serverID, "", false, false);
        return actor;
    }
};

}  // namespace

TEST_F(ActorTest, StatesLetRequestsPassOrRefuse) {
    struct Case {
        ActorType kind;
        ACTOR_STATE current, asked;
        bool granted;
        ACTOR_STATE now;
    };
    for (const Case& c : std::vector<Case>{
             {AT_MONSTER, AS_STAND, AS_RUN, true, AS_RUN},
             {AT_MONSTER, AS_STAND, AS_BEHIT, true, AS_BEHIT},
             {AT_BOSS, AS_STAND, AS_BEHIT, false, AS_STAND},
             {AT_REMOTE_PLAYER, AS_STAND, AS_BEHIT, false, AS_STAND},
             {AT_REMOTE_PLAYER, AS_ATTACK, AS_RUN, true, AS_RUN_ATTACK},
             {AT_MONSTER, AS_ATTACK, AS_RUN, true, AS_RUN},
             {AT_MONSTER, AS_DEATH, AS_STAND, false, AS_DEATH},
             {AT_MONSTER, AS_STONE, AS_DEATH, false, AS_STONE},
             {AT_MONSTER, AS_STAND, AS_STORY_STAND, true, AS_STAND},  // a state that the kind lacks
         }) {
        auto& actor = c.kind == AT_REMOTE_PLAYER ? static_cast<CActorObject&>(Make<COtherPlayer>(7))
                                                 : static_cast<CActorObject&>(Make<CMonsterObject>(7));
        actor.m_ActorType = c.kind;
        ASSERT_EQ(actor.curActorState(), AS_STAND);
        actor.EnterState({.state = c.current});
        EXPECT_EQ(actor.ChangeState(c.asked), c.granted) << c.kind << ": " << c.current << " to " << c.asked;
        EXPECT_EQ(actor.curActorState(), c.now) << c.kind << ": " << c.current << " to " << c.asked;
    }
    CNpcObject& npc = Make<CNpcObject>(8);
    EXPECT_TRUE(npc.ChangeState(AS_RUN));
    EXPECT_EQ(npc.curActorState(), AS_NONE);
}

TEST_F(ActorTest, TheRegistryFindsActorsByTheirIds) {
    ActorObjectMgr& actors = *CoreEntry::gActorMgr();
    PlayerData::Instance().RoleID = 5;
    CPlayerObject& player = Make<CPlayerObject>(5);
    CMonsterObject &first = Make<CMonsterObject>(6), &second = Make<CMonsterObject>(6),
                   &third = Make<CMonsterObject>(7);
    actors.SetMainPlayer(&player);
    for (CActorObject* actor : std::initializer_list<CActorObject*>{&player, &first, &second, &third, &first})
        actors.AddActorObj(actor);
    EXPECT_EQ(actors.GetAllActors().size(), 4u);
    EXPECT_EQ(actors.GetActorByServerID(5), &player);
    EXPECT_EQ(actors.GetActorByConfigID(0), &player);
    EXPECT_EQ(actors.GetActorByServerID(6), &first) << "the one that was added first";
    EXPECT_EQ(actors.GetActorByEntityID(second.m_nEntity), &second);

    EXPECT_TRUE(actors.RemoveActorByServerID(6));
    EXPECT_EQ(actors.GetActorByServerID(6), &second);
    engine::EndLife(second.Owner());
    EXPECT_EQ(actors.GetActorByServerID(6), nullptr) << "its model went back to the pool";
    EXPECT_FALSE(actors.RemoveActorByServerID(6));
    actors.ClearActor();
    EXPECT_EQ(actors.GetActorByServerID(7), nullptr);
    EXPECT_EQ(actors.MainPlayer(), &player);
}
