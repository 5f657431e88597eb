#pragma once

#include "client/actors/autofight/ActionNodes.h"
#include "client/core/GameEvent.h"

namespace Orvex {

class EventParameter;

namespace AutoFightAI {

/// Waits until the role's life is low.
class HPCheckNode final : public BaseActionNode {
public:
    void DoReset() override { m_HPSwitch = false; }
    BehaviorState DoUpdate() override { return m_HPSwitch ? BehaviorState::Success : BehaviorState::Running; }

protected:
    void DoStart() override;
    void DoStop() override;

private:
    void DoCheck();
    void OnHPChange(GameEvent, EventParameter*) { DoCheck(); }

    bool m_HPSwitch = false;
};

/// Looks for a potion in the bag, and may buy some.
class PotionCheckNode final : public BaseActionNode {
public:
    void DoReset() override { m_IsAvailable = m_IsRequestBuyItem = false; }
    BehaviorState DoUpdate() override;

protected:
    void DoStart() override;
    void DoStop() override;

private:
    void CheckItem();
    void OnBagChange(GameEvent, EventParameter*);

    bool m_IsAvailable = false;
    bool m_IsRequestBuyItem = false;  // on the way
    float m_BuyWaitCount = 0;         // seconds left for it
};

/// Drinks a potion once it has cooled down. Succeeds when the server agrees.
class UsePotionNode final : public BaseActionNode {
public:
    void DoReset() override;
    BehaviorState DoUpdate() override;

protected:
    void DoStart() override;
    void DoStop() override;

private:
    void TryUseItem();
    void OnUseItem(GameEvent ge, EventParameter* parameter);

    float m_CD = 0;                   // seconds until it may be used
    bool m_IsRequestUseItem = false;  // the server was asked
    int m_UseID = 0;                  // for this item
    float m_UseWaitCount = 0;         // seconds left for its answer
    bool m_UseSuccee = false;
};

}  // namespace AutoFightAI
}  // namespace Orvex
