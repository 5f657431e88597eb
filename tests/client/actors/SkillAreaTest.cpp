/*
 * Plays single skill cells on an empty map and checks what they do to whoever stands near:
 * pulling, throwing, immunity, effects, clip speed, dashes, cracks and explosions. Most tests take
 * a cell's data by name, change the few fields they are about and give it to a cast skill with
 * CreateCell. Pass then lets game time run before positions, states or objects are looked at.
 * Moments add up over successive Pass calls, so moving or dropping one shifts the checks after it.
 * A few tests instead send an event by hand or put a whole explosion field on the map.
 */
#include <gtest/gtest.h>

#include "client/actors/skills/Explosion.h"
#include "client/actors/spawn/CBrokenObject.h"
#include "client/config/SkillDisplayData.h"
#include "client/world/SceneMgr.h"
#include "client/world/camera/ICameraBase.h"
#include "engine/render/Camera.h"
#include "engine/render/ParticleSystem.h"
#include "tests/client/actors/SkillStage.h"
#include "tests/support/client/GridMap.h"

using namespace Orvex;
using engine::Vec3;

namespace {

class SkillAreaTest : public testing::Test, public SkillStage {
protected:
    /// The player stands in the middle of a free map and looks ahead, along z.
    SkillAreaTest() : map(*this, std::vector<std::string>(40, std::string(40, '.'))) {
        player->GetNode().SetPosition(middle);
        Frame();
    }
    /// From the player, on the ground.
    CMonsterObject& EnemyAt(float right, float ahead, int faction = 2) {
        // Faction 1 is the player's side in these tests, and the default 2 is the other one, so an
        // ally also comes from here.
        return Enemy(middle.x + right, middle.z + ahead, faction);
    }
    // Takes away the ground's height too, so y is the height above the ground.
    static Vec3 From(Vec3 place) { return place - middle; }

    static constexpr Vec3 middle{20, ground, 20};
    GridMap map;
};

/// Where it looks, and nothing else.
struct StillCamera : ICameraBase {
    // Puts the node back to zero on every call, so an offset that is found at the camera later
    // comes from the bob and not from the mode itself.
    engine::Node& UpdateMainCameraTransform() override {
        GetNode().SetPosition(Vec3(0));
        return GetNode();
    }
};

}  // namespace

// The focus moves the enemy from (1, 5) to the point 4 ahead and leaves the ally at (-1, 4). The
// throw takes both to the opposite side of the player, with x and z negated: (1, 5) lands at (-1,
// -5) and (-1, 4) at (1, -4). Whoever stands 10 away stays in either case.
TEST_F(SkillAreaTest, EnemiesArePulledToAPointAndEverybodyIsThrownOver) {
    struct Case {
        const char* cell;
        Vec3 enemy, ally;
    };
    for (const Case& c :
         std::vector<Case>{{"FocusAttackCell", {0, 0, 4}, {-1, 0, 4}}, {"ThrowCell", {-1, 0, -5}, {1, 0, -4}}}) {
        CMonsterObject &enemy = EnemyAt(1, 5), &ally = EnemyAt(-1, 4, 1), &far = EnemyAt(0, 10);
        auto info = Cell<OneDamageInfo>(c.cell);
        info.damageNode.funDamage = {360, 2, 4, 0};
        auto skill = Cast(*player);
        skill->CreateCell(info);
        Pass(0.3f);
        // Read in mid-flight at 0.3 s, because at 0.9 s, when the places are compared, a thrown
        // actor is down again.
        const float height = From(enemy.GetPosition()).y;
        Pass(0.6f);
        EXPECT_LT(glm::distance(From(enemy.GetPosition()), c.enemy), 0.05f) << c.cell;
        EXPECT_LT(glm::distance(From(ally.GetPosition()), c.ally), 0.05f) << c.cell;
        EXPECT_NEAR(From(far.GetPosition()).z, 10, 0.01f) << c.cell;
        // One line serves both cases: the throw must lift the enemy above 1, and the focus must
        // not.
        EXPECT_EQ(height > 1, std::string(c.cell) == "ThrowCell");
        skill->SkillEnd();
        // The next case puts its own three actors at the same places, so those of this round have
        // to go first. The references to them end with the round.
        CoreEntry::gActorMgr()->ClearActor();
    }
}

TEST_F(SkillAreaTest, AWhirlDrawsEnemiesIntoItsMiddle) {
    CMonsterObject &near = EnemyAt(0, 2), &far = EnemyAt(0, 9), &outside = EnemyAt(0, 10.5f), &ally = EnemyAt(2, 0, 1);
    auto whirl = Cell<ForceFactoryCellDesc>("ForceFactoryCell");
    // The ranges are chosen around this radius: 9 is inside and 10.5 just outside. The ally at 2
    // is well inside, so only its faction keeps it in place.
    whirl.Radius = 10;
    whirl.Speed = 2;
    auto skill = Cast(*player);
    skill->CreateCell(whirl);
    // Two seconds at speed 2 are a way of 4. The far enemy comes from 9 to 5, while the near one
    // needs only 2 and must stop in the middle instead of running through it.
    Pass(2);
    EXPECT_NEAR(From(near.GetPosition()).z, 0, 0.05f);
    EXPECT_NEAR(From(far.GetPosition()).z, 5, 0.2f);
    EXPECT_NEAR(From(outside.GetPosition()).z, 10.5f, 0.01f);
    EXPECT_NEAR(From(ally.GetPosition()).x, 2, 0.01f);
}

TEST_F(SkillAreaTest, NothingHurtsWhoIsImmune) {
    CMonsterObject& golem = EnemyAt(0, 2);
    auto immune = Cell<ImmuneCellDesc>("ImmuneCell");
    // Immunity lasts from 0.2 s to 1.7 s after the cell is made. The four checks fall at 0.1, 0.5,
    // 1.5 and 1.8 s, one before, two within and one after.
    immune.startTime = 0.2f;
    immune.keepTime = 1.5f;
    auto isHurt = [&] {
        // Back to standing first, or the state left by an earlier hit would count as this one.
        golem.ChangeState(AS_STAND);
        Hit(golem, *player, Tap);
        return golem.curActorState() == AS_BEHIT;
    };
    auto skill = Cast(golem);
    skill->CreateCell(immune);
    Pass(0.1f);
    EXPECT_TRUE(isHurt());
    Pass(0.4f);
    EXPECT_FALSE(isHurt());
    skill->SkillEnd();  // it lasts longer than the skill
    Pass(1);
    EXPECT_FALSE(isHurt());
    Pass(0.3f);
    EXPECT_TRUE(isHurt());
}

TEST_F(SkillAreaTest, AnActionPlaysItsClipAndShowsItsEffectAndArea) {
    auto action = Cell<ActionCellDesc>("ActionCell");
    action.name = "open";
    action.delayTime = 0.2f;
    action.speed = 2;
    action.setStartTime = 0.1f;
    // Both effects are the same prefab, so one count by tag sees them together: one while only the
    // area shows, two once the action has begun.
    action.efx = action.efxWarning = "Effect/skill/buff/aura";
    action.type = DTID_FUN;
    auto shown = [&] { return world.AllWithTag("effect of a buff"); };
    player->CastAnySkill(Tap);  // else it stands again
    for (float angle : {360.0f, 90.0f}) {
        action.damageNode.funDamage = {angle, 3, 0, 0};
        auto skill = Cast(*player);
        skill->CreateCell(action);
        Pass(0.1f);
        ASSERT_EQ(shown().size(), 1u);  // the area alone
        // The second value of funDamage is 3 in both rounds, yet the full circle gets twice the
        // scale of the 90 degree sector.
        EXPECT_FLOAT_EQ(shown()[0]->Get<engine::ParticleScaler>()->Scale(), angle == 360 ? 6.6f : 3.3f);
        EXPECT_NE(player->m_curActionName, "open");
        Pass(0.3f);
        EXPECT_EQ(player->m_curActionName, "open");
        // At 0.4 s the clip has played for 0.2 s after its delay. At speed 2, from its start at
        // 0.1, it stands at 0.5.
        EXPECT_NEAR(player->GetCurActionTime("open"), 0.1f + 0.2f * 2, 0.1f);
        EXPECT_EQ(shown().size(), 2u);
        // The event takes away one of the two, and the other stays until the skill itself ends.
        skill->SendEvent(SE_DESTROY_ACTION_EFX);
        EXPECT_EQ(shown().size(), 1u);
        skill->SkillEnd();
        EXPECT_EQ(shown().size(), 0u);
        // Otherwise "open" could still be the current action when the next round checks that it
        // has not begun.
        player->StopAll();
    }
}

TEST_F(SkillAreaTest, AHeavyHitSpeedsUpTheTargetsClipForAMoment) {
    CMonsterObject& boss = EnemyAt(0, 2);
    boss.CastAnySkill(Tap);
    boss.PlayAction("run");
    const engine::ClipState& clip = *boss.Owner().Get<engine::ClipPlayer>()->State("run");
    for (bool endsEarly : {false, true}) {
        auto skill = Cast(*player);
        skill->CreateCell(Cell<FrameStopCellDesc>("FrameStopCell"), boss);
        Pass(0.1f);
        EXPECT_FLOAT_EQ(clip.speed, 1.5f);
        // Only the target's clip changes its speed; the time of the world runs on as before.
        EXPECT_EQ(world.time.scale, 1);
        if (endsEarly) skill->SkillEnd();
        // After an early end 0.02 s must be enough to get the old speed back, which shows that
        // ending the skill restores it. In the other round the cell's own time runs out.
        Pass(endsEarly ? 0.02f : 0.2f);
        EXPECT_FLOAT_EQ(clip.speed, 1);
        // The handle is empty once its skill is gone, so a skill is not ended twice.
        if (skill) skill->SkillEnd();
    }
}

TEST_F(SkillAreaTest, ADashHitsWhomItTouchesOnceAndLeavesOthersDashesAlone) {
    CMonsterObject &enemy = EnemyAt(0, 2), &rider = EnemyAt(5, 0, 1);
    auto collide = Cell<CollideDamageDesc>("CollideDamageCell");
    auto skill = Cast(*player);
    skill->CreateCell(collide);
    Pass(0.1f);
    // Sends the collision by hand, with the one who is touched first and the one who dashes
    // second, and tells whether the enemy was hit by it.
    auto touch = [&](CActorObject& dashing) {
        EventParameterPtr about = EventParameter::Get();
        about->goParameter = &enemy.Owner();
        about->goParameter1 = &dashing.Owner();
        CoreEntry::gEventMgr()->TriggerEvent(GE_MOVE_COLLIDE_TARGET, about);
        return WasHit(enemy);
    };
    // The rider's collision arrives at the same cell, which must answer only to its own caster.
    EXPECT_FALSE(touch(rider));
    EXPECT_TRUE(touch(*player));
    EXPECT_FALSE(touch(*player));
    skill->SkillEnd();
    // Whom a dash has hit is remembered for one cast only, so a new cast may hit the same enemy
    // again.
    skill = Cast(*player);
    skill->CreateCell(collide);
    Pass(1);
    EXPECT_TRUE(touch(*player));
}

TEST_F(SkillAreaTest, ACrackInTheGroundBreaksTheCratesThatThePlayerSendsItTo) {
    auto crate = [&](float ahead) -> engine::Body& {
        engine::SceneObject& thing = engine::SceneObject::Create("crate");
        thing.GetNode().SetPosition(middle + Vec3(0, 0, ahead));
        thing.Add<CBrokenObject>();
        return thing.Add<engine::Body>();
    };
    CMonsterObject& monster = EnemyAt(0, 0);
    auto path = Cell<CurveDamageCellDesc>("CurveDamageCell");
    // With a length of 4 the crack reaches the crate 1 ahead but not the one at 6.
    path.curveDamageInfoList = {{.length = 4, .hitTime = 0.1f, .damageWidth = 2, .damageLength = 2}};
    for (bool isPlayers : {false, true}) {
        engine::Body &near = crate(1), &far = crate(6);
        Frame();
        // A whole crate is kinematic. If it weren't so from the start, the check after the crack
        // would prove nothing.
        ASSERT_TRUE(near.IsKinematic());
        auto skill = Cast(isPlayers ? static_cast<CActorObject&>(*player) : monster);
        skill->CreateCell(path);
        Pass(0.2f);
        EXPECT_EQ(near.IsKinematic(), !isPlayers);  // its pieces fly
        EXPECT_TRUE(far.IsKinematic());
        skill->SkillEnd();
    }
}

TEST_F(SkillAreaTest, TheCameraBobsWhileThePlayerIsAmongExplosions) {
    engine::SceneObject& eye = engine::SceneObject::Create("camera");
    eye.tag = "MainCamera";
    eye.Add<engine::Camera>();
    auto& mode = eye.Add<StillCamera>();
    // Only "a" carries an ExplosionNode with a fire; "b" is a bare trigger 2.5 to the side. The
    // text has to be put in place before Load asks for it.
    Put("Effect/field.json",
        R"({"name": "field", "components": [{"type": "Orvex.ExplosionMgr", "Delay": 0.3,
             "mAniCurve": [[0, 0, 1], [0.5, 0.5, 1]]}],
            "children": [
              {"name": "a", "components": [{"type": "SphereCollider", "trigger": true, "radius": 1},
                                           {"type": "Orvex.ExplosionNode", "mEffectGo": "a/fire"}],
               "children": [{"name": "fire", "components": [{"type": "ParticleSystem", "duration": 1}]}]},
              {"name": "b", "position": [2.5, 0, 0],
               "components": [{"type": "SphereCollider", "trigger": true, "radius": 1}]}]})");
    auto original = engine::Resources::Current().Load<engine::Template>("Effect/field");
    ASSERT_TRUE(original);
    engine::SceneObject& field = engine::Instantiate(original->Root());
    field.GetNode().SetPosition(middle + Vec3(0, 0, 10));
    // The field notices the player through its trigger spheres, so the player needs a collider of
    // its own.
    player->Owner().GetOrAdd<engine::SphereCollider>().SetRadius(0.2f);
    auto stand = [&](Vec3 place, float seconds) {
        player->GetNode().SetPosition(middle + place);
        Pass(seconds);
    };
    engine::SceneObject& fire = field.GetNode().Children()[0]->Children()[0]->Owner();
    EXPECT_FALSE(fire.IsActiveInTree());
    // 0.2 s is less than the delay of 0.3 s: the fire burns already, but the camera hasn't moved
    // yet.
    stand({0, 0, 10}, 0.2f);
    EXPECT_TRUE(fire.IsActiveInTree());
    stand({0, 0, 0}, 0.5f);
    EXPECT_FALSE(mode.m_cameraShake) << "gone before the first bob";
    EXPECT_FALSE(fire.IsActiveInTree());

    // Counted from this second entry, the first bob begins at 0.3 s and follows a curve 0.5 s
    // long. So it is seen at 0.5 s, is over at 1.0 s and, as the fire lasts 1 s, is seen again at
    // 1.5 s.
    stand({0, 0, 10}, 0.5f);
    EXPECT_TRUE(mode.m_cameraShake);
    EXPECT_GT(eye.GetNode().Position().y, 0.05f);
    Pass(0.5f);
    EXPECT_FALSE(mode.m_cameraShake);
    Pass(0.5f);
    EXPECT_TRUE(mode.m_cameraShake) << "again after the effect's length";
    // Switched off in the middle of a bob, the field must let go of the camera at once, without
    // another frame.
    field.SetActive(false);
    EXPECT_FALSE(mode.m_cameraShake);
}
