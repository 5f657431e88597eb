/*
 * Checks skills from the request to the damage: cooldowns, areas of effect, the timing of hits,
 * casts, previews, and what the player and the skill book do in response. The fixture adds two
 * skills in Lua and a listener that writes down which monster was hit and when. Most timing tests
 * cast through the fixture, which empties that record and restarts its clock, then let world time
 * pass and read the record. Tests of cleaning up compare the pooled copies in use before a cast
 * with those in use afterwards. Two clocks matter here: skills and cooldowns follow the game time,
 * while the reactions to being hurt are tested by moving the real time.
 */
#include <gtest/gtest.h>

#include "client/actors/autofight/AutoFightAIMgr.h"
#include "client/actors/entity/BaseAttr.h"
#include "client/actors/entity/CMonsterObject.h"
#include "client/actors/entity/COtherPlayer.h"
#include "client/actors/skills/DamageCells.h"
#include "client/actors/skills/SkillBase.h"
#include "client/actors/skills/SkillCastMgr.h"
#include "client/actors/skills/SkillMgr.h"
#include "client/actors/states/BehitParam.h"
#include "client/actors/states/StateParameter.h"
#include "client/assets/pool/GameObjectPoolMgr.h"
#include "client/config/SkillDisplayData.h"
#include "client/config/SkillRows.h"
#include "client/core/EventMgr.h"
#include "client/features/player/PlayerData.h"
#include "client/features/player/SkillData.h"
#include "client/features/quests/ArenaMgr.h"
#include "client/net/NetMgr.h"
#include "client/net/records/Combat.h"
#include "client/ui/lua/LuaMgr.h"
#include "client/world/MapMgr.h"
#include "demo/GameServer.h"
#include "engine/pool/Pooled.h"
#include "tests/client/actors/Fighters.h"

using namespace Orvex;

namespace {

/// When each monster was hit, in seconds since the last question.
struct Hits : engine::Component {
    double since = 0;
    std::vector<std::pair<int64_t, float>> all;

    // Times are relative to the moment stored at the last cast, so a test can compare them with a
    // cell's hit time directly.
    void Hear(GameEvent, EventParameter* about) {
        all.emplace_back(about->goParameter->Get<CActorObject>()->serverID,
                         static_cast<float>(engine::World::Current().time.now - since));
    }
};

class SkillTest : public testing::Test, public Battlefield {
protected:
    SkillTest() {
        hits = engine::SceneObject::Create("hits").Add<Hits>();
        // Monsters without HP say so at each hit.
        CoreEntry::gEventMgr()->AddListener(GE_EVENT_DIE, EventFunction::Of<&Hits::Hear>(hits.Get()), false);
        // Skill 81 has a short reach of 5 in all directions and no display of its own, so its hits
        // come from the cells a test adds. Skill 82 takes its look from display 1002 and ends
        // after 1200 ms, which gives the test of endings a complete skill to interrupt.
        LuaMgr::DoString(
            "local function Skill(id, kind, effect) t_skill[id] = {id = id, skill_action = '71', faction_limit = 4,"
            "  e_type_1 = kind, effect_1 = effect} end "
            "Skill(81, 1, 71) Skill(82, 1, 72) t_skill[82].skillDisplayID = 1002 t_skill[82].skill_end = 1200 "
            "t_effect[71] = {range = 1, distance = 5} t_effect[72] = {range = 5, distance = 5, max_num = 9} "
            "t_skillaction[71] = {id = 71, animation = 'attack001', skillEfxLength = 1}");
    }

    // The record is emptied after the skill is initialised, so a hit reported during that call
    // would not be counted. The caller gets a plain reference, which must not be used once the
    // skill has ended; a test that outlives the skill keeps a LifeRef instead.
    SkillBase& Cast(int skillID) {
        auto* skill = CoreEntry::gGameObjPoolMgr()->InstantiateSkillBase("Skill/SkillBase")->Get<SkillBase>();
        player->m_curCastSkillID = skillID;
        skill->Init(*player, nullptr, skillID, false);
        hits->all.clear();
        hits->since = world.time.now;
        return *skill;
    }
    /// What pools have handed out, by name.
    std::vector<std::string> Out() const {
        std::vector<std::string> names;
        for (engine::SceneObject* root : world.Roots())
            for (auto* copy : root->GetInTree<engine::Pooled>(true))
                if (copy->IsOut()) names.push_back(copy->Owner().Name());
        return names;
    }

    engine::Ref<Hits> hits;
};

}  // namespace

TEST_F(SkillTest, ACoolDownRunsToItsLastMillisecond) {
    SkillCastMgr& book = *ModuleMgr::MM().GSkillCastMgr;
    // 81 and 82 share group 5, while 83 has group 0 and must stay free of any group's cooldown.
    LuaMgr::DoString(
        "for id, group in pairs {[81] = 5, [82] = 5, [83] = 0} do "
        "t_skill[id] = {id = id, cd = 3000, group_cd_id = group} end");
    // Plays the server's answer without a connection. The lengths are in milliseconds, and the
    // group in the message is 5 whichever skill is named.
    auto answer = [&](int64_t caster, int skill, int length, int groupLength) {
        auto message = std::make_shared<MsgData_sCooldown>();
        message->CasterID = caster;
        message->SkillID = skill;
        message->CD = length;
        message->GroupID = 5;
        message->GroupCD = groupLength;
        CoreEntry::gEventMgr()->TriggerEvent(GE_SKILL_MAGICCOLLDOWN, EventParameter::Get(message));
    };
    const double start = world.time.now;
    answer(playerID, 81, 5000, 1000);
    struct Case {
        double after;
        bool first, sameGroup, noGroup;
    };
    // The last moment still counts as cooling. The group's 1000 ms hold 82 at exactly 1 s and free
    // it at 1.001 s; 81 has 5000 ms of its own and is held until 5 s, free at 5.001 s.
    for (const Case& c : std::vector<Case>{{0, true, true, false},
                                           {1, true, true, false},
                                           {1.001, true, false, false},
                                           {4.9, true, false, false},
                                           {5, true, false, false},
                                           {5.001, false, false, false}}) {
        world.time.now = start + c.after;
        EXPECT_EQ(book.InCDCoolState(81), c.first) << c.after;
        EXPECT_EQ(book.InCDCoolState(82), c.sameGroup) << c.after;
        EXPECT_EQ(book.InCDCoolState(83), c.noGroup) << c.after;
    }
    // Caster 7 is not the player. Skill 83 starts to cool for 2000 ms, but the 9000 ms for group 5
    // are ignored, so 82 stays free.
    answer(7, 83, 2000, 9000);  // another's: its length counts, its group doesn't
    EXPECT_TRUE(book.IsInCoolDownTime(83));
    EXPECT_FALSE(book.InCDCoolState(82));

    // From the request until the answer.
    book.UpdateClientCDTime(82);
    // The client's own cooldown bridges the wait for the server. It blocks a second request, and
    // the accepted cast lifts it again.
    EXPECT_TRUE(book.InCDClientCoolState(82));
    auto accepted = std::make_shared<MsgData_sCastMagic>();
    accepted->SkillID = 82;
    CoreEntry::gEventMgr()->TriggerEvent(GE_SC_CASTSKILL, EventParameter::Get(accepted));
    EXPECT_FALSE(book.InCDClientCoolState(82));

    // The next role starts afresh.
    CoreEntry::gEventMgr()->TriggerEvent(GE_CLEANUP_USER_DATA, nullptr);
    EXPECT_FALSE(book.IsInCoolDownTime(83));

    // Only the request's time runs, however young the game is.
    world.time.now = 1;
    book.UpdateClientCDTime(81);
    EXPECT_TRUE(book.InCDClientCoolState(81));
    EXPECT_FALSE(book.IsInCoolDownTime(81));
}

// Each shape is tried just inside and just outside its edge. Range 1 is a circle, range 3 a sector
// whose angle is split to both sides, and range 4 a strip ahead, where distance is the full width
// and angle the length. For the sector of 90 degrees, (2, 2.1) lies about 43.6 degrees off the
// axis and is hit, while (2.1, 2) lies about 46.4 degrees off and is missed. An unknown range or a
// missing row hits nobody.
TEST_F(SkillTest, AreasReachAsTheirRowsSay) {
    LuaMgr::DoString(
        "t_effect[61] = {range = 1, distance = 3} t_effect[62] = {range = 3, distance = 4, angle = 90} "
        "t_effect[63] = {range = 4, distance = 2, angle = 6} t_effect[64] = {range = 9, distance = 9}");
    engine::Node& caster = player->GetNode();  // looks along z
    engine::Node& target = engine::SceneObject::Create("target").GetNode();
    struct Case {
        int effect;
        float x, z, radius;
        bool isHit;
    };
    for (const Case& c : std::vector<Case>{
             {61, 0, -2.9f, 0, true},
             {61, 0, -3.1f, 0, false},
             {61, 0, -3.1f, 0.5f, true},
             {62, 0, 3.9f, 0, true},
             {62, 2, 2.1f, 0, true},
             {62, 2.1f, 2, 0, false},
             {62, 2.1f, 2, 0.5f, true},
             {62, 0, -1, 0, false},
             {63, 0.9f, 5.9f, 0, true},
             {63, 0, 6.1f, 0, false},
             {63, 1.2f, 3, 0.5f, false},  // without the body
             {64, 0, 1, 1, false},
             {65, 0, 1, 1, false},  // no such row
         }) {
        target.SetPosition(caster.Position() + engine::Vec3(c.x, 0, c.z));
        EXPECT_EQ(SkillMgr::IsSkillDamageRange(c.effect, caster, target, c.radius), c.isHit)
            << c.effect << " at " << c.x << ", " << c.z;
    }
}

// Hit times are given in the time of the clip, so the skill's speed divides them: 0.6 at speed 2
// falls after 0.3 s, and 0.2 at speed 0.5 after 0.4 s. With repetition, keepTime is the number of
// further hits and damageDiff the gap between them, which is divided too: 0.2 and 0.4 at speed 2
// give 0.1, 0.3 and 0.5 s. Without repetition both are ignored.
TEST_F(SkillTest, HitsFallAtTheirTimeOfTheClip) {
    CMonsterObject& wolf = Monster(7, {20, 0, 23});
    player->m_SelectTargetObject = wolf;
    // No actor with id 404 is created here, so the list also names a target that cannot be found.
    // The expected counts hold only if it is passed over.
    player->m_TargetList = {7, 404};
    struct Case {
        float speed, hitTime;
        bool repeats;
        int more;
        float between;
        std::vector<float> times;
    };
    for (const Case& c : std::vector<Case>{{1, 0.6f, false, 2, 0.2f, {0.6f}},
                                           {2, 0.6f, false, 0, 0, {0.3f}},
                                           {0.5f, 0.2f, false, 0, 0, {0.4f}},
                                           {1, 0.2f, true, 2, 0.2f, {0.2f, 0.4f, 0.6f}},
                                           {2, 0.2f, true, 2, 0.4f, {0.1f, 0.3f, 0.5f}},
                                           {1, 0, false, 0, 0, {0}}}) {
        // The timing must be the same whether the cell searches an area or strikes the selected
        // target.
        for (bool isArea : {true, false}) {
            SkillBase& skill = Cast(81);
            skill.m_speed = c.speed;
            OneDamageInfo info;
            info.prefabPath = "Skill/Cell/Damage";
            info.hitTime = c.hitTime;
            info.isRepeatedly = c.repeats;
            info.keepTime = c.more;
            info.damageDiff = c.between;
            skill.CreateCell(info)->SetAoeState(isArea);
            Pass(1);
            ASSERT_EQ(hits->all.size(), c.times.size()) << c.speed << " " << c.hitTime;
            for (size_t i = 0; i < c.times.size(); ++i) EXPECT_NEAR(hits->all[i].second, c.times[i], 0.09f);
            // Ends this skill before the next case, so none of its later hits can land in the next
            // record.
            skill.BreakSkill({.state = AS_STAND});
        }
    }
    // Out of reach of the single-target skill by then.
    SkillBase& skill = Cast(81);
    OneDamageInfo info;
    info.prefabPath = "Skill/Cell/Damage";
    info.hitTime = 0.2f;
    skill.CreateCell(info)->SetAoeState(false);
    // The wolf leaves before the hit is due at 0.2 s. It is then 20 away with a reach of 5, so the
    // distance has to be judged when the hit falls and not when the skill is cast.
    wolf.GetNode().SetPosition({20, 0, 40});
    Pass(0.5f);
    EXPECT_TRUE(hits->all.empty());
}

// Three stretches of 4 follow one another ahead of the caster, and their hit times add up: 0.1,
// then 0.3, then 0.5 s. Monster 7 stands 1 ahead and is hit by the first; 8 stands 5 ahead and is
// hit by the second. Monster 9 is 2 to the side, beyond half the width of 2, and the ally is
// spared for its faction.
TEST_F(SkillTest, ACurveHitsWhoStandsOnIt) {
    Monster(7, {20, 0, 21});
    Monster(8, {20, 0, 25});
    Monster(9, {22, 0, 25});
    CMonsterObject& friendly = Monster(10, {20, 0, 25.5f});
    friendly.mFaction = 1;
    SkillBase& skill = Cast(81);
    CurveDamageCellDesc path;
    path.prefabPath = "Skill/Cell/CurveDamage";
    path.curveDamageInfoList = {{.length = 4, .hitTime = 0.1f, .damageWidth = 2, .damageLength = 2},
                                {.length = 4, .hitTime = 0.2f, .damageWidth = 2, .damageLength = 2},
                                {.length = 4, .hitTime = 0.2f, .damageWidth = 2, .damageLength = 2}};
    skill.CreateCell(path);
    // Stops short of the first hit at 0.1 s, so the caster moves away before anything has been
    // struck.
    Pass(0.05f);
    player->GetNode().SetPosition({0, 0, 0});  // it goes on without its caster
    Pass(1);
    ASSERT_EQ(hits->all.size(), 2u);
    EXPECT_EQ(hits->all[0].first, 7);
    EXPECT_EQ(hits->all[1].first, 8);
    EXPECT_NEAR(hits->all[1].second, 0.3f, 0.07f);
}

// The first leap needs monster 7 within the skill's reach of 5, and it stands 4 away. Monster 8 is
// 8 from the player but 4 from 7, so it can be reached only through 7, about 0.3 s later. Monster
// 9 is too far from both.
TEST_F(SkillTest, LightningLeapsFromOneToTheNext) {
    Monster(7, {20, 0, 24});
    Monster(8, {20, 0, 28});  // in reach of the first alone
    Monster(9, {20, 0, 60});
    const auto before = Out();
    SkillBase& skill = Cast(81);
    OneDamageInfo info;
    info.prefabPath = "Skill/Cell/LightningChain";
    skill.CreateCell(info);
    Pass(1);
    ASSERT_EQ(hits->all.size(), 2u);
    EXPECT_EQ(hits->all[0].first, 7);
    EXPECT_EQ(hits->all[1].first, 8);
    EXPECT_NEAR(hits->all[1].second - hits->all[0].second, 0.3f, 0.05f);
    // The chain has finished leaping, but its effects may still be in use. Ending the skill and
    // waiting must bring every pooled copy back.
    skill.SkillEnd();
    Pass(3);
    EXPECT_EQ(Out(), before);
}

// Goes through the same manager that handles a real request, and not through the fixture's
// shortcut, so the state change, the creation of the skill, its hit and the return to standing are
// tested together.
TEST_F(SkillTest, ACastGoesFromTheGateToTheTarget) {
    CMonsterObject& wolf = Monster(7, {20, 0, 22});
    CMonsterObject& behind = Monster(8, {20, 0, 18});
    player->m_SelectTargetObject = wolf;
    LuaMgr::DoString("t_skill[1001].skill_end = 800");  // in place of a model's clip
    const auto before = Out();
    // The fixture's own cast is not used here, so the clock of the record has to be started by
    // hand.
    hits->since = world.time.now;
    ModuleMgr::MM().GSkillCastMgr->CastSkill(1001);
    EXPECT_EQ(player->curActorState(), AS_ATTACK);
    // Stops before the skill ends at 800 ms, with the hit at about 0.35 s already behind it.
    Pass(0.7f);
    ASSERT_EQ(hits->all.size(), 1u) << "in the sector ahead of the player alone";
    EXPECT_EQ(hits->all[0].first, 7);
    EXPECT_NEAR(hits->all[0].second, 0.35f, 0.07f);
    EXPECT_FALSE(behind.IsDeath());
    EXPECT_TRUE(RunUntil([&] { return player->curActorState() != AS_ATTACK; }));
    EXPECT_EQ(player->curActorState(), AS_STAND_ATTACK);
    Pass(3);
    EXPECT_EQ(Out(), before);
}

TEST_F(SkillTest, WhateverEndsASkillItLeavesNothingBehind) {
    Monster(7, {20, 0, 22});
    player->m_TargetList = {7};
    const auto before = Out();
    // The last name is not a way to end but the number of those before it, used to go round them
    // in turn.
    enum End { ByItself, ByHit, ByDeath, ByItsCell, WithoutCaster, ends };
    // Each of the five ways gets eight rounds, and the pause before it grows by 0.03 s a round, up
    // to 1.17 s. That is just under the skill's 1200 ms, so the interruptions are spread over its
    // whole course. A hit, for instance, comes in rounds 1, 6, 11 and so on, after 0.03, 0.18 and
    // 0.33 s.
    for (int round = 0; round < 40; ++round) {
        const int end = round % ends;
        engine::LifeRef<SkillBase> skill = Cast(82);
        Pass(static_cast<float>(round) * 0.03f);
        // Nothing is told to stop here. The skill has to come to its end and hand back its copies
        // although its caster is gone.
        if (end == WithoutCaster && skill) skill->m_actor = nullptr;
        if (end == ByHit && skill) skill->BreakSkill({.state = AS_BEHIT});
        if (end == ByDeath && skill) skill->BreakSkill({.state = AS_DEATH});
        if (end == ByItsCell && skill) skill->SkillEnd();
        Pass(4);
        EXPECT_FALSE(skill) << end;
        EXPECT_EQ(Out(), before) << end << " after " << round;
    }
}

// The last argument of Init turns the cast into a preview. The chosen displays would otherwise
// strike, move the player or move the wolf, so unchanged positions and an empty record show that
// none of their effects ran. The dash, 1004, is the one that shows no mark.
TEST_F(SkillTest, APreviewMarksTheAreaAndDoesNothingElse) {
    CMonsterObject& wolf = Monster(7, {20, 0, 22});
    player->m_SelectTargetObject = wolf;
    player->m_TargetList = {7};
    const auto before = Out();
    SkillCastMgr& gate = *ModuleMgr::MM().GSkillCastMgr;
    for (int display : {1001, 1004, 1005, 1006, 1008}) {  // a blow, a dash, a pull, a throw, a hiding
        const int skill = 10 * display;
        LuaMgr::DoString("t_skill[" + std::to_string(skill) +
                         "] = {cd = 5000, faction_limit = 4, skillDisplayID = " + std::to_string(display) + "}");
        engine::LifeRef<SkillBase> scope =
            CoreEntry::gGameObjPoolMgr()->InstantiateSkillBase("Skill/SkillBase")->Get<SkillBase>();
        scope->Init(*player, nullptr, skill, true);
        scope->ShowSkillScope();
        EXPECT_EQ(player->m_WarningefxObj != nullptr, display != 1004) << display;
        Pass(1.2f);
        EXPECT_TRUE(hits->all.empty()) << display;
        EXPECT_EQ(player->GetPosition(), engine::Vec3(20, 0, 20)) << display;
        EXPECT_EQ(wolf.GetPosition(), engine::Vec3(20, 0, 22)) << display;
        // The cooldown is started just before the preview is hidden, so the marks must also go for
        // a skill that is cooling.
        gate.SetShareCoolDownTime(skill, 0, 5000);
        gate.HideSkillScope(skill);
        EXPECT_FALSE(scope) << display;
        EXPECT_EQ(Out(), before) << display;
    }
}

// The tip needs real damage, a player as attacker and peace mode, and it is held back by the real
// clock: 59 s after the first it stays away, at 61 s it comes again. The count is of all tips so
// far, so an unchanged number means that no new one appeared. The last hit comes late enough but
// finds the mode already changed.
TEST_F(SkillTest, WhoIsHurtInPeaceIsOfferedAnotherModeOnceAMinute) {
    LuaMgr::DoString("t_map[1001].changePK = 0 t_map[1001].can_changePK = '0,5'");
    MapMgr::Instance().EnterMapId = 1001;
    auto& robber = Make<COtherPlayer>(7, {20, 0, 22});
    robber.m_ActorType = AT_REMOTE_PLAYER;
    auto hurt = [&](int damage) {
        DamageParam hit;
        hit.attackActor = robber;
        hit.behitActor = player.Get();
        hit.Damage = damage;
        CoreEntry::gSkillMgr()->OnSkillDamage(hit);
        return log.Count({"TipSwitchPKNote"});
    };
    EXPECT_EQ(hurt(0), 0);
    EXPECT_FALSE(player->m_SelectTargetObject);
    EXPECT_EQ(hurt(5), 1);
    EXPECT_EQ(player->m_SelectTargetObject, &robber);
    world.time.real += 59;
    EXPECT_EQ(hurt(5), 1);
    world.time.real += 2;
    EXPECT_EQ(hurt(5), 2);
    world.time.real += 61;
    PlayerData::Instance().CurPKMode = PK_MODE_ALL;
    EXPECT_EQ(hurt(5), 2);
}

TEST_F(SkillTest, WhoIsAttackedWhileIdleStrikesBackWhereItMay) {
    auto& robber = Make<COtherPlayer>(7, {20, 0, 22});
    robber.m_ActorType = AT_REMOTE_PLAYER;
    CMonsterObject& wolf = Monster(8, 4);
    auto fights = CoreEntry::gAutoAIMgr();
    // Gives the attacker whom automatic fighting strikes back at, or null if it is off or was
    // started by the player. Six seconds of real time pass before each hit, so the calls are not
    // one burst.
    auto strikesAt = [&](CActorObject& attacker) {
        world.time.real += 6;
        DamageParam hit;
        hit.attackActor = attacker;
        hit.behitActor = player.Get();
        hit.Damage = 5;
        CoreEntry::gSkillMgr()->OnSkillDamage(hit);
        return fights->AutoFight() && fights->StrikesBack() ? fights->Attacker().Get() : nullptr;
    };
    // These calls build on one another. The robber is taken first, the wolf replaces it, and a
    // later hit from the robber does not displace the wolf.
    EXPECT_EQ(strikesAt(robber), &robber) << "in peace mode for the potions alone";
    EXPECT_EQ(strikesAt(wolf), &wolf);
    EXPECT_EQ(strikesAt(robber), &wolf) << "who can be hit comes first";
    fights->SetAutoFight(true);
    EXPECT_EQ(strikesAt(wolf), nullptr) << "the player has chosen to fight them all";
}

// The target has the player's own faction, so an ordinary skill would leave it out. In the arena
// the damage message alone must lead to the hit, and a monster without HP reports that to the
// listener.
TEST_F(SkillTest, TheArenaShowsItsHitsItself) {
    CMonsterObject& friendly = Monster(7, 2);
    friendly.mFaction = 1;
    DamageParam hit;
    hit.attackActor = player.Get();
    hit.behitActor = friendly;
    hit.Damage = 3;
    ArenaMgr::Instance().SetArenaFight(true);
    CoreEntry::gSkillMgr()->OnSkillDamage(hit);
    ASSERT_EQ(hits->all.size(), 1u);
    EXPECT_EQ(hits->all[0].first, 7);
}

// Skills 101 and 102 belong to group 1. The list keeps the first of them and logs the second,
// while a level-up replaces the holder of the group: 101 gives way to 102.
TEST_F(SkillTest, TheRoleHoldsOneSkillOfEachGroup) {
    LuaMgr::DoString(
        "for id, group in pairs {[101] = 1, [102] = 1, [103] = 2} do t_skill[id] = {id = id, group_id = group} end");
    demo::GameServer server;
    auto net = CoreEntry::netMgr();
    SkillData& skills = SkillData::Instance();
    // The handlers have to be in place before the connection can deliver a message.
    skills.RegisterNetMsg();
    net->connect(NetMgr::game, "127.0.0.1", server.Port());
    ASSERT_TRUE(WaitUntil([&] { return net->IsNetConnectted(); }));

    MsgData_sSkillListResult list;
    list.Count = 3;
    list.Skills.resize(3);
    for (int i = 0; i < 3; ++i) {
        list.Skills[static_cast<size_t>(i)].ID = 101 + i;
        list.Skills[static_cast<size_t>(i)].Level = 1;
    }
    server.Send(NetMsgDef::S_SKILL_LIST_RESULT, list);
    // 103 is the last entry of the list, so once it is there the entries before it have been
    // handled as well.
    ASSERT_TRUE(WaitUntil([&] { return skills.GetSkill(2) == 103; }));
    EXPECT_EQ(skills.GetSkill(1), 101);
    EXPECT_TRUE(log.Has("技能组重复 id:102 gid:1"));

    MsgData_sSkillLevelUp up;
    up.OldID = 101;
    up.NewID = 102;
    up.Level = 2;
    server.Send(NetMsgDef::S_SKILL_LEVEL_UP_RESULT, up);
    EXPECT_TRUE(WaitUntil([&] { return skills.GetSkill(1) == 102; }));
    EXPECT_EQ(skills.GetSkillLv(102), 2);
    EXPECT_EQ(skills.GetSkillLv(101), 1);
    CoreEntry::gEventMgr()->TriggerEvent(GE_CLEANUP_USER_DATA, nullptr);
    EXPECT_EQ(skills.GetSkill(1), 0);
}
