/*
 * Runs the behaviour tree of auto-fight. Starting and stopping go down from parent to child
 * through SetRunning, while results come back up from DoUpdate. Progress such as an index or a
 * count is apart from running and is cleared only by DoReset, so a fresh round needs a reset and
 * then a start.
 */
#include "client/actors/autofight/ActionNodes.h"

#include <algorithm>

#include "engine/core/World.h"

namespace Orvex::AutoFightAI {

bool RunsOut(float& seconds) {
    seconds -= engine::World::Current().time.delta;
    if (seconds > 0) return false;
    seconds = 0;
    return true;
}

// Writing the value it already has does nothing, so DoStart and DoStop run only on a change.
void BaseActionNode::SetRunning(bool value) {
    if (value == m_IsRunning) return;
    m_IsRunning = value;
    if (value) return DoStart();
    ++m_stops;
    DoStop();
}

void CompositeNode::RemoveAction(const BaseActionNode& node) {
    auto found = std::ranges::find(m_Children, &node, &std::unique_ptr<BaseActionNode>::get);
    if (found != m_Children.end()) m_Children.erase(found);
}

void CompositeNode::DoReset() {
    for (auto& child : m_Children) child->DoReset();
}

// The value goes to the children on every write, also when it is the same, and neither DoStart nor
// Stops takes part.
void ParallelNode::SetRunning(bool value) {
    m_IsRunning = value;
    for (auto& child : m_Children) child->SetRunning(value);
}

BehaviorState ParallelNode::DoUpdate() {
    int succeeded = 0, failed = 0;
    bool isRunning = false;
    for (auto& child : m_Children) {
        if (!child->Running()) continue;
        const BehaviorState result = child->DoUpdate();
        isRunning |= result == BehaviorState::Running;
        succeeded += result == BehaviorState::Success;
        failed += result == BehaviorState::Failure;
    }
    // One running child outweighs the rest. After that, one success beside one failure is Success
    // for Or and Failure for And.
    if (isRunning) return BehaviorState::Running;
    if (!succeeded && !failed) return BehaviorState::Stop;
    const bool isGood = Mode == ParallelMode::And ? !failed : succeeded > 0;
    return isGood ? BehaviorState::Success : BehaviorState::Failure;
}

void SequenceNode::SetRunning(bool value) {
    BaseActionNode::SetRunning(value);
    // A start begins at the first child whatever m_Index says, hence the reset before it.
    for (size_t i = 0; i < m_Children.size(); ++i) m_Children[i]->SetRunning(value && i == 0);
}

void SequenceNode::DoReset() {
    CompositeNode::DoReset();
    m_Index = 0;
}

BehaviorState SequenceNode::DoUpdate() {
    if (m_Index >= m_Children.size()) return BehaviorState::Stop;
    BaseActionNode& child = *m_Children[m_Index];
    const int stops = Stops();
    const BehaviorState result = child.DoUpdate();
    // The child's tick may have stopped this sequence, even started it anew. Moving m_Index on
    // would then spoil the new run.
    if (stops != Stops()) return BehaviorState::Stop;
    if (result != BehaviorState::Success) return result;
    child.SetRunning(false);
    if (stops != Stops()) return BehaviorState::Stop;
    if (++m_Index == m_Children.size()) return BehaviorState::Success;
    m_Children[m_Index]->SetRunning(true);
    return BehaviorState::Running;
}

RepeatNode::RepeatNode(std::unique_ptr<BaseActionNode> node, int number, float gap)
    : Number(number), m_Target(std::move(node)) {
    SetGapTime(gap);
}

void RepeatNode::SetGapTime(float value) { m_GapTime = std::max(value, 0.0f); }

void RepeatNode::SetRunning(bool value) {
    BaseActionNode::SetRunning(value);
    if (m_Target) m_Target->SetRunning(value);
}

// A gap goes on over it.
void RepeatNode::DoReset() {
    m_Count = 0;
    if (m_Target) m_Target->DoReset();
}

// Reset before start: AttackTargetNode, for one, finds its target in DoStart and drops it in
// DoReset.
void RepeatNode::StartRound() {
    m_Target->DoReset();
    m_Target->SetRunning(true);
}

BehaviorState RepeatNode::DoUpdate() {
    if (!m_Target) return BehaviorState::Stop;
    // Asked before Running, because the target is stopped during a gap.
    if (m_GapCount > 0) {
        if (RunsOut(m_GapCount)) StartRound();
        return BehaviorState::Running;
    }
    if (!m_Target->Running()) return BehaviorState::Stop;
    const int stops = Stops();
    const BehaviorState result = m_Target->DoUpdate();
    if (stops != Stops()) return BehaviorState::Stop;
    if (result == BehaviorState::Running) return result;
    m_Target->SetRunning(false);
    if (stops != Stops()) return BehaviorState::Stop;
    // Failure and Stop end a round as well as Success does.
    ++m_Count;
    if (!IsEndless() && m_Count >= Number) return BehaviorState::Stop;
    if (m_GapTime > 0)
        m_GapCount = m_GapTime;
    else
        StartRound();
    return BehaviorState::Running;
}

BehaviorState WaitNode::DoUpdate() {
    m_Count += engine::World::Current().time.delta;
    return m_Count >= Duration ? BehaviorState::Success : BehaviorState::Running;
}

}  // namespace Orvex::AutoFightAI
