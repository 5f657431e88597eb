/*
 * Plays out fights, buffs, morphs and hiding with the pack and checks what comes of them: actor
 * states, positions, and effect nodes in the scene. Buffs go in through the buff manager and casts
 * through state requests or the player's own cast methods; then frames must pass before the result
 * is read. Many tests repeat a scenario in a loop on the same actors, so each round has to let
 * effects and holds run out before the next. A morph replaces the actor object, which is why the
 * morph tests look actors up anew instead of keeping references.
 */
#include <gtest/gtest.h>

#include <random>

#include "client/actors/ActorOf.h"
#include "client/actors/HungEffect.h"
#include "client/actors/autofight/AttackTargetNode.h"
#include "client/actors/entity/BaseAttr.h"
#include "client/actors/entity/COtherPlayer.h"
#include "client/actors/pathfinding/Grid.h"
#include "client/actors/skills/SkillBase.h"
#include "client/actors/skills/SkillCastMgr.h"
#include "client/actors/skills/SkillEffectShow.h"
#include "client/actors/spawn/ActorMsgMgr.h"
#include "client/actors/states/AttackState.h"
#include "client/actors/states/Buff.h"
#include "client/actors/states/BuffMgr.h"
#include "client/actors/states/TranformMgr.h"
#include "client/config/GameDBMgr.h"
#include "client/config/SkillDisplayData.h"
#include "client/config/SkillRows.h"
#include "client/core/tools/BaseTool.h"
#include "client/features/player/PlayerData.h"
#include "client/net/records/Combat.h"
#include "client/net/records/Scene.h"
#include "client/world/SceneDataMgr.h"
#include "engine/render/Renderer.h"
#include "tests/client/actors/Pack.h"

using namespace Orvex;
using engine::Vec3;

namespace {

// Rows of the shipped tables.
enum Buffs : int {
    Stun = 2,
    Giant = 101,
    SecondLife = 103,
    Sheep = 107,
    Fear = 109,
    Ice = 122,
    Roots = 124,
    Sleep = 126,
    Gust = 129
};
enum Skills : int { Cut = 1001, Whirl = 1002, Shot = 2001, BladesOfWind = 3007, BreathOfTheGourd = 5001 };

class PackTest : public testing::Test, public Pack {
protected:
    // The grid is opened only after the map data is loaded, so that walls don't decide where the
    // tests can move actors. Speed is set both in the player's data and on the actor that is
    // already there.
    PackTest() {
        SceneDataMgr::Instance().LoadSceneData(1001);
        Grid& grid = Grid::Instance();
        // One index runs over the whole grid, row by row: with a width of 4, i = 6 is cell (2, 1).
        for (int i = 0; i < grid.width * grid.height; ++i) grid.At(i % grid.width, i / grid.width)->canWalk = true;
        PlayerData::Instance().Attr().SetSpeed(4);
        player->m_BaseAttr->SetSpeed(4);
    }

    // Brings in another player the way a server record does: the record is cached under its ID and
    // then loaded. A shape other than 0 makes it enter already morphed; the tests use 1 for the
    // fox.
    COtherPlayer& Other(int64_t id, Vec3 place, int faction = 2, int shape = 0) {
        MsgData_sSceneObjectEnterHuman record;
        record.Guid = id;
        record.Prof = 1;
        record.Faction = static_cast<int8_t>(faction);
        record.ChangeID = shape;
        record.Speed = 4000;
        record.CurHp = record.MaxHp = 100;
        // The record holds whole thousandths, so 47 becomes 47000, and its PosY is the world's z.
        // Height isn't in it, hence the SetPosition after loading.
        record.PosX = engine::ToInt(place.x * 1000);
        record.PosY = engine::ToInt(place.z * 1000);
        auto kept = std::make_shared<MsgData_sSceneObjectEnterHuman>(record);
        CoreEntry::gSceneObjMgr()->CacheSceneObj(EnEntType_Player, id, kept);
        auto& other = *CoreEntry::gSceneLoader()->LoadOtherPlayer(record)->Get<COtherPlayer>();
        other.SetPosition(place);
        return other;
    }
    // Life is in milliseconds. Every buff gets a new instance ID, so right after two calls the
    // later one is m_lastBuff and the earlier one m_lastBuff - 1, which is how a test can name the
    // one to remove.
    void Give(CActorObject& actor, int buff, int life) {
        CoreEntry::gBuffMgr()->AddBuff(
            {.TargetID = actor.serverID, .buffType = buff, .BufferInstanceID = ++m_lastBuff, .Life = life, .Count = 1},
            &actor);
    }
    /// Hits show on whom they strike.
    static bool IsHurt(const CActorObject& actor) {
        // The name is compared by its start, so clones with a suffix count. An effect that is
        // switched off, itself or through a parent, doesn't count as a hit.
        return std::ranges::any_of(actor.GetNode().All(), [](engine::Node* node) {
            return node->Owner().Name().starts_with("fx_beiji03") && node->Owner().IsActiveInTree();
        });
    }

    int64_t m_lastBuff = 0;
};

}  // namespace

// Takes from the tables each skill with a flying attack in its cast stage, and has it cast by the
// player at a monster, a player and a morphed player, and by another player at the player.
TEST_F(PackTest, EverySkillThatFiresStrikesPlayersAndMonsters) {
    COtherPlayer& other = Other(20, {47, 0, 50});
    COtherPlayer& fox = Other(21, {47, 0, 50}, 2, 1);
    // An ID without a row or without display data counts as not firing, so the whole range can be
    // tried.
    auto fires = [](int id) {
        const SkillRow* skill = SkillRow::Find(id);
        auto display = skill ? CoreEntry::gGameDBMgr()->GetSkillClassDisplayDesc(skill->skillDisplayID) : nullptr;
        return display && std::ranges::any_of(display->castStageDataList, [](const auto& cell) {
                   return dynamic_cast<const FireFlyAttackDesc*>(cell.get());
               });
    };
    std::vector<int> skills;
    for (int id = 1001; id < 9100; ++id)
        if (fires(id)) skills.push_back(id);
    // Without this, an empty list would let the loop below pass without a single shot.
    ASSERT_GE(skills.size(), 6u);
    for (int skill : skills) {
        struct Shot {
            CActorObject &by, &at;
        };
        for (const Shot& shot : {Shot{*player, *monsters[0]}, {*player, other}, {other, *player}, {*player, fox}}) {
            SCOPED_TRACE(std::to_string(skill) + " at " + shot.at.Owner().Name());
            shot.by.ChangeState(AS_STAND);
            // The target stands 4 ahead of the caster; the monsters and the fox that aren't aimed
            // at go far off, so that they can't catch the shot.
            shot.at.SetPosition(shot.by.GetPosition() + Vec3(0, 0, 4));
            for (const ActorRef& monster : monsters)
                if (monster != &shot.at) monster->SetPosition(Vec3(80, 0, 80));
            if (&fox != &shot.at) fox.SetPosition(Vec3(80, 0, 80));
            // A mark left from the round before would make the wait below succeed at once. The
            // Pass(4) at the end of each round gives it time to go.
            ASSERT_FALSE(IsHurt(shot.at));
            shot.by.SetTarget(&shot.at);
            shot.by.FaceTo(shot.at.GetPosition());
            shot.by.RequestChangeState({.state = AS_ATTACK, .skillID = skill, .HitActor = shot.at});
            EXPECT_TRUE(RunUntil([&] { return IsHurt(shot.at); }, 180));
            Pass(4);
        }
    }
}

// Counts the hits of each area skill cast from the edge of its reach, once alone and once with a
// magic key cast after the first hit. Both counts must agree at each frame length.
TEST_F(PackTest, EachSkillHitsAtItsWholeReachToTheLastBesideAMagicKey) {
    for (const ActorRef& monster : monsters) monster->SetPosition(Vec3(80, 0, 80));
    CActorObject& wolf = *monsters[0];
    int keys = 0;
    // How often it hits, when the next cast may follow as soon as auto-fight lets it.
    auto hits = [&](int skill, bool isDisturbed, float seconds) {
        int count = 0;
        // Each hit is noticed by a new parameter object on the wolf. Holding the last one keeps it
        // alive, so a new one can't turn up at the same address and be missed.
        std::shared_ptr<BehitParam> last = wolf.m_behitParam;
        ModuleMgr::MM().GSkillCastMgr->OnCleanupUserData(GE_CLEANUP_USER_DATA, nullptr);  // the cool-downs
        player->SetPosition(Vec3(50, 0, 50));
        // A min_dispk of 5 puts the wolf 5.45 away, at z = 55.45.
        wolf.SetPosition(Vec3(50, 0, 50 + SkillRow::Find(skill)->min_dispk * 1.09f));  // farther away it would run
        player->SelectTarget(&wolf);
        player->OnRunToAttack(skill);
        // The window stays 4.2 seconds whatever the frame length: about 42 frames of 0.1, or 39 of
        // 0.11.
        for (float time = 0; time < 4.2f; time += seconds) {
            Frame(seconds);
            if (wolf.m_behitParam != last) {
                last = wolf.m_behitParam;
                if (++count == 1 && isDisturbed) player->OnRunToAttack(BreathOfTheGourd);
            }
            // The question whether the cast is over is asked only after clipStart has passed. From
            // then on the player is made to stand as soon as auto-fight would allow the next cast,
            // which must not cost the skill its remaining hits.
            const bool hasBegun = time > AutoFightAI::AttackTargetNode::clipStart;
            if (isDisturbed && hasBegun && AutoFightAI::AttackTargetNode::IsCastSkillOver(*player, skill))
                player->ChangeState(AS_STAND);
        }
        // Cool-downs were cleared at the start, so one on the magic key shows that it really was
        // cast in this run. The bool adds 1 or 0.
        keys += ModuleMgr::MM().GSkillCastMgr->IsInCoolDownTime(BreathOfTheGourd);
        return count;
    };
    int skills = 0;
    for (int id = 1001; id < 4000; ++id) {
        const SkillRow* skill = SkillRow::Find(id);
        // The first test guards the others, since most IDs in the range needn't have a row.
        if (!skill || skill->group_id == 0 || skill->e_type[0] != SEK_AREA || skill->showtype == SST_NORMAL_ATTACK)
            continue;
        SCOPED_TRACE(std::to_string(id) + " " + skill->name);
        // Hits fall on different frames at different frame lengths, so a hit lost at one length
        // may show at another.
        for (float seconds : {0.07f, 0.1f, 0.11f}) {
            const int alone = hits(id, false, seconds);
            EXPECT_GT(alone, 0) << seconds;
            EXPECT_EQ(hits(id, true, seconds), alone) << seconds;
        }
        ++skills;
    }
    // These keep the test from passing on nothing: enough skills must have been tried, and the key
    // must have gone off in enough runs.
    EXPECT_GT(skills, 12);
    EXPECT_GT(keys, 5) << "the others reach farther";
}

TEST_F(PackTest, WhoeverStandsBehindOrInAWallIsReached) {
    // The fixture has marked every cell walkable; loading the map data again brings the walls back
    // into play.
    SceneDataMgr::Instance().LoadSceneData(1001);
    CActorObject& wolf = *monsters[0];
    // The house case starts about 7.1 units apart, the fence case about 4.7. The hit may need a
    // walk first, so the wait is long.
    for (auto [name, from, to] : {std::tuple{"behind a house", Vec3(63, 0, 61), Vec3(62, 0, 68)},
                                  {"in a fence", Vec3(45.25f, 0, 32.25f), Vec3(40.75f, 0, 33.75f)}}) {
        wolf.SetPosition(to);
        player->SetPosition(from);
        player->SelectTarget(&wolf);
        player->OnRunToAttack(Cut);
        EXPECT_TRUE(RunUntil([&] { return IsHurt(wolf); }, 600)) << name;
        Pass(2);
    }
}

// A magic key must neither stop nor turn a running player, nor send a standing one after a distant
// target. Cast by another player, it must show without replacing the skill under way.
TEST_F(PackTest, AMagicKeyLeadsNobodyAwayFromWhatItDoes) {
    monsters[0]->SetPosition(Vec3(50, 0, 53));
    player->SelectTarget(monsters[0].Get());
    // The run leads to z = 45, away from the wolf at z = 53. Turning to the target would make the
    // forward z positive.
    ASSERT_TRUE(player->MoveToPos({50, 0, 45}, true));
    player->OnRunToAttack(BreathOfTheGourd);
    Pass(0.5f);
    EXPECT_EQ(player->curActorState(), AS_RUN);
    EXPECT_LT(player->GetNode().Forward().z, 0);
    player->StopMove(true);
    monsters[0]->SetPosition(Vec3(50, 0, 60));
    player->OnRunToAttack(BreathOfTheGourd);
    EXPECT_EQ(player->curActorState(), AS_STAND) << "out of its reach";

    COtherPlayer& other = Other(20, {47, 0, 50});
    other.RequestChangeState({.state = AS_ATTACK, .skillID = Shot});
    auto* attack = other.State<AttackState>();
    // Kept to compare with after the message: the key has the same caster, 20, and could otherwise
    // take the place of the running shot.
    const auto shot = attack->m_curSkillBase;
    auto cast = std::make_shared<MsgData_sCastBegan>();
    cast->CasterID = 20;
    cast->SkillID = BreathOfTheGourd;
    CoreEntry::gEventMgr()->TriggerEvent(GE_SC_OTHER_CASTSKILL_BEGIN, EventParameter::Get(cast));
    Pass(0.1f);
    EXPECT_EQ(attack->m_curSkillBase, shot);
    EXPECT_TRUE(world.Find("fx_huohuan(Clone)"));
}

// The other player shares the player's faction, 1, so only the fight mode decides: in peace no hit
// may show, in the all mode it must.
TEST_F(PackTest, HitsShowOnWhomThePlayerMayFight) {
    constexpr int ownCamp = 1;
    for (const ActorRef& monster : monsters) monster->SetPosition(Vec3(80, 0, 80));
    COtherPlayer& other = Other(20, {50, 0, 52}, ownCamp);
    for (int skill : {Shot, Cut})
        for (auto mode : {PK_MODE_PEACE, PK_MODE_ALL}) {
            PlayerData::Instance().CurPKMode = mode;
            player->SetTarget(&other);
            player->OnCastSkill(skill);
            // In peace the wait has to run to its end without a hit. The pass after it matters for
            // the order of rounds: Shot in the all mode is followed by Cut in peace, where a
            // leftover mark would count as a hit.
            EXPECT_EQ(RunUntil([&] { return IsHurt(other); }, 60), mode == PK_MODE_ALL) << skill;
            Pass(3);
        }
}

TEST_F(PackTest, NothingBurnsOnThePlayerAfterTheFoxsShape) {
    auto& morphs = *CoreEntry::gMorphMgr();
    CoreEntry::gEventMgr()->TriggerEvent(GE_AFTER_LOADSCENE);
    // Asks for the main player on each call, because the morph and its end put another object in
    // its place. Switched off effects are counted too, as long as they hang on the player.
    auto effects = [&] {
        auto now = CoreEntry::gActorMgr()->MainPlayer()->GetNode().All();
        return std::ranges::count_if(now, [](engine::Node* node) { return node->Owner().Name().starts_with("fx_"); });
    };
    const auto before = effects();
    SkillEffectShow::CreateMagicKey(*player, BreathOfTheGourd);
    player->ShowEquipChange();
    // Proves that the magic key added effects, so that the equal count at the end means they were
    // removed.
    EXPECT_GT(effects(), before);
    morphs.DoMorphing(PlayerData::Instance().RoleID, 1);
    Pass(3);
    morphs.DoMorphingFinish(PlayerData::Instance().RoleID);
    EXPECT_EQ(effects(), before);
}

// A monster on the field must not set it off, the player must, and it has to stop again when the
// player leaves.
TEST_F(PackTest, AnExplosionFieldGoesOffUnderThePlayerAlone) {
    auto* field = ShowEffectAt("Effect/scence/ExplosionField", {60, 0, 60}, 100);
    ASSERT_TRUE(field);
    Pass(0.1f);
    engine::Node& zone = *field->GetNode().Children().front();
    // The field counts as going off as soon as one direct child of the zone is active.
    auto goesOff = [&] {
        return std::ranges::any_of(zone.Children(), [](engine::Node* part) { return part->Owner().IsActive(); });
    };
    monsters[0]->SetPosition(zone.Position());
    Pass(0.2f);
    EXPECT_FALSE(goesOff());
    player->SetPosition(zone.Position());
    Pass(0.2f);
    EXPECT_TRUE(goesOff());
    player->SetPosition(Vec3(50, 0, 50));
    Pass(0.2f);
    EXPECT_FALSE(goesOff());
}

// The line runs at a height of 0.5, yet the result is the monster's own position on the ground,
// not the point where the line meets the body. The second line, at x = 55, passes between the two
// wolves and gives back its own end.
TEST_F(PackTest, AMonsterInTheWayIsFoundByAnyPartOfItsBody) {
    monsters[0]->SetPosition(Vec3(50, 0, 54));
    monsters[1]->SetPosition(Vec3(60, 0, 54));
    Frame();
    EXPECT_EQ(BaseTool::GetMonsterHitPoint({50, 0.5f, 50}, {50, 0.5f, 60}), monsters[0]->GetPosition());
    EXPECT_EQ(BaseTool::GetMonsterHitPoint({55, 0.5f, 50}, {55, 0.5f, 60}), Vec3(55, 0.5f, 60));
}

TEST_F(PackTest, NobodyWalksAwayFromStunIceOrRoots) {
    // The seed is fixed, so a failure can be met again at the same frame.
    std::mt19937 random(5);
    const int kinds[] = {Stun, Ice, Roots, Sleep};
    int free = 0, held = 0;
    for (int frame = 0; frame < 4000; ++frame) {
        // On average a hold comes every 40 frames and lasts 300 to 2799 milliseconds, so holds
        // overlap and free stretches remain between them.
        if (random() % 40 == 0)
            Give(*player, kinds[random() % std::size(kinds)], 300 + static_cast<int>(random() % 2500));
        if (random() % 400 == 0) player->ClearBuff();
        const Vec3 before = player->GetPosition();
        const bool isHeld = !player->buffList.empty();
        // The direction turns every 50 frames, so the player goes back and forth instead of ever
        // farther away. At speed 4 a free frame covers about 0.13, well above the 0.01 that counts
        // as walking.
        player->MoveToDir({frame % 100 < 50 ? 1 : -1, 0, 0});
        Frame(0.033f);
        const bool walked = glm::distance(player->GetPosition(), before) > 0.01f;
        // Only frames with a buff both before and after count as held, and those with none at
        // either end as free. A frame in which the hold runs out is neither, since walking may
        // rightly begin within it.
        if (isHeld && !player->buffList.empty()) {
            ++held;
            ASSERT_FALSE(walked) << frame << " in state " << player->curActorState();
        } else if (!isHeld && player->buffList.empty()) {
            free += walked;
        }
    }
    // Both kinds of frames must have come up often, or the check in the loop would prove little.
    EXPECT_GT(held, 500);
    EXPECT_GT(free, 200) << "free, it walks";
}

TEST_F(PackTest, ALaterHoldDoesntFreeFromTheFirst) {
    struct Case {
        int first, second;
        ACTOR_STATE meanwhile, then;
    };
    // The later hold usually shows while it lasts, but not always: Roots leaves a stunned wolf
    // dizzy, and a sheep stays a sheep under Stun and Fear.
    for (const Case& c : {Case{Stun, Stun, AS_DIZZY, AS_DIZZY},
                          {Stun, Ice, AS_LIMIT, AS_DIZZY},
                          {Ice, Stun, AS_DIZZY, AS_LIMIT},
                          {Sleep, Ice, AS_LIMIT, AS_LIMIT},
                          {Gust, Stun, AS_DIZZY, AS_LIMIT},
                          {Stun, Roots, AS_DIZZY, AS_DIZZY},
                          {Stun, Sheep, AS_SHEEP, AS_DIZZY},
                          {Ice, Sheep, AS_SHEEP, AS_LIMIT},
                          {Sleep, Sheep, AS_SHEEP, AS_LIMIT},
                          {Sheep, Sheep, AS_SHEEP, AS_SHEEP},
                          {Sheep, Stun, AS_SHEEP, AS_SHEEP},
                          {Sheep, Fear, AS_SHEEP, AS_SHEEP}}) {
        SCOPED_TRACE(std::to_string(c.first) + ", " + std::to_string(c.second));
        CActorObject& wolf = *monsters[0];
        Give(wolf, c.first, 3000);
        Pass(0.5f);
        Give(wolf, c.second, 1000);
        Pass(0.5f);
        EXPECT_EQ(wolf.curActorState(), c.meanwhile);
        Pass(0.7f);
        // Taken after the second hold has ended. Falling back to Gust must restore its state
        // without throwing the wolf again, so the place may not change until 2.8.
        const Vec3 place = wolf.GetPosition();
        EXPECT_EQ(wolf.curActorState(), c.then);
        Pass(1.1f);
        EXPECT_EQ(wolf.curActorState(), c.then);
        EXPECT_EQ(wolf.GetPosition(), place) << "thrown once";
        Pass(0.4f);
        // Back on its feet, the same wolf can serve for the next case.
        EXPECT_EQ(wolf.curActorState(), AS_STAND);
    }
}

TEST_F(PackTest, WhoIsThrownArrivesAtAnyFrameRate) {
    // The 1.5 seconds are about 150 frames at 0.01 but only 6 at 0.25, and the throw must cover
    // the same distance in both. The second round starts wherever the first one ended.
    for (float frame : {0.01f, 0.25f}) {
        CActorObject& wolf = *monsters[0];
        const Vec3 start = wolf.GetPosition();
        Give(wolf, Gust, 1000);
        for (float time = 0; time < 1.5f; time += frame) Frame(frame);
        EXPECT_NEAR(glm::distance(wolf.GetPosition(), start), 3, 0.8f) << frame;  // the middle of a cell
    }
}

// A skill object can outlive the state that cast it. When it finally goes, it must leave alone
// whatever came after: a run, a stun or another skill.
TEST_F(PackTest, TheEndOfASkillEndsNothingElse) {
    engine::LifeRef<SkillBase> blades;
    auto begin = [&] {
        player->ChangeState(AS_STAND);
        player->RequestChangeState({.state = AS_ATTACK, .skillID = BladesOfWind});
        Pass(0.5f);
        blades = player->State<AttackState>()->m_curSkillBase;
    };
    // The reference turns empty when the skill object is gone, which is the moment to check.
    auto isOver = [&] { return !blades; };
    begin();
    player->ChangeState(AS_RUN);
    // Reads the state that really followed the request, and later compares with that.
    const ACTOR_STATE runs = player->curActorState();
    ASSERT_TRUE(RunUntil(isOver, 300));
    EXPECT_EQ(player->curActorState(), runs);
    EXPECT_EQ(player->m_curCastSkillID, 0);

    begin();
    // The stun has to outlast the blades; if it ran out first, the player would no longer be dizzy
    // for a good reason.
    Give(*player, Stun, 4000);
    ASSERT_TRUE(RunUntil(isOver, 200));
    EXPECT_EQ(player->curActorState(), AS_DIZZY);
    player->ClearBuff();

    begin();
    player->RequestChangeState({.state = AS_ATTACK, .skillID = Whirl});
    const engine::LifeRef<SkillBase> next = player->State<AttackState>()->m_curSkillBase;
    ASSERT_TRUE(RunUntil(isOver, 200));
    // The newer skill must still exist and be running, not just the attack state.
    EXPECT_TRUE(next && !next->IsOver);
    EXPECT_EQ(player->curActorState(), AS_ATTACK);
}

// Reviving a player who never died must still lift each hold and give back a visible body and the
// use of skills.
TEST_F(PackTest, WhoIsRevivedAliveIsFree) {
    Give(*player, SecondLife, 0);
    for (int buff : {Sheep, Stun, Ice}) {
        // Twenty seconds against a pass of 0.2: the hold can't have run out by itself, so it is
        // the revival that ends it.
        Give(*player, buff, 20000);
        Pass(0.2f);
        ASSERT_NE(player->curActorState(), AS_STAND);
        player->ForceToRevive();
        EXPECT_EQ(player->curActorState(), AS_STAND) << buff;
        EXPECT_TRUE(player->mVisiable && player->GetCenterSocket()->Owner().IsActive()) << buff;
        EXPECT_FALSE(world.Find("fx_bf_xuanyun(Clone)")) << "stars";
        EXPECT_TRUE(player->TestCanDo(Cut)) << buff;
    }
}

TEST_F(PackTest, AnotherPlayersMorphKeepsItsBuffsAndItsDeath) {
    constexpr int64_t id = 20;
    auto& morphs = *CoreEntry::gMorphMgr();
    // Finds the actor by server ID each time, since the object before the morph isn't the one
    // after it.
    auto now = [&] { return CoreEntry::gActorMgr()->GetActorByServerID(id); };
    Give(Other(id, {47, 0, 50}), Giant, 60000);
    Give(*now(), Ice, 60000);
    Pass(0.3f);
    morphs.DoMorphing(id, 1);
    ASSERT_EQ(now()->buffList.size(), 2u);
    EXPECT_EQ(now()->curActorState(), AS_LIMIT);
    // The list keeps its order across the morph: Giant at 0, Ice at 1, with their instance IDs.
    EXPECT_EQ(now()->buffList[1]->mBuffId, m_lastBuff);
    EXPECT_EQ(now()->GetNode().LocalScale(), Vec3(1.5f));
    // This is Giant, given just before Ice. Without it the scale drops from 1.5 to the fox's own
    // 1.4.
    now()->RemoveBuff(m_lastBuff - 1);
    Frame();
    EXPECT_EQ(now()->GetNode().LocalScale(), Vec3(1.4f)) << "as large as a fox";
    // Dies as a fox; the actor that takes its place when the morph ends must be dead as well.
    now()->OnDead(0, nullptr, nullptr, nullptr);
    CoreEntry::gEventMgr()->TriggerEvent(GE_AFTER_LOADSCENE);
    morphs.DoMorphingFinish(id);
    EXPECT_TRUE(now()->IsDeath());
}

TEST_F(PackTest, ARouteOutlivesTheFoxsShape) {
    auto& morphs = *CoreEntry::gMorphMgr();
    const int64_t id = PlayerData::Instance().RoleID = player->serverID;
    morphs.DoMorphing(id, 1);
    Pass(2);
    CoreEntry::gEventMgr()->TriggerEvent(GE_AFTER_LOADSCENE);
    // Kept only to compare addresses, and not used as an object after the morph ends.
    const CPlayerObject* fox = CoreEntry::gActorMgr()->MainPlayer();
    // The global stays 'none' until the callback runs; then 0 gives 'arrived' and anything else
    // 'stopped'. It so tells a route still under way from one that was broken off.
    LuaMgr::DoString(
        "answer = 'none' "
        "Orvex.CoreEntry.gAutoPathFindMgr:AutoMoveToPos({x = 50, y = 0, z = 60}, 0,"
        "    function(how) answer = how == 0 and 'arrived' or 'stopped' end, nil, 2)");
    auto answer = [] { return engine::lua::Environment::Current()->Globals().Get<std::string>("answer"); };
    // Too short for the 10 units to the goal, so the shape ends in the middle of the route.
    Pass(0.5f);
    morphs.DoMorphingFinish(id);
    EXPECT_NE(CoreEntry::gActorMgr()->MainPlayer(), fox);
    EXPECT_TRUE(CoreEntry::gActorMgr()->MainPlayer()->AutoPathFind());
    // The change of actor must not call back at all, not even to report a stop.
    EXPECT_EQ(answer(), "none");
    Pass(3);
    EXPECT_EQ(answer(), "arrived");
}

// Calls the load handlers directly to fix their order: the morph begins in a loaded scene, ends
// between the begin and the end of the next load, and must not come back once that load is done.
TEST_F(PackTest, AShapeThatEndsWhileAMapLoadsIsLeftBehind) {
    auto& morphs = *CoreEntry::gMorphMgr();
    const int64_t role = PlayerData::Instance().RoleID;
    morphs.OnSceneLoaded(GE_AFTER_LOADSCENE, nullptr);
    morphs.DoMorphing(role, 1);
    morphs.OnSceneLoadBegin(GE_BEGIN_LOADSCENE, nullptr);
    morphs.DoMorphingFinish(role);  // when the player already stands in the new map
    morphs.OnSceneLoaded(GE_AFTER_LOADSCENE, nullptr);
    EXPECT_NE(CoreEntry::gActorMgr()->MainPlayer()->m_resID, morphs.MorphModelID());
}

TEST_F(PackTest, NothingOfWhoIsHiddenStaysInSight) {
    COtherPlayer &hidden = Other(20, {47, 0, 50}), &seen = Other(21, {46, 0, 50});
    Pass(0.3f);
    // Takes the halo off and puts it on again, so the answer is about a newly made one. Hiding
    // must hold for pieces added later, not just for those present at the time.
    auto halo = [&] {
        hidden.ChangeLord(0);
        hidden.ChangeLord(1);
        return hidden.m_LordGo->IsActiveInTree();
    };
    EXPECT_TRUE(halo());
    hidden.ChangeMinglun(1);
    hidden.m_BaseAttr->ZhenFa = 1;
    hidden.ChangeZhenFa(1);
    // Adds up three bools, so 3 means that all show. The last two pieces may be missing; the halo
    // must already exist, which the first call of halo sees to.
    auto pieces = [&] {
        return hidden.m_LordGo->IsActiveInTree() + (hidden.mMinglun && hidden.mMinglun->IsActiveInTree()) +
               (hidden.mZhenFa && hidden.mZhenFa->IsActiveInTree());
    };
    EXPECT_EQ(pieces(), 3);
    hidden.HideModel();
    EXPECT_EQ(pieces(), 0);
    EXPECT_FALSE(halo());
    // Changed while out of sight: showing the model again must bring back the halo and the third
    // piece but not this one, hence 2.
    hidden.ChangeMinglun(0);
    hidden.ShowModel();
    EXPECT_EQ(pieces(), 2) << "it changed meanwhile";
    hidden.ChangeMinglun(1);
    EXPECT_EQ(pieces(), 3);
    // The same is asked of stealth, the second way to vanish, and all three pieces must return
    // after it.
    hidden.OnStealthState(true, false);
    EXPECT_EQ(pieces(), 0);
    EXPECT_FALSE(halo());
    hidden.OnStealthState(false, false);
    EXPECT_EQ(pieces(), 3);

    // The shadow that it gives back goes to the next one, and isn't its own to hide.
    hidden.HideBlobShadow();
    // Giving its shadow back and asking for one again lets this player receive the one that the
    // hidden player returned just before.
    seen.HideBlobShadow();
    seen.ShowBlobShadow();
    hidden.HideModel();
    for (auto* renderer : seen.Owner().GetInTree<engine::MeshRenderer>(true)) EXPECT_TRUE(renderer->Enabled());
}

// Showing the scope of one skill while another runs must not replace the running one in the attack
// state, or leaving that state would no longer end it.
TEST_F(PackTest, APreviewLeavesTheRunningSkillToItsState) {
    player->RequestChangeState({.state = AS_ATTACK, .skillID = Cut});
    auto* attack = player->State<AttackState>();
    SkillBase* skill = attack->m_curSkillBase.Get();
    player->OnShowSkillScope(Whirl);
    EXPECT_EQ(attack->m_curSkillBase, skill);
    player->ChangeState(AS_RUN);
    // Read at once, with no frame in between, because the raw pointer doesn't notice when the
    // skill object goes.
    EXPECT_TRUE(skill->IsOver);
}
