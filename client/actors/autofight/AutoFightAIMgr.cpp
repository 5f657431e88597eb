/*
 * Builds a tree of two loops, one that drinks potions and one that finds, approaches and strikes
 * enemies, and drives it frame by frame. Until the component is destroyed, Switch alone starts and
 * stops the tree; the setters, StrikeBack, suspension and the cleanup event all go through it.
 * FrameStep then updates the tree while it runs and nothing holds it. OnCreated has to come first,
 * because Switch and FrameStep use the tree without a check.
 */
#include "client/actors/autofight/AutoFightAIMgr.h"

#include "client/actors/autofight/AttackTargetNode.h"
#include "client/actors/autofight/FindTargetNode.h"
#include "client/actors/autofight/MoveNode.h"
#include "client/actors/autofight/PotionNodes.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "engine/core/Describe.h"
#include "engine/core/World.h"
#include "engine/input/Input.h"

namespace Orvex {

using namespace AutoFightAI;

namespace {

std::unique_ptr<BaseActionNode> Endless(std::unique_ptr<BaseActionNode> round, float gap) {
    return std::make_unique<RepeatNode>(std::move(round), 0, gap);
}

std::unique_ptr<BaseActionNode> CreateBehaviorTree() {
    constexpr float potionGap = 5;
    auto drink = std::make_unique<SequenceNode>();
    drink->AddAction(std::make_unique<HPCheckNode>());
    drink->AddAction(std::make_unique<PotionCheckNode>());
    drink->AddAction(std::make_unique<UsePotionNode>());

    auto find = std::make_unique<FindTargetNode>();
    // Taken while `find` still holds the node. The moves below hand over ownership but leave the
    // node at its address, so the delegate stays good as long as the sequence owns both nodes.
    auto place = MoveNode::GetMoveTargetDelegate::Of<&FindTargetNode::GetTargetPosition>(find.get());
    auto fight = std::make_unique<SequenceNode>();
    fight->AddAction(std::move(find));
    fight->AddAction(std::make_unique<MoveNode>(engine::Vec3(0), 0, place));
    fight->AddAction(std::make_unique<AttackTargetNode>());

    auto root = std::make_unique<ParallelNode>();
    root->AddAction(Endless(std::move(drink), potionGap));
    root->AddAction(Endless(std::move(fight), 0));
    return root;
}

}  // namespace

AutoFightAIMgr::AutoFightAIMgr() = default;
AutoFightAIMgr::~AutoFightAIMgr() = default;

void AutoFightAIMgr::OnCreated() {
    m_FightBehavior = CreateBehaviorTree();
    CoreEntry::gEventMgr()->AddListener(GE_CLEANUP_USER_DATA,
                                        EventFunction::Of<&AutoFightAIMgr::OnCleanupUserData>(this), false);
}

void AutoFightAIMgr::Stop() {
    if (auto fights = CoreEntry::gAutoAIMgr()) fights->SetAutoFight(false);
}

// Attacker and flag are set before Switch, since starting the tree already runs a search that
// reads them. If the fight is on already, Switch does nothing and the next search takes up the new
// attacker.
void AutoFightAIMgr::StrikeBack(const ActorRef& attacker) {
    m_Attacker = attacker;
    m_StrikesBack = true;
    Switch(true, 0);
}

void AutoFightAIMgr::OnCleanupUserData(GameEvent, EventParameter*) {
    // Cleared directly, as SetIsSuspend(false) would also begin the delay.
    m_IsSuspend = false;
    SetAutoFight(false);
}

// The nodes listen to events while they run.
void AutoFightAIMgr::OnDestroyed() {
    // Stopped nodes remove their listeners without checking the event manager, so it is checked
    // here.
    if (m_FightBehavior && CoreEntry::gEventMgr()) m_FightBehavior->SetRunning(false);
}

void AutoFightAIMgr::Switch(bool value, int source) {
    if (value == m_AutoFight) return;
    m_AutoFight = value;
    if (value) {
        m_SuspendDelayCount = 0;
        // Reset before the start: the first search may already leave a target or an open query,
        // which a later reset would wipe out.
        m_FightBehavior->DoReset();
    }
    m_FightBehavior->SetRunning(value);
    // The first search may select somebody, and who hears of that may have switched it off and told so.
    if (value != m_AutoFight) return;
    EventParameterPtr about = EventParameter::Get(value ? 1 : 0);
    about->intParameter1 = source;
    Raise(GE_AUTO_FIGHT, about);
}

void AutoFightAIMgr::SetIsSuspend(bool value) {
    m_IsSuspend = value;
    if (value) {
        // Off and on again restarts a running tree from its reset state, and listeners hear both
        // changes. Switch, unlike SetAutoFight, leaves m_StrikesBack as it was. If the fight was
        // off, both calls do nothing.
        const bool wasOn = m_AutoFight;
        Switch(false, 0);
        Switch(wasOn, 0);
    } else {
        m_SuspendDelayCount = SuspendDelay;
    }
}

AutoFightAI::Settings& AutoFightAIMgr::Config() {
    if (!m_Config) ReloadConfig();
    return *m_Config;
}

void AutoFightAIMgr::ReloadConfig() { m_Config = AutoFightAI::Settings::LoadSettings(); }

bool AutoFightAIMgr::IsTouching() { return !engine::Input::Touches().empty(); }

void AutoFightAIMgr::FrameStep() {
    const engine::Time& time = engine::World::Current().time;
    if (IsTouching()) m_LastOPTime = time.real;
    if (!m_FightBehavior->Running() || m_IsSuspend) return;
    // With a delay of 1 and frames of 0.25 seconds, four frames only count down and the fifth
    // updates the tree.
    if (m_SuspendDelayCount > 0)
        m_SuspendDelayCount -= time.delta;
    else
        m_FightBehavior->DoUpdate();
}

void AutoFightAIMgr::Describe(engine::TypeBuilder<AutoFightAIMgr>& type) {
    type.Method<&AutoFightAIMgr::ReloadConfig>()
        .Method<&AutoFightAIMgr::MoorPhSetAuto>()
        .Method<&AutoFightAIMgr::IsTouching>()
        .Property<&AutoFightAIMgr::Config>()
        .Property<&AutoFightAIMgr::AutoFight, &AutoFightAIMgr::SetAutoFight>()
        .Property<&AutoFightAIMgr::IsSuspend, &AutoFightAIMgr::SetIsSuspend>()
        .Property<&AutoFightAIMgr::LastOPTime>()
        .Property<&AutoFightAIMgr::SuspendDelay>();
}

}  // namespace Orvex
