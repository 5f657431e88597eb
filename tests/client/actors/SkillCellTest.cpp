/*
 * Runs skill cells one at a time and checks both what they do and that they give back what they
 * took: the input, the caster's visibility, the time scale, the camera and pooled objects. Several
 * tests go through the same steps twice, once letting the cell run out and once ending the skill
 * in the middle, since either way must restore the same state. Times in the checks are sums of the
 * Pass calls since the cell was made. The dash also needs a running game server, and the summoning
 * test builds its own world instead of using the fixture.
 */
#include <gtest/gtest.h>

#include "client/actors/entity/FollowPlayer.h"
#include "client/actors/skills/BreakPrepareCell.h"
#include "client/actors/skills/Bullet.h"
#include "client/actors/skills/FrameStopCells.h"
#include "client/actors/skills/SkillBase.h"
#include "client/actors/skills/SummonCell.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/actors/states/AnimationCurveData.h"
#include "client/actors/states/StateParameter.h"
#include "client/assets/pool/GameObjectPoolMgr.h"
#include "client/config/SkillDisplayData.h"
#include "client/net/NetMgr.h"
#include "client/net/records/Scene.h"
#include "client/ui/input/UIEventMgr.h"
#include "client/ui/lua/LuaMgr.h"
#include "client/world/camera/ICameraBase.h"
#include "demo/GameServer.h"
#include "demo/Unpack.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "tests/client/actors/SkillStage.h"
#include "tests/support/client/GridMap.h"

using namespace Orvex;
using engine::Vec3;

namespace {

/// What the damage bar is told.
struct Bar : engine::Component {
    // Everything heard in order, with a space after each word, so one comparison checks both the
    // content and the order of the notices.
    std::string heard;

    // Drops the ten characters of "EU_DPSBAR_", which leaves SHOW or HIDE.
    void Hear() { heard += UIEventMgr::sEvent().substr(10) + " "; }
    void HearShare() {
        // The share comes as a fraction. Adding 0.5 rounds it, since a float just below 0.6 would
        // otherwise be cut to 59.
        const int percent = static_cast<int>(UIEventMgr::GetArg(UIEventParam::Param1).As<float>() * 100 + 0.5f);
        heard += std::to_string(percent) + " ";
    }
};

class SkillCellTest : public testing::Test, public SkillStage {};

}  // namespace

TEST_F(SkillCellTest, ABulletHitsWhatItMayAndIsGone) {
    // The ally stands in front of both enemies, so the bullet that ends at its first hit also
    // shows that an ally doesn't use that hit up.
    CMonsterObject& ally = Enemy(0, 2, 1);
    CMonsterObject& near = Enemy(0, 4);
    CMonsterObject& far = Enemy(0, 8);
    struct Case {
        const char* what;
        float flyTime, range;
        bool passes;
        bool hitsNear, hitsFar;
    };
    // A range of 1 still hits the enemy at 4 but not the one at 8, which is how the minimum of 5
    // shows. In the last case 0.2 s is too short to reach even the near one.
    for (const Case& c : std::vector<Case>{{"ends at its first hit", 2, 20, false, true, false},
                                           {"passes through", 2, 20, true, true, true},
                                           {"flies 5 at least", 2, 1, true, true, false},
                                           {"ends with its time", 0.2f, 20, true, false, false}}) {
        auto skill = Cast(*player);
        auto attack = Cell<FireFlyAttackDesc>("FireflyCell");
        attack.bulletPrefab = "Bullet/Bullet";
        attack.firePos = "E_Root";
        attack.bulletNum = 1;
        attack.flySpeed = 1;
        attack.flyTime = c.flyTime;
        attack.neerDistance = c.range;
        attack.bThroughFlag = c.passes;
        skill->CreateCell(attack);
        Pass(0.1f);
        ASSERT_EQ(world.All<Bullet>().size(), 1u) << c.what;
        skill->SkillEnd();  // it flies on by itself
        // Longer than the longest flying time of 2 s, so in each case the bullet must be gone by
        // now.
        Pass(2.2f);
        EXPECT_FALSE(WasHit(ally)) << c.what;
        EXPECT_EQ(WasHit(near), c.hitsNear) << c.what;
        EXPECT_EQ(WasHit(far), c.hitsFar) << c.what;
        EXPECT_TRUE(world.All<Bullet>(true).empty()) << c.what;
    }
}

TEST_F(SkillCellTest, ABouncingBulletHitsSoManyInReach) {
    CMonsterObject& first = Enemy(0, 4);
    CMonsterObject& second = Enemy(3, 4);
    CMonsterObject& outside = Enemy(-9, 4);
    // The count includes the first hit: 1 never bounces and 2 reaches the second enemy, 3 away.
    // With 3 nobody else is within 4 of either, and the bullet must still come to its end.
    for (int count : {1, 2, 3}) {
        auto skill = Cast(*player);
        // Chosen before the cell is made, so the bullet has a target from the start.
        player->m_SelectTargetObject = first;
        auto attack = Cell<FireFlyAttackDesc>("FireflyCell");
        attack.bulletPrefab = "Bullet/TanTanLe";
        attack.firePos = "E_Root";
        attack.bulletNum = 1;
        attack.flySpeed = 1;
        attack.flyTime = 1.2f;
        attack.TanTanLeCount = count;
        attack.TanTanLeDis = 4;
        skill->CreateCell(attack);
        Pass(1.5f);
        EXPECT_TRUE(WasHit(first)) << count;
        EXPECT_EQ(WasHit(second), count > 1) << count;
        EXPECT_FALSE(WasHit(outside)) << count;
        EXPECT_TRUE(world.All<Bullet>(true).empty()) << count;
        skill->SkillEnd();
    }
}

TEST_F(SkillCellTest, ADashMovesItsCasterTellsWhereToAndGivesTheInputBack) {
    demo::GameServer server;
    auto net = CoreEntry::netMgr();
    net->connect(NetMgr::game, "127.0.0.1", server.Port());
    // Connecting takes a while, and the stop messages counted below need the connection.
    ASSERT_TRUE(WaitUntil([&] { return net->IsNetConnectted(); }));
    int told = 0;
    GridMap map(*this, std::vector<std::string>(20, "..."));
    CurveData way;
    way.strAnimationName = "run";
    way.x = way.y = engine::Curve::Line(0, 0, 0.5f, 0);
    // The clip itself moves 3 ahead in 0.5 s. A dash of 4 must stretch that, so the distance comes
    // from the cell and not from the curve alone.
    way.z = engine::Curve::Line(0, 0, 0.5f, 3);
    player->Owner().GetOrAdd<AnimationCurveData>().AddCurveData(way);
    CMonsterObject& target = Enemy(1.5f, 6);
    struct Case {
        bool stops;
        float distance, arrives;
    };
    // The target is 5 ahead of the start. A dash of 3 ends before it and isn't shortened, while
    // one of 9 is stopped at about 3.8, a little short of the target.
    for (const Case& c : std::vector<Case>{{false, 4, 4}, {true, 3, 3}, {true, 9, 3.8f}}) {
        // Each round starts from the same place, because the last dash has moved the player.
        player->GetNode().SetPosition({1.5f, ground, 1});
        player->m_SelectTargetObject = target;
        auto skill = Cast(*player);
        auto dash = Cell<MovePosAttackDesc>("CurveMoveCell");
        dash.moveDistance = c.distance;
        dash.isStopForTarget = c.stops;
        skill->CreateCell(dash);
        Pass(0.1f);
        EXPECT_FALSE(player->canBeControlledByInput);
        Pass(0.8f);
        EXPECT_NEAR(player->GetPosition().z, 1 + c.arrives, 0.6f) << c.distance;
        // The skill travels along with its caster and isn't left where it was cast.
        EXPECT_NEAR(skill->GetNode().Position().z, player->GetPosition().z, 0.01f);
        skill->SkillEnd();
        EXPECT_TRUE(player->canBeControlledByInput);
        // Taking the input away is counted, so the count must be back at zero and not merely low
        // enough to allow control.
        EXPECT_EQ(player->CanNotBeControlledByInputCounter, 0);
        ++told;
        // The message travels over a real connection, so the test waits for it. Each dash sends
        // exactly one, hence the running count.
        ASSERT_TRUE(WaitUntil([&] { return server.CountRequests(NetMsgDef::C_MOVESTOP) == told; }));
        const auto stop = demo::Unpacked<MsgData_cMoveStop>(server.Requests().back());
        // The message's StopY is z in the world, in thousandths.
        EXPECT_NEAR(static_cast<float>(stop.StopY) / 1000, player->GetPosition().z, 0.01f);
    }
}

TEST_F(SkillCellTest, ASkillTravelsItsPointsAndEndsAtTheLast) {
    player->GetNode().SetEuler({0, 90, 0});  // ahead is x
    auto skill = Cast(*player);
    auto path = Cell<PositionCellDesc>("PositionCell");
    // The first point is taken at once, and then 4 units follow in 1 s. The last leg of 2 takes
    // another 0.5 s, so the skill ends 1.5 s after it began.
    path.Speed = 4;
    path.PointList = {{.Point = {0, 0, 1}}, {.Point = {0, 0, 5}}, {.Point = {-2, 0, 5}, .EndSkill = true}};
    skill->CreateCell(path);
    EXPECT_NEAR(skill->GetNode().Position().x, 1, 0.01f);
    Pass(0.5f);
    // Half a second at speed 4 is a way of 2, from 1 to 3.
    EXPECT_NEAR(skill->GetNode().Position().x, 3, 0.15f);
    EXPECT_NEAR(skill->GetNode().Forward().x, 1, 0.01f);
    Pass(0.8f);
    ASSERT_TRUE(skill);
    EXPECT_NEAR(skill->GetNode().Position().x, 5, 0.15f);
    // After 1.3 s the skill is about 1.2 into the last leg. With the caster turned by 90 degrees,
    // the point's x of -2 becomes +2 along z.
    EXPECT_GT(skill->GetNode().Position().z, 0.5f);
    Pass(0.4f);
    EXPECT_FALSE(skill);

    // A leg from wherever the skill is, with steps that don't fit it.
    skill = Cast(*player);
    // The 4.1 units take about 0.14 s. A step may carry the skill beyond the point, and that must
    // count as arriving, or it would never end.
    path.Speed = 30;
    path.PointList = {{}, {.Point = {0, 0, 4.1f}, .EndSkill = true, .SkipWhenTouch = true}};
    skill->CreateCell(path);
    Pass(0.5f);
    EXPECT_FALSE(skill);
}

TEST_F(SkillCellTest, ACasterIsHiddenForItsTimeAndNoLonger) {
    auto isShown = [&] {
        bool shown = true;
        for (const auto& mesh : player->m_allMeshRender) shown = shown && mesh->Enabled();
        return shown;
    };
    // isShown is true for an empty list, so without a renderer the test could never see the caster
    // hidden.
    player->m_allMeshRender = {&player->Owner().Add<engine::MeshRenderer>()};
    auto stealth = Cell<StealthCellDesc>("StealthCell");
    // Hidden from 0.3 s to 1.3 s: the checks at 0.2 and 0.5 s lie on either side of the beginning,
    // and the one at 1.5 s comes after the end.
    stealth.startTime = 0.3f;
    stealth.durationTime = 1;
    for (bool endsEarly : {false, true}) {
        auto skill = Cast(*player);
        skill->CreateCell(stealth);
        Pass(0.2f);
        EXPECT_TRUE(isShown());
        Pass(0.3f);
        EXPECT_FALSE(isShown());
        if (endsEarly)
            skill->SkillEnd();
        else
            Pass(1);
        EXPECT_TRUE(isShown()) << endsEarly;
    }
}

TEST_F(SkillCellTest, AFreezeGivesTheTimeBack) {
    CMonsterObject& boss = Enemy(0, 3);
    auto first = Cast(*player), second = Cast(*player);
    // Game time stands still during the freeze, so its length has to be counted in time that the
    // scale doesn't touch.
    auto stop = Cell<FrameStopCellDesc>("FrameStopCellEx");
    stop.frameStopTime = 0.2f;
    auto brief = stop;
    brief.frameStopTime = 0.05f;
    first->CreateCell(stop, boss);
    second->CreateCell(brief, boss);
    Frame();
    Frame();
    EXPECT_EQ(world.time.scale, 0);
    // The brief stop of 0.05 s would be over by now, but the first one of 0.2 s still holds.
    Pass(0.1f);
    EXPECT_EQ(world.time.scale, 0);  // the second one neither holds nor ends it
    second->SkillEnd();
    EXPECT_EQ(world.time.scale, 0);
    Pass(0.2f);
    EXPECT_EQ(world.time.scale, 1);

    first->CreateCell(stop, boss);
    Frame();
    Frame();
    EXPECT_EQ(world.time.scale, 0);
    first->SkillEnd();  // in the middle of it
    EXPECT_EQ(world.time.scale, 1);
    // A new value is accepted only if nobody holds the scale any more, so this shows that the
    // early end has released it. The reset leaves the time normal.
    EXPECT_TRUE(TimeScaleTool::SetValue(0.5f));
    TimeScaleTool::ResetValue();
}

TEST_F(SkillCellTest, ShakesAndZoomsGiveTheCameraBack) {
    struct Mode : ICameraBase {
        engine::Node& UpdateMainCameraTransform() override {
            GetNode().SetPosition(Vec3(0));
            return GetNode();
        }
    };
    engine::SceneObject& camera = engine::SceneObject::Create("camera");
    camera.tag = "MainCamera";
    camera.Add<engine::Camera>();
    auto& mode = camera.Add<Mode>();
    auto shake = Cell<CameraShakeCellDesc>("CameraShakeCell");
    auto zoom = Cell<CameraZoomCellDesc>("CameraZoomCell");
    // Nothing is taken at 0.1 s. At 0.7 s the effect is 0.5 s old and about half way, and by 1.3 s
    // the camera must be free.
    shake.playTime = zoom.playTime = 0.2f;
    zoom.distance = 3;
    for (bool zooms : {false, true}) {
        const ISkillCellData& data = zooms ? static_cast<ISkillCellData&>(zoom) : shake;
        // A reference, so each check below reads the flag as it is at that moment and not as it
        // was here.
        const bool& isTaken = zooms ? mode.m_cameraZoom : mode.m_cameraShake;
        for (bool endsEarly : {false, true}) {
            auto skill = Cast(*player);
            skill->CreateCell(data);
            Pass(0.1f);
            EXPECT_FALSE(isTaken);
            Pass(0.6f);
            EXPECT_TRUE(isTaken);
            const Vec3 place = camera.GetNode().Position();
            // Dividing by the zoom's distance of 3 makes both effects comparable: 1.5 along z and
            // 0.5 along y both give 0.5.
            EXPECT_NEAR(zooms ? place.z / 3 : place.y, 0.5f, 0.1f);
            if (endsEarly) skill->SkillEnd();
            Pass(0.6f);
            EXPECT_FALSE(isTaken) << zooms << endsEarly;
            if (skill) skill->SkillEnd();
        }
    }
}

TEST_F(SkillCellTest, EnoughDamageBreaksAWindUp) {
    CMonsterObject& boss = Enemy(0, 3);
    engine::Ref<Bar> bar = engine::SceneObject::Create("bar").Add<Bar>();
    for (const char* notice : {"EU_DPSBAR_SHOW", "EU_DPSBAR_HIDE"})
        UIEventMgr::RegisterEvent(notice, UIEventMgr::UIOnEvent::Of<&Bar::Hear>(bar.Get()));
    UIEventMgr::RegisterEvent("EU_DPSBAR_SET_PERCENT_VAULE", UIEventMgr::UIOnEvent::Of<&Bar::HearShare>(bar.Get()));
    // Reports damage as an event under the victim's entity number and takes no health, so the
    // amounts are free to choose.
    auto hurt = [](const CActorObject& victim, int damage) {
        EventParameterPtr hit = EventParameter::Get(victim.m_nEntity);
        hit->intParameter2 = damage;
        CoreEntry::gEventMgr()->TriggerEvent(GE_DAMAGE_CHANGE, hit);
    };
    auto windUp = Cell<BreakPrepareDesc>("BreakPrepareCell");
    windUp.breakDamageHP = 1000;
    windUp.isUsedUI = true;

    auto skill = Cast(boss);
    skill->CreateCell(windUp);
    Pass(0.1f);
    hurt(boss, 400);
    // The player's damage must not count, or 400 and 900 would already break the boss's wind-up.
    hurt(*player, 900);
    hurt(boss, 400);
    EXPECT_TRUE(skill);
    hurt(boss, 300);
    EXPECT_FALSE(skill);
    // Of 1000, the first 400 leaves 60 percent and the next 20. The last 300 goes 100 too far, so
    // the bar is told 0 and not a negative share. The exchange empties the log for the next part.
    EXPECT_EQ(std::exchange(bar->heard, ""), "SHOW 60 20 0 HIDE ");

    // Back in its pool the cell listens no more: the next skill isn't its business.
    skill = Cast(boss);
    skill->CreateCell(windUp);
    Pass(0.1f);
    skill->SkillEnd();
    auto next = Cast(boss);
    // Far more than the 1000 that would break the wind-up, so a cell that still listened would end
    // this skill.
    hurt(boss, 5000);
    EXPECT_TRUE(next);
    EXPECT_EQ(bar->heard, "SHOW HIDE ");
}

TEST(SummonTest, CreaturesComeForTheirTimeAndDieWithTheirSummoner) {
    ClientWorld client;
    LuaMgr::Instance();
    CoreEntry::CoreInit();
    CoreEntry::InitUI();
    // The layers get their names before the floor looks up "ground" by name.
    engine::NameLayers({"Default", "ignore", "ground"});
    engine::SceneObject& floor = engine::SceneObject::Create("floor");
    floor.layer = engine::LayerIndex("ground");
    floor.Add<engine::BoxCollider>().SetSize({100, 1, 100});
    auto& player = engine::SceneObject::Create("player").Add<CPlayerObject>();
    player.GetNode().SetPosition({5, 0.5f, 5});
    player.Init(101, 0, 1001, "", false, false);
    client.Frame();

    SummonCellDesc call;
    call.prefabPath = "Skill/Cell/Summon";
    call.npcID = 201;  // a wolf
    call.npcCount = 2;
    call.lifeTime = 5;
    call.killBefore = 1;
    // The skill ends right after calling, so the creatures must live on without it for their own
    // time.
    auto summon = [&] {
        auto* skill = CoreEntry::gGameObjPoolMgr()->InstantiateSkillBase("Skill/SkillBase")->Get<SkillBase>();
        skill->Init(player, nullptr, 0, false);
        client.Frame();
        skill->CreateCell(call);
        client.Pass(0.1f);
        skill->SkillEnd();
    };
    // A reference to the live list, so each size below is the current one.
    const auto& monsters = CoreEntry::gActorMgr()->GetAllMonsterActors();
    summon();
    ASSERT_EQ(monsters.size(), 2u);
    // Kept by itself, because the list changes with the next call and its first entry will then be
    // another actor.
    const ActorRef first = monsters[0];
    EXPECT_TRUE(first->m_bSummonMonster);
    summon();  // in place of the others
    ASSERT_EQ(monsters.size(), 2u);
    EXPECT_NE(monsters[0], first);
    // With the 0.1 s in summon this makes 4.6 s, still within the 5 s of life; one more second is
    // past it.
    client.Pass(4.5f);
    EXPECT_EQ(monsters.size(), 2u);
    client.Pass(1);
    EXPECT_EQ(monsters.size(), 0u);

    call.deadthToKill = true;
    summon();
    EXPECT_EQ(monsters.size(), 2u);
    SummonCell::OnSummonKillAll(player);
    EXPECT_EQ(monsters.size(), 0u);
    EXPECT_TRUE(player.m_skillSummonList.empty());

    // The model of an image of the summoner serves others afterwards.
    call.summonType = 2;
    call.followMe = true;
    summon();
    ASSERT_EQ(monsters.size(), 2u);
    // Holds the object and not the actor, so it can be looked at after the actor is gone.
    const engine::Ref<engine::SceneObject> model = monsters[0]->Owner();
    EXPECT_TRUE(model->Get<FollowPlayer>());
    SummonCell::OnSummonKillAll(player);
    client.Pass(0.1f);
    ASSERT_TRUE(model);
    // If the component stayed on the pooled object, whoever gets the model next would run after
    // the player.
    EXPECT_FALSE(model->Get<FollowPlayer>());
}
