/*
 * Checks the automatic fight of the main player and its pet, from single behaviour nodes up to
 * whole hunts. The node tests feed scripted children to the composite nodes and call DoUpdate by
 * hand, while most of the fixture tests set up a battlefield, let frames pass and look at what the
 * fight manager has done. Lua tables and small Lua models stand in for the game's data, bag and
 * shop, so a test sees a request as a number or a string that its model has written. Much of the
 * state is shared through singletons and statics such as PlayerData, TaskMgr::RunTaskType and the
 * manager's config, and a step often depends on what the steps before it left there. Time passes
 * through frames, so a limit of some seconds is tested by counting them.
 */
#include <gtest/gtest.h>

#include "client/actors/autofight/ActionNodes.h"
#include "client/actors/autofight/AttackTargetNode.h"
#include "client/actors/autofight/AutoFightAIMgr.h"
#include "client/actors/autofight/FindTargetNode.h"
#include "client/actors/autofight/PlayerAgent.h"
#include "client/actors/entity/CMonsterObject.h"
#include "client/actors/entity/COtherPlayer.h"
#include "client/actors/entity/CPetObject.h"
#include "client/actors/movement/MainPlayerMove.h"
#include "client/actors/movement/UseMover.h"
#include "client/actors/pathfinding/Grid.h"
#include "client/core/EventMgr.h"
#include "client/features/player/PlayerData.h"
#include "client/features/player/PlayerUtil.h"
#include "client/features/quests/TaskMgr.h"
#include "client/net/NetMgr.h"
#include "client/net/records/Quests.h"
#include "client/net/records/Scene.h"
#include "client/ui/lua/LuaMgr.h"
#include "client/world/MapMgr.h"
#include "demo/GameServer.h"
#include "demo/Unpack.h"
#include "tests/client/actors/Fighters.h"
#include "tests/support/client/GridMap.h"

using namespace Orvex;
using namespace Orvex::AutoFightAI;

namespace {

using Child = std::unique_ptr<BaseActionNode>;

// A letter's position is the numeric value of its state, and the tests convert both ways by it. A
// change in the enum's order has to be made here too.
constexpr std::string_view letters = "-RSF";  // of BehaviorState

/// Answers each tick with the next letter, the last one for good. A reset begins anew.
struct Leaf final : BaseActionNode {
    // The answers must hold at least one letter, since the last one is repeated for good. The act
    // runs inside the tick, before the answer is given, which lets a test interfere with the tree
    // while it is being updated.
    explicit Leaf(std::string answers, std::function<void()> act = {}) : answers(answers), act(std::move(act)) {}
    void DoReset() override { at = 0; }
    void DoStart() override { ++starts; }
    BehaviorState DoUpdate() override {
        if (act) act();
        // The index grows past the end and is cut to the last letter: "RS" answers R, S, S and so
        // on.
        return static_cast<BehaviorState>(letters.find(answers[std::min(at++, answers.size() - 1)]));
    }

    std::string answers;
    std::function<void()> act;
    size_t at = 0;
    int starts = 0;
};

Child Does(const char* answers) { return std::make_unique<Leaf>(answers); }
// Builds a composite whose children are scripted leaves, in the given order. The mode matters to a
// ParallelNode only; the constexpr branch keeps the other kinds from needing a Mode member.
template <class Kind>
Child Of(std::initializer_list<const char*> children, ParallelMode mode = ParallelMode::Or) {
    auto node = std::make_unique<Kind>();
    for (const char* answers : children) node->AddAction(Does(answers));
    if constexpr (std::is_same_v<Kind, ParallelNode>) node->Mode = mode;
    return node;
}

class AutoFightTest : public testing::Test, public Battlefield {
public:
    // Listens to GE_NOTIFY_CAST_SKILL and pairs the skill with whoever is selected at that moment.
    // A cast without a selected target leaves no entry.
    void Cast(GameEvent, EventParameter* about) {
        const CActorObject* target = player->m_SelectTargetObject.Get();
        if (target) casts.push_back({target->serverID, about->intParameter});
    }

protected:
    std::vector<std::pair<int64_t, int>> casts;  // at whom, and which skill
};

}  // namespace

TEST(AutoFightNodes, AnswerTickByTick) {
    struct Case {
        const char* what;
        Child node;
        const char* answers;  // a tick each tenth of a second
    };
    // In the first case the first child answers R and S, but its success still counts as R for the
    // sequence; the second child's R and S then make it RRRS, and a finished sequence answers "-".
    // In the two rounds of "RF" a failure ends a round just as well: R, F read as R, R, then R,
    // and the second F gives "-". The wait of 0.25 seconds is still running at 0.1 and 0.2 and
    // succeeds at 0.3.
    Case cases[] = {
        {"a sequence goes on with the next child", Of<SequenceNode>({"RS", "RS"}), "RRRS-"},
        {"a sequence stays at who fails", Of<SequenceNode>({"S", "F"}), "RFF"},
        {"one success is enough", Of<ParallelNode>({"S", "F"}), "S"},
        {"all have to succeed", Of<ParallelNode>({"S", "F"}, ParallelMode::And), "F"},
        {"nobody says anything", Of<ParallelNode>({"-", "-"}, ParallelMode::And), "-"},
        {"one still runs", Of<ParallelNode>({"S", "RF"}), "RS"},
        {"two rounds", std::make_unique<RepeatNode>(Does("RF"), 2, 0.0f), "RRR--"},
        {"a wait", std::make_unique<WaitNode>(0.25f), "RRS"},
    };
    TestWorld world;
    for (Case& each : cases) {
        SCOPED_TRACE(each.what);
        // A node is reset before it is set running, the order in which the trees are started anew
        // elsewhere in these tests.
        each.node->DoReset();
        each.node->SetRunning(true);
        std::string answers;
        while (answers.size() < std::strlen(each.answers)) {
            // Time moves before the update, so the first answer is already given at 0.1 seconds.
            world.Frame(0.1f);
            answers += letters[static_cast<size_t>(each.node->DoUpdate())];
        }
        EXPECT_EQ(answers, each.answers);
    }
}

// Zero rounds means without end, and the last argument is the gap in seconds. The leaf fails in
// its first tick, so that round is over at once and the gap begins there.
TEST(AutoFightNodes, AGapLiesBetweenTwoRounds) {
    TestWorld world;
    auto leaf = std::make_unique<Leaf>("F");
    // Taken before the move; the leaf stays where it is on the heap, and the repeat node owns it
    // from then on.
    const Leaf& target = *leaf;
    RepeatNode repeat(std::move(leaf), 0, 5);
    repeat.SetRunning(true);
    for (int tick = 0; tick < 11; ++tick) {
        world.Frame(0.5f);
        EXPECT_EQ(repeat.DoUpdate(), BehaviorState::Running);
        // Tick 10 comes exactly 10 * 0.5 = 5 seconds after tick 0, so that is where the second
        // start is due. Half seconds add up without rounding, which makes the edge exact.
        EXPECT_EQ(target.starts, tick < 10 ? 1 : 2) << tick;
    }
}

// A child may stop, reset or even restart the whole tree from within its own update, as a fight
// does when an event ends it. The nodes above must notice this when the call returns and must not
// carry on with the round they were in.
TEST(AutoFightNodes, WhoIsStoppedInATickStartsNothing) {
    TestWorld world;
    for (bool startsAnew : {false, true}) {
        BaseActionNode* root = nullptr;
        auto next = std::make_unique<Leaf>("R");
        const Leaf& second = *next;
        auto sequence = std::make_unique<SequenceNode>();
        // The leaf still answers S after its act. Without a check the sequence would take that as
        // leave to start the second child.
        sequence->AddAction(std::make_unique<Leaf>("S", [&] {
            root->SetRunning(false);
            root->DoReset();
            root->SetRunning(startsAnew);
        }));
        sequence->AddAction(std::move(next));
        RepeatNode repeat(std::move(sequence), 0, 0);
        // The lambda holds root by reference, so it may be set after the tree is built, but it has
        // to be set before the first update.
        root = &repeat;
        repeat.SetRunning(true);
        // The interrupted tick answers Stop even when the tree was started anew; the new run shows
        // only in Running().
        EXPECT_EQ(repeat.DoUpdate(), BehaviorState::Stop);
        EXPECT_EQ(repeat.Running(), startsAnew);
        EXPECT_EQ(repeat.Target()->Running(), startsAnew);
        // Holds for the restarted tree as well, because a new run begins with the first child.
        EXPECT_EQ(second.starts, 0);
    }
}

// Options are stored under a key that begins with the role's ID. Role 7 changes two of them, role
// 8 must find the defaults, and role 7 must find its own again. ReloadConfig has to follow each
// change of RoleID, for the config in memory doesn't change with it.
TEST_F(AutoFightTest, EachRoleKeepsItsOptions) {
    PlayerData& role = PlayerData::Instance();
    role.RoleID = 7;
    AutoFightAIMgr& fights = *CoreEntry::gAutoAIMgr();
    fights.Config().SetKeepLifePercent(0.8f);
    // This option is set from Lua, so the script's way into the config is covered as well as the
    // one from C++.
    LuaMgr::DoString("Orvex.CoreEntry.gAutoAIMgr.Config.AutoTarget = true");
    role.RoleID = 8;
    fights.ReloadConfig();
    EXPECT_EQ(fights.Config().KeepLifePercent(), 0.5f);
    EXPECT_FALSE(CoreEntry::mAutoTarget);
    role.RoleID = 7;
    fights.ReloadConfig();
    EXPECT_EQ(fights.Config().KeepLifePercent(), 0.8f);
    EXPECT_TRUE(CoreEntry::mAutoTarget);
    EXPECT_EQ(PlayerUtil::GetRoleKey("KEY_AUTO_TARGET"), "7_KEY_AUTO_TARGET");
}

// Both switches live in a manager that outlasts the role, so the cleanup event has to turn off the
// fight and the suspension alike.
TEST_F(AutoFightTest, TheNextRoleDoesntFightByItself) {
    AutoFightAIMgr& fights = *CoreEntry::gAutoAIMgr();
    fights.SetAutoFight(true);
    fights.SetIsSuspend(true);
    CoreEntry::gEventMgr()->TriggerEvent(GE_CLEANUP_USER_DATA);
    EXPECT_FALSE(fights.AutoFight());
    EXPECT_FALSE(fights.IsSuspend());
}

// ChooseSkill goes by the highest priority among the bound skills that fit. A tie keeps the
// earlier button, but a skill without priority is replaced by the next one: "{}, {}" gives button
// 1. Such a skill never pushes out one that has a priority, which is why the third button wins in
// "{priority = 3}, {}, {priority = 5}".
TEST_F(AutoFightTest, TheBestSkillIsChosen) {
    struct Case {
        const char* what;
        const char* skills;  // on the buttons 0, 1 ...
        int chosen;          // the button, or -1
        bool special = false;
    } cases[] = {
        {"the greatest priority", "{priority = 1}, {priority = 5}, {priority = 3}", 1},
        {"the first of equal ones", "{priority = 4}, {priority = 4}", 0},
        {"one without priority gives way", "{}, {}", 1},
        {"but not the other way round", "{priority = 3}, {}, {priority = 5}", 2},
        {"the level is too low", "{priority = 1}, {priority = 5, needLvl = 99}", 0},
        {"only for who is morphed", "{priority = 1}, {priority = 5, showtype = 93}", 0},
        {"a special one, not wanted", "{priority = 1}, {priority = 5, showtype = 97}", 0},
        {"a special one", "{priority = 1}, {priority = 5, showtype = 97}", 1, true},
        {"nothing fits", "{needLvl = 99}", -1},
    };
    // Level 50 lies below the needLvl of 99 in the cases, so that requirement alone rules those
    // skills out.
    PlayerData::Instance().Attr().SetLevel(50);
    int first = 9000;
    for (const Case& each : cases) {
        SCOPED_TRACE(each.what);
        // Each case gets ten IDs of its own, so rows that an earlier case left in t_skill can't
        // take part.
        first += 10;
        LuaMgr::DoString("for i, skill in ipairs {" + std::string(each.skills) +
                         "} do skill.id = " + std::to_string(first) + " + i - 1 t_skill[skill.id] = skill end");
        // Three buttons are bound even when a case has fewer skills, so an ID without a row in
        // t_skill has to be passed over.
        player->m_skillBindsDict = {{0, first}, {1, first + 1}, {2, first + 2}};
        CoreEntry::gAutoAIMgr()->Config().SetUseSpecialSkill(each.special);
        // The second button of the first case is 9010 + 1 = 9011. Zero is the answer when no skill
        // fits.
        EXPECT_EQ(AttackTargetNode::ChooseSkill(), each.chosen < 0 ? 0 : first + each.chosen);
    }
}

// Drinking goes in rounds: a request, the wait for the bag's answer, then a gap. The checks lie
// well to either side of the expected moments, so a frame more or less doesn't matter.
TEST_F(AutoFightTest, LowLifeIsHealedInRounds) {
    LuaMgr::DoString(
        "_G.used = 0 local potion = {UID = 1, ID = 42, Bag = 0, Pos = 3} ModelManager.BagDataModel = {"
        "  GetPotion = function() return potion end, GetPropPotion = function() return potion end,"
        "  GetItemInfoCD = function() return 0 end,"
        "  SendUseItemRequest = function(self, bag, pos, count) _G.used = _G.used + pos * count end}");
    // The model adds pos * count for each request. With the potion at position 3 and one drunk at
    // a time, a use adds 3, so a wrong position or count would spoil the number.
    auto used = [] { return engine::lua::Environment::Current()->Find("used").As<int>() / 3; };
    // Sends what the bag reports after a use: the result first, where 1 stands for a refusal here,
    // then the item's ID.
    auto answer = [](int result, int item) {
        EventParameterPtr reply = EventParameter::Get(result);
        reply->intParameter1 = item;
        CoreEntry::gEventMgr()->TriggerEvent(GE_BAG_USE_ITEM, reply);
    };
    auto wait = [&](float seconds) {
        for (float at = 0; at < seconds; at += 0.1f) Frame(0.1f);
    };
    BaseAttr& role = PlayerData::Instance().Attr();
    role.SetMaxHP(100);
    // The default limit is 0.5 of the maximum, and 50 of 100 isn't below it. One point less is
    // enough to start drinking.
    role.SetCurHP(50);
    AutoFightAIMgr& fights = *CoreEntry::gAutoAIMgr();
    fights.SetAutoFight(true);
    wait(1);
    EXPECT_EQ(used(), 0) << "just enough";

    role.SetCurHP(49);
    // Setting the life in this test is followed by the event that tells listeners about it.
    CoreEntry::gEventMgr()->TriggerEvent(GE_PLAYER_HP);
    wait(1);
    EXPECT_EQ(used(), 1);
    answer(1, 42);  // refused: the next round comes after the gap
    wait(4);
    EXPECT_EQ(used(), 1);
    wait(2);
    EXPECT_EQ(used(), 2);
    // Item 41 isn't the potion with ID 42, so the round goes on waiting. Five seconds of patience
    // and about five of gap put the next use some ten seconds after the last: not yet after these
    // eight, but within the three that follow.
    answer(0, 41);  // another item: five seconds of patience, then the gap
    wait(8);
    EXPECT_EQ(used(), 2);
    wait(3);
    EXPECT_EQ(used(), 3);
    // Eleven seconds are longer than patience and gap together, so a round that was still pending
    // would show up.
    fights.SetAutoFight(false);
    wait(11);
    EXPECT_EQ(used(), 3);
}

// Both conditions for buying are tried one at a time: the option in the config, and an ID other
// than 0 from GetBuyPotionID. Each request is appended to one string, so the order of buying and
// drinking is checked along with their number.
TEST_F(AutoFightTest, PotionsAreBoughtWhenNoneIsLeft) {
    LuaMgr::DoString(
        "_G.potion, _G.wanted, _G.done = nil, 0, '' "
        "local function Potion() return _G.potion end "
        "ModelManager.BagDataModel = {GetPotion = Potion, GetPropPotion = Potion, GetItemInfoCD = function() return 0 "
        "end, GetBuyPotionID = function() return _G.wanted end, "
        "SendUseItemRequest = function() _G.done = _G.done .. 'drink ' end} "
        "ModelManager.ShopModel = {SendShoppingRequest = function(_, shop, count) "
        "_G.done = _G.done .. 'buy ' .. count .. ' at ' .. shop .. ', ' end}");
    auto done = [] { return engine::lua::Environment::Current()->Find("done").As<std::string>(); };
    auto wait = [&](float seconds) {
        for (float at = 0; at < seconds; at += 0.1f) Frame(0.1f);
    };
    PlayerData::Instance().Attr().SetMaxHP(100);
    PlayerData::Instance().Attr().SetCurHP(10);
    AutoFightAIMgr& fights = *CoreEntry::gAutoAIMgr();
    fights.SetAutoFight(true);
    wait(11);
    fights.Config().SetBuyPotion(true);
    wait(11);
    EXPECT_EQ(done(), "") << "first it isn't wanted, then nobody sells any";
    LuaMgr::DoString("_G.wanted = 1001");
    // Stops at the first purchase. Waiting a fixed time instead could let a second one into the
    // string.
    for (int frame = 0; frame < 110 && done().empty(); ++frame) Frame(0.1f);
    EXPECT_EQ(done(), "buy 99 at 1, ");
    LuaMgr::DoString("_G.potion = {UID = 1, ID = 1001, Bag = 0, Pos = 3}");
    // The new item cuts the wait short: the player drinks within half a second and doesn't sit out
    // the gap.
    CoreEntry::gEventMgr()->TriggerEvent(GE_BAG_ITEM_ADD);
    wait(0.5f);
    EXPECT_EQ(done(), "buy 99 at 1, drink ");
}

// The same far wolf is left alone while the player strikes back or runs a task, and is taken once
// neither applies. That shows the range depends on the kind of fight and not on the wolf.
TEST_F(AutoFightTest, WhoStrikesBackOrHuntsForATaskFightsOnlyWhoIsNear) {
    CActorObject& near = Make<CMonsterObject>(7, 10);
    CActorObject& far = Make<CMonsterObject>(8, 18);
    for (CActorObject* wolf : {&near, &far}) {
        wolf->m_ActorType = AT_MONSTER;
        wolf->mFaction = 2;
    }
    player->m_CancelMonsterTargetDis = 50;
    AutoFightAIMgr& fights = *CoreEntry::gAutoAIMgr();
    // Three seconds pass before the selection is read, so a null means that nobody was chosen in
    // good time.
    auto target = [&] {
        for (int frame = 0; frame < 30; ++frame) Frame(0.1f);
        return player->GetSelTarget();
    };
    fights.StrikeBack(near);
    EXPECT_EQ(target(), &near);
    // With the attacker dead only the far wolf is left, and neither the suspension nor its end may
    // turn the strike back into a hunt for it.
    near.EnterState({.state = AS_DEATH});
    fights.SetIsSuspend(true);
    fights.SetIsSuspend(false);
    EXPECT_EQ(target(), nullptr);
    TaskMgr::RunTaskType = 1;
    fights.SetAutoFight(true);
    EXPECT_EQ(target(), nullptr) << "its own will come";
    TaskMgr::RunTaskType = 0;
    EXPECT_EQ(target(), &far);
}

// Follows a fight from the first blow to the last wolf: an attacker who can't be fought here, a
// strike back that ends with its attacker, then a hunt from the nearest wolf to the farthest.
TEST_F(AutoFightTest, OneAfterTheOtherFalls) {
    LuaMgr::DoString("t_map[5] = {id = 5, path = 'grid'}");
    // Open ground of 40 by 40 cells, so the path never decides who is attacked first.
    GridMap field(*this, std::vector<std::string>(40, std::string(40, '.')));
    LuaMgr::DoString("t_skill[9500] = {id = 9500, priority = 1, min_dis = 4, min_dispk = 5, stiff_time = 500}");
    player->m_skillBindsDict = {{1, 9500}};
    UseMover<MainPlayerMove>(*player);
    PlayerData::Instance().Attr().SetSpeed(5);
    PlayerData::Instance().Attr().SetMaxHP(100);
    PlayerData::Instance().Attr().SetCurHP(100);
    ActorRef wolves[] = {Make<CMonsterObject>(6, 6), Make<CMonsterObject>(7, 10), Make<CMonsterObject>(8, 17)};
    for (ActorRef& wolf : wolves) {
        wolf->m_ActorType = AT_MONSTER;
        wolf->mFaction = 2;
    }
    // The listener points at the fixture, so it has to be removed by the same function and object
    // before the test ends.
    CoreEntry::gEventMgr()->AddListener(GE_NOTIFY_CAST_SKILL, EventFunction::Of<&AutoFightTest::Cast>(this), false);
    AutoFightAIMgr& fights = *CoreEntry::gAutoAIMgr();
    const engine::Vec3 here = player->GetPosition();
    auto& robber = Make<COtherPlayer>(9, 5);
    robber.m_ActorType = AT_REMOTE_PLAYER;
    // Striking back turns the automatic fight on by itself, but only for this attacker. For two
    // seconds the player neither moves nor casts, and the fight stays on until the other player is
    // gone.
    fights.StrikeBack(robber);
    for (int frame = 0; frame < 40; ++frame) Frame(0.05f);
    EXPECT_TRUE(fights.AutoFight());
    EXPECT_TRUE(casts.empty() && player->GetPosition() == here) << "the wolves have done nothing";
    engine::DestroyNow(robber.Owner());
    for (int frame = 0; frame < 40; ++frame) Frame(0.05f);
    EXPECT_FALSE(fights.AutoFight());

    fights.StrikeBack(wolves[0]);
    for (ActorRef& wolf : wolves) {
        casts.clear();
        // Five seconds at most to walk up and strike; the loop ends with the first cast, before
        // another could follow.
        for (int frame = 0; frame < 100 && casts.empty(); ++frame) Frame(0.05f);
        ASSERT_FALSE(casts.empty());
        EXPECT_EQ(casts.front(), std::pair(wolf->serverID, 9500));
        // The skill's min_dis is 4, so the player has to come inside its reach rather than stop
        // right at the edge.
        EXPECT_LE(glm::distance(player->GetPosition(), wolf->GetPosition()), 3.5f);
        wolf->EnterState({.state = AS_DEATH});
        // A fight that was a strike back must end within a second of its attacker's death. The
        // hunt is then turned on by hand, and for the wolves after it this part is skipped.
        if (!fights.StrikesBack()) continue;
        for (int frame = 0; frame < 20; ++frame) Frame(0.05f);
        EXPECT_FALSE(fights.AutoFight()) << "hunts others than the attacker";
        fights.SetAutoFight(true);
    }
    casts.clear();
    for (int frame = 0; frame < 100; ++frame) Frame(0.05f);
    EXPECT_TRUE(casts.empty());
    CoreEntry::gEventMgr()->RemoveListener(GE_NOTIFY_CAST_SKILL, EventFunction::Of<&AutoFightTest::Cast>(this));
}

// A wall separates the player from its goal, so the search for a path fails. The failed move must
// leave the player standing, otherwise CanAttack would refuse the next target.
TEST_F(AutoFightTest, WhoFindsNoWayStandsReadyForTheNextTarget) {
    LuaMgr::DoString("t_map[5] = {id = 5, path = 'grid'}");
    GridMap field(*this, {"#####", "#w#p#", "#####"}, 10);
    UseMover<MainPlayerMove>(*player);
    player->GetNode().SetPosition(field.Middle('p'));
    EXPECT_FALSE(player->MoveToPos(field.Middle('w'), true));
    EXPECT_EQ(player->curActorState(), AS_STAND);
    EXPECT_TRUE(AttackTargetNode::CanAttack(*player));
}

// The agent's steps are first called by hand, then left to the agent itself to see how the pet's
// death stops it and what starts it again.
TEST_F(AutoFightTest, APetFollowsUntilItDies) {
    CActorObject& pet = Make<CPetObject>(9, 0);
    auto& agent = pet.Owner().Add<PetAgent>();
    struct Case {
        float away;
        AgentStatus result;
        float then;  // how far it is afterwards
    };
    // At 4.4 units the pet is near enough. At 5 it should follow but hasn't moved yet, and at 21
    // it is too far behind to walk and is put 3 units from the player at once.
    for (const Case& c :
         {Case{4.4f, AgentStatus::Success, 4.4f}, {5, AgentStatus::Running, 5}, {21, AgentStatus::Running, 3}}) {
        pet.GetNode().SetPosition(player->GetNode().Position() + engine::Vec3(c.away, 0, 0));
        EXPECT_EQ(agent.FollowPlayer(), c.result) << c.away;
        EXPECT_NEAR(glm::distance(pet.GetPosition(), player->GetPosition()), c.then, 0.01f);
    }

    // It can't move: half a second, then it gives up.
    pet.EnterState({.state = AS_STAND});
    pet.SetTarget(&Make<CMonsterObject>(7, 15));
    ASSERT_EQ(agent.CanAttack(), AgentStatus::Success);
    // The agent must not act in the frames below, or its own ticks would mix with the calls made
    // by hand.
    agent.SetEnabled(false);
    int running = 0;
    // About six calls at a tenth of a second make the half second; the limit of 20 only keeps a
    // failure from looping forever.
    for (; running < 20 && agent.PlayerRunToAttackPos(9001) == AgentStatus::Running; ++running) Frame(0.1f);
    EXPECT_NEAR(running, 6, 1);

    // Its death ends that, until the agent is enabled again. Who is lost is put beside the player.
    pet.SetTarget(nullptr);
    agent.SetEnabled(true);
    pet.EnterState({.state = AS_DEATH});
    // Gives the agent a frame in which the pet is dead, before it is put back on its feet.
    Frame();
    pet.EnterState({.state = AS_STAND});
    // Thirty units would normally bring the pet back to the player. That it stays there shows that
    // the agent is still stopped, although the pet stands again.
    pet.GetNode().SetPosition(player->GetNode().Position() + engine::Vec3(30, 0, 0));
    Frame();
    EXPECT_NEAR(glm::distance(pet.GetPosition(), player->GetPosition()), 30, 0.1f);
    agent.SetEnabled(false);
    agent.SetEnabled(true);
    Frame();
    EXPECT_NEAR(glm::distance(pet.GetPosition(), player->GetPosition()), 3, 0.1f);
}

// A position to walk to comes from one of two sources: the server's reply or the place of the
// current quest. Until one of them applies the node keeps running.
TEST_F(AutoFightTest, ItKnowsWhereToLook) {
    FindTargetNode find;
    find.SetRunning(true);
    EXPECT_EQ(find.DoUpdate(), BehaviorState::Running);

    // The server has seen somebody.
    auto reply = std::make_shared<MsgData_sQueryMonsterByPosition>();
    // The reply counts in thousandths and its y is the world's z. The fraction is cut, so 12345
    // becomes 12 and -12345 becomes -12. A num above zero says that there is somebody.
    reply->x = 12345;
    reply->y = -12345;
    reply->num = 2;
    CoreEntry::gEventMgr()->TriggerEvent(GE_QueryMonsterByPosition, EventParameter::Get(reply));
    EXPECT_EQ(find.DoUpdate(), BehaviorState::Success);
    EXPECT_EQ(find.GetTargetPosition(), engine::Vec3(12, 0, -12));

    // Back to the quest's monsters, from five units on.
    constexpr int daily = 2;
    // The monster's ID is the first number of questGoals. It is only found when the table has the
    // row, questList has the quest and curTypeTaskIds names it for the running type.
    LuaMgr::DoString("t_dailytask[31] = {id = 31, questGoals = '7,10'}");
    TaskMgr& tasks = TaskMgr::Instance();
    tasks.questList[31] = std::make_shared<MsgData_sQuestInfo>();
    tasks.curTypeTaskIds[daily] = 31;
    TaskMgr::RunTaskType = daily;
    EXPECT_EQ(tasks.GetCurTargetMonsterId(), 7);
    // The distance is measured on the ground. With the height of 3 the first place would be about
    // 5.75 units away, yet it still counts as nearer than 5.
    for (float away : {4.9f, 5.0f}) {
        // The node is stopped and reset so that the success of the round before can't be carried
        // over, and it starts only after goPos is set.
        find.SetRunning(false);
        find.DoReset();
        tasks.goPos = player->GetPosition() + engine::Vec3(0, 3, away);
        find.SetRunning(true);
        EXPECT_EQ(find.DoUpdate(), away < 5 ? BehaviorState::Running : BehaviorState::Success) << away;
    }
    EXPECT_EQ(find.GetTargetPosition(), tasks.goPos);
    find.SetRunning(false);
}

// The node asks the server about one place after another, nearest first, and goes on after a reply
// without monsters or after about five seconds of silence. The test needs a real connection
// because it reads the questions from the server's side.
TEST_F(AutoFightTest, InADungeonItAsksAboutPlaceAfterPlace) {
    MapMgr::Instance().EnterMapId = 1004;
    player->GetNode().SetPosition({48, 0, 24});
    const std::vector<engine::Vec3> places = FindTargetNode::GetSortedEntList(player->GetPosition());
    ASSERT_GT(places.size(), 2u);
    demo::GameServer server;
    CoreEntry::netMgr()->connect(NetMgr::game, "127.0.0.1", server.Port());
    ASSERT_TRUE(WaitUntil([] { return CoreEntry::netMgr()->IsNetConnectted(); }));

    FindTargetNode find;
    auto hasAsked = [&](size_t times) {
        return server.CountRequests(NetMsgDef::C_QueryMonsterByPosition) >= static_cast<int>(times);
    };
    // A reply with num left at 0 means that nobody is at that place.
    auto answerNobody = [] {
        CoreEntry::gEventMgr()->TriggerEvent(GE_QueryMonsterByPosition,
                                             EventParameter::Get(std::make_shared<MsgData_sQueryMonsterByPosition>()));
    };
    find.SetRunning(true);
    float farthest = 0;
    // One step more than there are places, so the last question must be about the first place
    // again.
    for (size_t i = 0; i <= places.size(); ++i) {
        ASSERT_TRUE(WaitUntil([&] { return hasAsked(i + 1); }));
        const auto asked = demo::Unpacked<MsgData_cQueryMonsterByPosition>(server.Requests().back());
        const engine::Vec3 place = places[i % places.size()];
        EXPECT_EQ(asked.x, engine::ToInt(place.x * 1000));
        EXPECT_EQ(asked.y, engine::ToInt(place.z * 1000));
        const float distance = glm::distance(player->GetPosition(), place);
        // Each place must be at least as far away as the one before it; exchange hands back the
        // old distance and stores the new one.
        if (i < places.size()) EXPECT_GE(distance, std::exchange(farthest, distance));

        // Odd steps are answered and the rest run out of time, so both ways to the next place are
        // covered. The last place of the round is left to time out in any case.
        if (i % 2 && i + 1 < places.size())
            answerNobody();
        else  // no answer
            for (int tick = 0; tick < 51; ++tick) {
                // 51 ticks make 5.1 seconds, just past the time the node waits for a reply.
                Frame(0.1f);
                EXPECT_EQ(find.DoUpdate(), BehaviorState::Running);
            }
    }

    // A whole round in vain is followed by a pause.
    size_t times = places.size() + 2;
    for (; times <= 2 * places.size(); ++times) {
        ASSERT_TRUE(WaitUntil([&] { return hasAsked(times); }));
        answerNobody();
    }
    // The pause is seen from both sides: no question right after the last reply, and one after
    // another 1.1 seconds of frames.
    EXPECT_FALSE(WaitUntil([&] { return hasAsked(times); }, 0.1));
    for (int tick = 0; tick < 11; ++tick) {
        Frame(0.1f);
        find.DoUpdate();
    }
    EXPECT_TRUE(WaitUntil([&] { return hasAsked(times); }));
    find.SetRunning(false);
}

// The foe has to be within reach, with the limit between 2.3 and 2.4 units, and the game must have
// started. In the last case the wolf stands right at the player but isn't selected, so the missing
// target alone makes it fail.
TEST_F(AutoFightTest, APlayerGoesByItselfOnlyAsFarAsItsFoe) {
    auto& agent = player->Owner().Add<PlayerAgent>();
    agent.SetEnabled(false);
    CActorObject& wolf = Make<CMonsterObject>(7, 0);
    struct Case {
        bool hasStarted;
        float away;  // of the foe; 0: nobody is selected
        AgentStatus result;
    };
    for (const Case& c : {Case{false, 2, AgentStatus::Failure},
                          {true, 2.3f, AgentStatus::Success},
                          {true, 2.4f, AgentStatus::Failure},
                          {true, 0, AgentStatus::Failure}}) {
        CoreEntry::SetGameStart(c.hasStarted);
        wolf.GetNode().SetPosition(player->GetNode().Position() + engine::Vec3(0, 0, c.away));
        player->SetTarget(c.away > 0 ? &wolf : nullptr);
        EXPECT_EQ(agent.PlayerAutoMove(), c.result) << c.away;
    }
}

// A bounty names a row of t_tongjitask, where 501 leads to monster 77, while a level-up task
// carries the monster's ID itself. Types without a task give 0.
TEST_F(AutoFightTest, SomeTasksNameTheirMonsterThemselves) {
    constexpr int bounty = 4, levelUp = 8;
    LuaMgr::DoString("t_tongjitask[501] = {id = 501, monster_id = 77}");
    TaskMgr& tasks = TaskMgr::Instance();
    tasks.otherQuestList = {{bounty, {bounty, 501, 1}}, {levelUp, {levelUp, 88, 0}}};
    struct Case {
        int type, monster;
    };
    for (auto [type, monster] : {Case{0, 0}, {bounty, 77}, {levelUp, 88}, {6, 0}, {10, 0}}) {
        TaskMgr::RunTaskType = type;
        EXPECT_EQ(tasks.GetCurTargetMonsterId(), monster) << type;
    }
    TaskMgr::RunTaskType = bounty;
    // The row still names monster 77, but in state 2 the task has nothing left to hunt.
    tasks.otherQuestList[bounty].state = 2;
    EXPECT_EQ(tasks.GetCurTargetMonsterId(), 0);
}
