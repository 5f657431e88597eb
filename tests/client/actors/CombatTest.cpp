/*
 * Plays out fights on a Battlefield and checks what comes of them: requests arriving at a demo
 * server, the actors' states, and events on the bus. Casting is followed from SkillCastMgr to the
 * unpacked message, and hits from a hand-made server message through its handler down to HP and
 * events. Limits, fear and buffs are put on the actors directly. Where a test needs its own table
 * rows, a small script writes them at the start, before an actor uses them.
 */
#include <gtest/gtest.h>

#include "client/actors/entity/BaseAttr.h"
#include "client/actors/entity/CMonsterObject.h"
#include "client/actors/entity/COtherPlayer.h"
#include "client/actors/movement/MainPlayerMove.h"
#include "client/actors/movement/UseMover.h"
#include "client/actors/skills/SkillCastMgr.h"
#include "client/actors/states/BehitParam.h"
#include "client/actors/states/Buff.h"
#include "client/core/EventMgr.h"
#include "client/features/player/PlayerData.h"
#include "client/net/NetMgr.h"
#include "client/net/game/HandlerTable.h"
#include "client/net/records/Combat.h"
#include "client/net/records/Progression.h"
#include "client/ui/lua/LuaMgr.h"
#include "client/world/MapMgr.h"
#include "client/world/SceneDataMgr.h"
#include "demo/GameServer.h"
#include "demo/Unpack.h"
#include "tests/client/actors/Fighters.h"
#include "tests/support/client/GridMap.h"

using namespace Orvex;

namespace {

/// What the bus says of a fight, each event in a few words.
struct Witness : engine::Component {
    std::vector<std::string> heard;

    void Hear(GameEvent ge, EventParameter* about) {
        std::string line(GameEventName(ge));
        if (ge == GE_DAMAGE_CHANGE)
            line += " " + std::to_string(about->intParameter2) + " leaves " + std::to_string(about->intParameter1);
        heard.push_back(line);
    }
};

class CombatTest : public testing::Test, public Battlefield {
protected:
    CombatTest() {
        MapMgr::Instance().EnterMapId = 1001;
        witness = engine::SceneObject::Create("witness").Add<Witness>();
    }

    void Run(const std::string& script) { LuaMgr::DoString(script); }
    // Hands over the lines and leaves the list empty, so each check sees only what came since the
    // one before.
    std::vector<std::string> Heard() { return std::exchange(witness->heard, {}); }

    engine::Ref<Witness> witness;
};

using Lines = std::vector<std::string>;

}  // namespace

TEST_F(CombatTest, TheWishToCastBecomesARequest) {
    // Reach is 9 for all five skills. Effect 71 takes up to three targets within 1 unit, 72 a
    // single one within 5, and 73 and 74 are dashes of 8 that differ in skill_eff.
    Run("t_effect[71] = {range = 1, distance = 6, max_num = 3} t_effect[72] = {range = 5, distance = 6, max_num = 1}"
        "t_effect[73] = {range = 1, distance = 6, skill_eff = 1, skill_param = '8,1'} t_effect[74] = {skill_eff = 2, "
        "skill_param = '8'}"
        "local function Skill(id, kind, effect) t_skill[id] = {id = id, group_cd_id = id, min_dispk = 9, min_dis = 9,"
        "  e_type_1 = kind, effect_1 = effect} end "
        "Skill(81, 1, 71) Skill(82, 1, 72) Skill(83, 2, 0) Skill(84, 3, 73) Skill(85, 3, 74)");
    SceneDataMgr::Instance().LoadSceneData(1001);
    // All stand on the line x = 20, with the player at z = 20. Those at 24 and 22 are 1 unit from
    // the wolf at 23 and the one at 25 is 2 away, so a range of 1 round the wolf takes in three.
    CMonsterObject& wolf = Monster(7, {20, 0, 23});
    Monster(8, {20, 0, 25});
    Monster(9, {20, 0, 24});
    Monster(10, {20, 0, 22});
    Monster(11, {20, 0, 90});
    player->m_SelectTargetObject = wolf;

    demo::GameServer server;
    auto net = CoreEntry::netMgr();
    net->connect(NetMgr::game, "127.0.0.1", server.Port());
    ASSERT_TRUE(WaitUntil([&] { return net->IsNetConnectted(); }));

    struct Case {
        int skill;
        int64_t target;
        // Where the skill should land along the scene's z axis, which the message calls PosY.
        double z;
        size_t targets;
    };
    for (const Case& c : std::vector<Case>{
             {81, 7, 23, 3},  // round the target, with the two next to it
             {82, 0, 20, 1},  // round the caster
             {83, 0, 20, 0},  // on the caster itself
             {84, 0, 22, 1},  // a dash of 8 ends 0.5 before the target, at a whole unit
         }) {
        // Counted before the cast, so the wait below ends on a new request and not on one left by
        // an earlier case.
        const int before = server.CountRequests(NetMsgDef::C_CASTSKILL);
        player->ChangeState(AS_STAND);
        ModuleMgr::MM().GSkillCastMgr->CastSkill(c.skill);
        ASSERT_TRUE(WaitUntil([&] { return server.CountRequests(NetMsgDef::C_CASTSKILL) > before; })) << c.skill;
        const auto request = demo::Unpacked<MsgData_cCastMagic>(server.Requests().back());
        EXPECT_EQ(request.SkillID, c.skill);
        EXPECT_EQ(request.TargetID, c.target) << c.skill;
        EXPECT_NEAR(request.PosX, 20, 0.01) << c.skill;
        EXPECT_NEAR(request.PosY, c.z, 0.01) << c.skill;
        EXPECT_NEAR(request.SelfPosY, 20, 0.01);
        EXPECT_NEAR(request.Dir, 0, 0.01);
        EXPECT_EQ(request.TargetList.size(), c.targets) << c.skill;
        // The selected target leads the list. Skill 82 has room for one, and that is the wolf at
        // 23 although another monster stands nearer at 22.
        if (!request.TargetList.empty()) EXPECT_EQ(request.TargetList[0], 7);
    }
    // Taken before the two casts below, so the closing check covers both: neither the dash of 85
    // nor the run of 81 may send a request.
    const int all = server.CountRequests(NetMsgDef::C_CASTSKILL);
    ModuleMgr::MM().GSkillCastMgr->CastSkill(85);  // a dash that only this client shows
    EXPECT_EQ(player->m_curCastSkillID, 85);
    // From z = 40 the wolf at 23 is 17 units off, beyond the reach of 9.
    player->GetNode().SetPosition({20, 0, 40});
    ModuleMgr::MM().GSkillCastMgr->CastSkill(81);  // out of reach: first the way
    EXPECT_TRUE(player->m_bRunToAttack);
    EXPECT_FALSE(WaitUntil([&] { return server.CountRequests(NetMsgDef::C_CASTSKILL) > all; }, 0.1));
}

TEST_F(CombatTest, WhoFindsNoWayToTheTargetStandsUntilItComes) {
    Run("t_map[5] = {id = 5, path = 'grid'}"
        "t_skill[81] = {id = 81, group_cd_id = 81, min_dispk = 3, min_dis = 3, skill_end = 500}");
    // The wall between 'w' and 'p' leaves no way from one to the other.
    GridMap field(*this, {"#####", "#w#p#", "#####"}, 4);
    UseMover<MainPlayerMove>(*player);
    player->GetNode().SetPosition(field.Middle('p'));
    CMonsterObject& wolf = Monster(7, field.Middle('w'));
    player->m_SelectTargetObject = wolf;
    player->OnRunToAttack(81);
    Pass(0.5f);
    EXPECT_EQ(player->curActorState(), AS_STAND);
    EXPECT_NE(player->m_curCastSkillID, 81);
    // Now they are 2 units apart with a reach of 3. The order given earlier is still pending, so
    // one frame is enough to cast without a second OnRunToAttack.
    wolf.GetNode().SetPosition(field.Middle('p') + engine::Vec3(2, 0, 0));
    Frame();
    EXPECT_EQ(player->m_curCastSkillID, 81);
}

TEST_F(CombatTest, ARunToATargetEndsInABlowAtThatOneAlone) {
    Run("t_map[5] = {id = 5, path = 'grid'}"
        "t_skill[81] = {id = 81, group_cd_id = 81, min_dispk = 3, min_dis = 3, skill_end = 500}");
    GridMap field(*this, {std::string(40, '.'), "p" + std::string(39, '.'), std::string(40, '.')});
    PlayerData::Instance().Attr().SetSpeed(5);
    UseMover<MainPlayerMove>(*player);
    const engine::Vec3 start = field.Middle('p');
    CMonsterObject& wolf = Monster(7, 0.0f);
    auto& other = Make<COtherPlayer>(8, 0.0f);
    struct Case {
        const char* name;
        std::function<void()> meanwhile;
        bool strikes;
    };
    for (const Case& c : std::initializer_list<Case>{
             {"goes on", [] {}, true},
             {"taps somebody else", [&] { player->SelectTarget(&other); }, false},
             {"taps the ground beside it", [&] { player->MoveToPos(wolf.GetPosition(), true); }, false},
         }) {
        player->GetNode().SetPosition(start);
        // With 9 units between them and a reach of 3, the run covers 6 units, or 1.2 s at speed 5.
        // After 0.5 s it is still under way, which is when the case steps in, and the 3 s that
        // follow are ample for a blow.
        wolf.GetNode().SetPosition(start + engine::Vec3(9, 0, 0));
        other.GetNode().SetPosition(start + engine::Vec3(9, 0, 1));
        player->SelectTarget(&wolf);
        // Cleared because the blow of an earlier case would otherwise count for this one.
        player->m_curCastSkillID = 0;
        player->OnRunToAttack(81);
        Pass(0.5f);
        EXPECT_TRUE(player->AutoPathFind()) << c.name;
        c.meanwhile();
        Pass(3);
        EXPECT_EQ(player->m_curCastSkillID == 81, c.strikes) << c.name;
        player->ChangeState(AS_STAND);
    }
}

TEST_F(CombatTest, AHitCountsDownFromTheActorsOwnHP) {
    for (GameEvent ge :
         {GE_EVENT_CURE, GE_EVENT_DIE, GE_DAMAGE_CHANGE, GE_EVENT_DOUBLEDAMAGE, GE_EVENT_KILL, GE_HPBAR_UPDATE})
        CoreEntry::gEventMgr()->AddListener(ge, EventFunction::Of<&Witness::Hear>(witness.Get()), false);
    CMonsterObject& wolf = Monster(7, {20, 0, 23});
    wolf.m_BaseAttr->SetMaxHP(100);
    wolf.m_BaseAttr->SetCurHP(100);
    // Sends a hit down the path of a server message: the handler is looked up by name, and
    // TargetID names the victim. Returns the events heard since the last look, in order.
    auto hit = [&](int kind, double damage) {
        auto message = std::make_shared<MsgData_sCastEffect>();
        message->CasterID = 1001;
        message->TargetID = 7;
        message->SkillID = 1001;
        message->DamagaType = kind;
        message->Damage = damage;
        FindHandler("OnSkillEffect")->Handle(message);
        return Heard();
    };
    EXPECT_EQ(hit(DDT_NORMAL, 30), (Lines{"GE_DAMAGE_CHANGE 30 leaves 70"}));
    MsgData_sClientAttr left;
    left.AttrType = static_cast<int8_t>(EStatType::eaSpeed);
    // Speeds that aren't finite or don't fit a float leave the old 3 in place, and a negative one
    // becomes 0.
    for (auto [speed, now] : {std::pair{3.0, 3.0f}, {INFINITY, 3}, {1e300, 3}, {NAN, 3}, {-5, 0}}) {
        left.AttrValue = speed;
        wolf.UpdateAttr({left});
        EXPECT_EQ(wolf.GetSpeed(), now) << speed;
    }
    EXPECT_EQ(wolf.m_curHP, 70) << "another attribute doesn't take the hit back";
    left.AttrType = static_cast<int8_t>(EStatType::eaHp);
    left.AttrValue = 70;
    // The server's value agrees with the 70 already counted, so only the bar is refreshed and no
    // damage is reported.
    wolf.UpdateAttr({left});
    EXPECT_EQ(Heard(), (Lines{"GE_HPBAR_UPDATE"}));
    EXPECT_EQ(hit(DDT_NORMAL, -10), (Lines{"GE_EVENT_CURE", "GE_DAMAGE_CHANGE -10 leaves 80"}));
    EXPECT_EQ(hit(DDT_DOUBLE, 79), (Lines{"GE_DAMAGE_CHANGE 79 leaves 1", "GE_EVENT_DOUBLEDAMAGE"}));
    // A hit right after the recovery raises none of the events listened for. 1.1 s later hits
    // count again, and 1 damage takes the last HP.
    wolf.RecoverHealth(1);
    EXPECT_EQ(hit(DDT_NORMAL, 5), Lines());
    Pass(1.1f);
    EXPECT_EQ(hit(DDT_NORMAL, 1), (Lines{"GE_EVENT_DIE", "GE_DAMAGE_CHANGE 1 leaves 0"}));
    EXPECT_FALSE(wolf.IsDeath()) << "the server alone says so";
    wolf.OnDead(1001, player.Get(), nullptr, EventParameter::Get());
    EXPECT_TRUE(wolf.IsDeath());

    // More than an event holds.
    CMonsterObject& titan = Monster(8, {20, 0, 26});
    // 9 << 32 is 38654705664, while the event's numbers stop at 2147483647. The low 32 bits are
    // all zero, so a plain cut to 32 bits would report 0 instead of the limit.
    titan.m_BaseAttr->SetMaxHP(int64_t{9} << 32);
    titan.m_BaseAttr->SetCurHP(int64_t{9} << 32);
    titan.Suicide();
    EXPECT_EQ(Heard(), (Lines{"GE_DAMAGE_CHANGE 2147483647 leaves 2147483647"}));
}

TEST_F(CombatTest, LimitsRefuseWhatTheyForbid) {
    // Limits tell the two apart by showtype: 2 is the normal attack and 1 a skill. 83 has no row,
    // and none of the limits tried here holds it back.
    Run("t_skill[81] = {id = 81, showtype = 2} t_skill[82] = {id = 82, showtype = 1}");
    CMonsterObject& wolf = Monster(7, {20, 0, 23});
    constexpr int normalAttack = 81, skill = 82, unknown = 83;
    struct Case {
        int limit;
        bool run, normalAttack, skill;
    };
    // Limit 0 forbids nothing, 4 running, 5 the normal attack, 7 skills, and 10 both kinds of
    // attack but not running.
    for (const Case& c : std::vector<Case>{{0, true, true, true},
                                           {4, false, true, true},
                                           {5, true, false, true},
                                           {7, true, true, false},
                                           {10, true, false, false}}) {
        auto limit = std::make_shared<LimitParam>();
        limit->iState = c.limit;
        wolf.AddLimitParam(limit);
        auto isGranted = [&](StateParameter request) {
            // A granted request may change the state, so each question is asked from standing.
            wolf.EnterState({.state = AS_STAND});
            return wolf.RequestChangeState(request);
        };
        EXPECT_EQ(isGranted({.state = AS_RUN}), c.run) << c.limit;
        EXPECT_EQ(isGranted({.state = AS_ATTACK, .skillID = normalAttack}), c.normalAttack) << c.limit;
        EXPECT_EQ(isGranted({.state = AS_ATTACK, .skillID = skill}), c.skill) << c.limit;
        EXPECT_TRUE(isGranted({.state = AS_ATTACK, .skillID = unknown})) << c.limit;
        EXPECT_TRUE(isGranted({.state = AS_BEHIT})) << c.limit;
        wolf.RemoveLimiParam(limit);
    }
}

TEST_F(CombatTest, FearEndsWithItsBuff) {
    CMonsterObject& wolf = Monster(7, {20, 0, 23});
    auto fear = std::make_shared<FearParam>();
    fear->keepTime = 5000;
    fear->iState = 1;
    wolf.OnEnterFear(fear);
    EXPECT_EQ(wolf.curActorState(), AS_FEAR);
    EXPECT_FALSE(wolf.TestCanDo(1001));
    // A param with nothing filled in ends the fear: the wolf stands and may cast again.
    wolf.OnEnterFear(std::make_shared<FearParam>());
    EXPECT_EQ(wolf.curActorState(), AS_STAND);
    EXPECT_TRUE(wolf.TestCanDo(1001));
}

TEST_F(CombatTest, ABuffGivesWayToOneOfItsKind) {
    Run("local function Buff(id, priority, mutex) t_buff[id] = {id = id, buff_type = 4, priority = priority,"
        "  mutex = mutex} end "
        "Buff(61, 1, 0) Buff(62, 2, 0) Buff(63, 3, 0) Buff(64, 1, 9) Buff(65, 1, 9)");
    struct Case {
        std::vector<int> held;
        int next;
        bool isHeld;
        std::vector<int> left;
    };
    // Without a mutex, a last buff of lower priority is removed and the answer is false, while one
    // of equal or higher priority stays and the answer is true. Under the shared mutex 9, 64 gives
    // way to 65 even at equal priority. The call doesn't add the new buff itself: with nothing
    // held, nothing is left.
    for (const Case& c : std::vector<Case>{{{}, 61, false, {}},
                                           {{62}, 62, true, {62}},
                                           {{63}, 62, true, {63}},
                                           {{62, 61}, 62, false, {62}},  // the last one of the kind decides
                                           {{61, 63}, 62, true, {63}},
                                           {{61, 64}, 65, false, {61}}}) {
        for (int type : c.held)
            player->Addbuff({.buffType = type, .BufferInstanceID = type, .Life = 1000}, player.Get(), false);
        EXPECT_EQ(player->ReplaceBuffWithType(c.next, nullptr, 0), c.isHeld) << c.next;
        std::vector<int> left;
        for (auto& buff : player->buffList) left.push_back(buff->mBuffType);
        EXPECT_EQ(left, c.left) << c.next;
        player->ClearBuff();
    }
    player->Addbuff({.buffType = 61, .BufferInstanceID = 5, .Life = 100}, player.Get(), false);
    // Life counts in milliseconds: the first 100 would be over well before the look at 0.5 s, and
    // the renewed 1000 is over by 1.1 s.
    player->UpdateBuff({.BufferInstanceID = 5, .Life = 1000, .Count = 2});
    Pass(0.5f);
    ASSERT_TRUE(player->GetBuff(5)) << "renewed in time";
    EXPECT_EQ(player->GetBuff(5)->mCount, 2);
    Pass(0.6f);
    EXPECT_FALSE(player->GetBuff(5));
}
