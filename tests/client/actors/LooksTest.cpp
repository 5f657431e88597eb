/*
 * Dresses pooled player models with weapons, wings, mounts and other pieces and checks where these
 * hang, which animation plays and what is left after recycling. Appear begins each life: it takes
 * a model from the pool, gives it fresh attributes and calls Init. The tests then change the look
 * through the actor's own methods and read the result from the node tree. Since the pool hands the
 * same model out again, whatever a life leaves behind shows up in the next.
 */
#include <gtest/gtest.h>

#include "client/actors/entity/BaseAttr.h"
#include "client/actors/entity/COtherPlayer.h"
#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/spawn/ActorLoader.h"
#include "client/config/ConfigDataMgr.h"
#include "client/ui/lua/LuaMgr.h"
#include "engine/core/Layers.h"
#include "engine/navigation/Navigation.h"
#include "engine/render/Renderer.h"
#include "tests/support/client/ClientWorld.h"

using namespace Orvex;
using engine::SceneObject;

namespace {

/// Players out of the pool of the shipped models.
class LooksTest : public testing::Test, public ClientWorld {
protected:
    static constexpr int warrior = 101, blade = 104, armour = 111;  // models

    LooksTest() {
        // The layers need their names before a mount is put on the layer that the first test looks
        // up as "player".
        Program::NameLayers();
        CoreEntry::CoreInit();
        LuaMgr::Instance();
        ConfigDataMgr::Instance().Ride().playerProf = 1;
    }

    // Begins a life on a pooled model, which may still carry the component of an earlier one,
    // hence GetOrAdd. The attributes are new, so nothing such as the maximum health of the last
    // life stays, and the job is set before Init runs.
    template <class Kind = COtherPlayer>
    Kind& Appear(int model, int job, int64_t id) {
        SceneObject* body =
            ActorLoader::CreateGameObject(model, engine::Vec3(0), engine::Vec3(0), engine::Vec3(1), false);
        auto& player = body->GetOrAdd<Kind>();
        player.m_BaseAttr = std::make_shared<BaseAttr>();
        player.m_BaseAttr->SetProf(job);
        player.Init(model, 0, id, "", false, false);
        return player;
    }
    // Gives the full path of a node, or "nowhere" for null, so that a missing piece can be
    // compared like any other place.
    static std::string Where(const engine::Node* node) { return node ? node->Owner().Path() : "nowhere"; }
    static std::string Where(const CActorObject& actor, const char* node) {
        return Where(actor.GetNode().DeepFindChild(node));
    }
};

}  // namespace

TEST_F(LooksTest, PiecesHangOnTheirSockets) {
    COtherPlayer& player = Appear(blade, 4, 7);
    player.ChangeWeapon(154);
    player.ChangeWing(161);
    player.ChangeFaBao(1);
    player.ChangeZhenFa(1);
    player.ChangeMinglun(1);
    player.ChangeLord(1);
    player.MountRide(1);
    // The pieces are checked after one frame.
    Frame();
    EXPECT_TRUE(Where(player, "DM_R_wuqi01").ends_with("/DM_R_Hand/DM_R_wuqi01")) << Where(player, "DM_R_wuqi01");
    EXPECT_TRUE(Where(player, "DM_L_wuqi01").ends_with("/DM_L_Hand/DM_L_wuqi01"));
    EXPECT_EQ(world.Find("Blades(Clone)"), nullptr) << "what the pair came in";
    EXPECT_TRUE(Where(&player.mWing->GetNode()).find("/E_back/") != std::string::npos);
    // While riding, the model's own DM_mount node hangs on the horse. After MountRide(0) it must
    // be back directly under the player's root, as the last line checks.
    EXPECT_TRUE(Where(player, "DM_mount").ends_with("/Horse_E_back/DM_mount"));
    EXPECT_EQ(player.mMount->GetNode().FindChild("body")->Owner().layer, engine::LayerIndex("player"));
    EXPECT_TRUE(player.mFaBao && player.mZhenFa && player.mMinglun && player.m_LordGo) << log.All();
    EXPECT_EQ(player.GetCurPlayAction(), "mount_stand");
    player.ChangeState(AS_RUN);
    // The mount decides which set of actions is used. The state stays AS_RUN on dismounting, so
    // the same state then plays "run".
    EXPECT_EQ(player.GetCurPlayAction(), "mount_run");

    player.ChangeWeapon(999);  // there is none: the job's own comes
    EXPECT_EQ(player.mCurWeapon, 154);
    player.ChangeWing(161);
    player.HideWing();
    player.ShowWing();
    EXPECT_TRUE(player.mWing->IsActive()) << "the wings that are worn already stay in sight";
    // One visible piece of the four is enough to give a stealthy player away. The whole tree
    // counts, since a piece can be active itself under an inactive parent.
    auto isSeen = [&] {
        return player.mWing->IsActiveInTree() || player.mRightWeapon->IsActiveInTree() ||
               player.mMount->IsActiveInTree() || player.mFaBao->IsActiveInTree();
    };
    player.OnStealthState(true, false);
    EXPECT_FALSE(isSeen());
    player.OnStealthState(false, false);
    EXPECT_TRUE(isSeen());
    player.MountRide(0);
    EXPECT_EQ(player.GetCurPlayAction(), "run");
    EXPECT_EQ(Where(player, "DM_mount"), Where(&player.GetNode()) + "/DM_mount");
}

TEST_F(LooksTest, ScriptsAskForAModelOrItsCopyAndForItsLookInPanels) {
    LuaMgr::DoString("t_model[151].sklui = 'Models/Bow'");
    // Instantiate adds "(Clone)" to the name. One such ending means that the call returned the
    // loaded model itself, two that it returned a copy; the second argument chooses between them.
    // The third picks the look for panels, for which the row above names the bow.
    for (auto [arguments, name] : {std::pair("151, true, false, false", "Sword(Clone)"),
                                   {"151, false, false, false", "Sword(Clone)(Clone)"},
                                   {"151, true, true, false", "Bow(Clone)"},
                                   {"151, false, true, false", "Bow(Clone)(Clone)"}}) {
        const std::string model = std::string("Orvex.ActorLoader.LoadModelObject(") + arguments + ")";
        EXPECT_EQ(LuaMgr::DoString("return SceneObject.Instantiate(" + model + ").name").at(0).As<std::string>(), name)
            << arguments;
    }
}

TEST_F(LooksTest, WhoIsKilledInTheSaddleFalls) {
    COtherPlayer& player = Appear(warrior, 1, 7);
    player.MountRide(1);
    // Death in the saddle must play the action for dying on foot, and the mount must be gone.
    player.OnDead(0, nullptr, nullptr, nullptr);
    EXPECT_EQ(player.GetCurPlayAction(), "die001");
    EXPECT_FALSE(player.mMount->IsActive());
}

TEST_F(LooksTest, APooledModelKeepsNothingOfItsLastLife) {
    engine::Ref<SceneObject> body;
    std::vector<engine::AssetPtr<engine::Mesh>> meshes;
    // The mesh of the body tells which clothes are worn, so comparing meshes compares clothes.
    auto dress = [](SceneObject& model) { return CActorObject::GetSkinnedMeshRenderer(model.GetNode())->mesh; };

    using End = void (*)(COtherPlayer&);
    // Three ways to end a life. The first makes the player visible again before recycling; the
    // other two recycle it while it is still invisible.
    const End ends[] = {[](COtherPlayer& player) {
                            player.SetVisiable();
                            player.HideModelEffect();
                            player.RecycleObj();
                        },
                        [](COtherPlayer& player) { player.SetToRecycle(); },
                        [](COtherPlayer& player) { player.SetToRecycleDelay(); }};
    for (End end : ends) {
        COtherPlayer& player = Appear(warrior, 1, 7);
        if (body) ASSERT_EQ(body, &player.Owner());
        body = player.Owner();
        meshes.push_back(dress(*body));
        EXPECT_EQ(meshes.back(), meshes.front());
        // The checks up to the agent look at a life that has just begun. In the first round they
        // describe a fresh model, in the later ones they prove that the previous end has undone
        // the changes below.
        EXPECT_EQ(Where(player, "DM_mount"), Where(&player.GetNode()) + "/DM_mount");
        EXPECT_EQ(Where(player, "Sword(Clone)"), "nowhere");
        EXPECT_EQ(Where(player, "Horse(Clone)"), "nowhere");
        EXPECT_TRUE(player.GetCenterSocket()->Owner().IsActive());
        EXPECT_FALSE(player.m_bDisarmState || player.m_bStealthState || player.m_SelectTargetObject);
        EXPECT_EQ(player.m_BaseAttr->MaxHP(), 0);
        EXPECT_TRUE(player.TestCanDo({.state = AS_RUN}));
        EXPECT_TRUE(player.m_allSkinnedMesh.at(0)->Enabled());
        EXPECT_FALSE(player.m_IsGod || player.m_IgnoredGravityMotion || player.m_bAutoMove);
        EXPECT_EQ(player.SkillCDScale, 1);
        EXPECT_EQ(player.NormalAttackSpeedScale, 1);
        auto* agent = body->Get<engine::NavMeshAgent>();
        EXPECT_FALSE(agent && agent->Enabled());

        // Now nearly everything that those checks look at is changed: flags, scales, health,
        // clothes, weapon, mount, limits, target and visibility.
        player.m_IsGod = player.m_IgnoredGravityMotion = true;
        player.SkillCDScale = player.NormalAttackSpeedScale = 0.5f;
        player.setAutoMove();
        player.m_BaseAttr->SetMaxHP(90);
        player.ChangeClothes(armour);
        EXPECT_NE(dress(*body), meshes.front());
        player.ChangeWeapon(151);
        player.MountRide(1);
        // After a story the rider is off the mount, but still in its saddle.
        player.EnterState({.state = AS_STAND});
        player.mOnHorse = false;
        player.OnEnterDisarm({.keepTime = 60000});
        auto root = std::make_shared<LimitParam>();
        root->iState = 4;
        player.AddLimitParam(root);
        // The player is its own target, so the link that must be cleared leads back to the
        // recycled actor.
        player.SetTarget(&player);
        player.SetInvisiable();
        end(player);
        // Long enough for the delayed end as well; the other two are done sooner.
        Pass(1.1f);
        EXPECT_FALSE(body->IsActive());
    }
}

TEST_F(LooksTest, FightStanceAndFlightHaveTheirTimes) {
    auto& player = Appear<CPlayerObject>(warrior, 1, 7);
    player.ChangeWing(161);
    player.ChangeState(AS_ATTACK);
    EXPECT_TRUE(player.m_IsInFight);
    // The clock starts here. The fight flag must last 4.5 s and be gone at 5.5 s, while the stance
    // outlives it and ends by 10.5 s.
    player.ChangeState(AS_STAND);
    EXPECT_EQ(player.curActorState(), AS_STAND_ATTACK);
    Pass(4.5f);
    EXPECT_TRUE(player.m_IsInFight);
    Pass(1);
    EXPECT_FALSE(player.m_IsInFight);
    EXPECT_EQ(player.curActorState(), AS_STAND_ATTACK);
    Pass(5);
    EXPECT_EQ(player.curActorState(), AS_STAND);

    // With wings on, a run turns into flight after more than 1.5 and at most 2.5 s. Standing still
    // keeps the player in the air, and an attack ends the flight.
    player.ChangeState(AS_RUN);
    Pass(1.5f);
    EXPECT_EQ(player.GetCurPlayAction(), "run");
    Pass(1);
    EXPECT_EQ(player.GetCurPlayAction(), "fly_run");
    player.ChangeState(AS_STAND);
    EXPECT_EQ(player.GetCurPlayAction(), "fly_stand");
    player.ChangeState(AS_ATTACK);
    EXPECT_FALSE(player.m_IsInFly);
}
