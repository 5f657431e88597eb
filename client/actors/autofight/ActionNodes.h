#pragma once

#include <memory>
#include <vector>

#include "engine/core/Ref.h"

/// The small machine behind auto-fight: a tree of nodes that is ticked once a frame. A node runs between two writes of
/// its `Running`; its progress stays until it is reset.
namespace Orvex::AutoFightAI {

enum class BehaviorState : int { Stop, Running, Success, Failure };

class BaseActionNode : public engine::Object {
public:
    bool Running() const { return m_IsRunning; }
    virtual void SetRunning(bool value);
    virtual void DoReset() {}
    virtual BehaviorState DoUpdate() { return m_IsRunning ? BehaviorState::Running : BehaviorState::Stop; }

protected:
    virtual void DoStart() {}
    virtual void DoStop() {}
    /// How often the node was stopped. What a tick calls may stop it, and start it anew: then the rest of the tick is
    /// off.
    int Stops() const { return m_stops; }

    bool m_IsRunning = false;

private:
    int m_stops = 0;
};

class CompositeNode : public BaseActionNode {
public:
    using Nodes = std::vector<std::unique_ptr<BaseActionNode>>;

    void AddAction(std::unique_ptr<BaseActionNode> node) { m_Children.push_back(std::move(node)); }
    void RemoveAction(const BaseActionNode& node);
    const Nodes& Children() const { return m_Children; }
    void DoReset() override;

protected:
    Nodes m_Children;
};

enum class ParallelMode : int { And, Or };

/// All children at once.
class ParallelNode final : public CompositeNode {
public:
    void SetRunning(bool value) override;
    BehaviorState DoUpdate() override;

    ParallelMode Mode = ParallelMode::Or;
};

/// One child after the other, as long as they succeed.
class SequenceNode final : public CompositeNode {
public:
    void SetRunning(bool value) override;
    void DoReset() override;
    BehaviorState DoUpdate() override;

private:
    size_t m_Index = 0;
};

/// The same node again and again, whatever comes of it.
class RepeatNode final : public BaseActionNode {
public:
    /// A number below 1 repeats without end. The gap lies between two rounds, in seconds.
    RepeatNode(std::unique_ptr<BaseActionNode> node, int number, float gap);

    void SetRunning(bool value) override;
    void DoReset() override;
    BehaviorState DoUpdate() override;

    BaseActionNode* Target() const { return m_Target.get(); }
    void SetTarget(std::unique_ptr<BaseActionNode> node) { m_Target = std::move(node); }
    float GapTime() const { return m_GapTime; }
    void SetGapTime(float value);
    int Count() const { return m_Count; }
    float GapCount() const { return m_GapCount; }

    int Number;

private:
    bool IsEndless() const { return Number < 1; }
    void StartRound();

    std::unique_ptr<BaseActionNode> m_Target;
    int m_Count = 0;  // finished rounds
    float m_GapTime = 0, m_GapCount = 0;
};

class WaitNode final : public BaseActionNode {
public:
    explicit WaitNode(float duration) : Duration(duration) {}

    void DoReset() override { m_Count = 0; }
    BehaviorState DoUpdate() override;
    float Count() const { return m_Count; }

    float Duration;  // seconds

private:
    float m_Count = 0;
};

/// Counts seconds down by the frame's time, not below 0. True when that ends them.
bool RunsOut(float& seconds);

}  // namespace Orvex::AutoFightAI
