#pragma once

#include "client/actors/ActorRef.h"
#include "client/actors/autofight/ActionNodes.h"
#include "client/core/GameEvent.h"
#include "engine/core/WorldValue.h"
#include "engine/math/Math.h"

namespace Orvex {

class CPlayerObject;
class EventParameter;

namespace AutoFightAI {

/// Finds where the player is to fight next: back at the quest, at the nearest enemy, or in a dungeon where the server
/// knows of monsters. Succeeds once there is a place.
class FindTargetNode final : public BaseActionNode {
public:
    using Vec3 = engine::Vec3;

    static bool IsInDungeon();
    /// Where the current map's monsters appear, the nearest first.
    static std::vector<Vec3> GetSortedEntList(Vec3 position);
    Vec3 GetTargetPosition() const { return m_TargetPosition; }

    void DoReset() override;
    BehaviorState DoUpdate() override;

    inline static engine::WorldValue<bool> WildQuery = false;  // asks the server outside of dungeons too
    inline static engine::WorldValue<float> FindGap = 1;       // seconds between two searches in vain

protected:
    void DoStart() override;
    void DoStop() override;

private:
    void TryFindTarget();
    void FindTarget();
    /// Back to the quest's monsters when the player has left them.
    bool ReturnToTask(const CPlayerObject& player);
    void FindTargetByScreen(CPlayerObject& player);
    void FindTargetByMap(CPlayerObject& player);
    bool HasLivingTarget() const;
    void Take(CActorObject& target);
    void QueryNext(Vec3 from);
    void OnQueryPositoin(GameEvent ge, EventParameter* parameter);

    int SCREEN_SEARCH_RADIUS = 15, MAP_SEARCH_RADIUS = 100;
    Vec3 m_TargetPosition{0};
    bool m_IsHaveTarget = false;
    ActorRef m_curTarget;
    float m_FindGapCount = 0;         // seconds until the next search
    bool m_IsRequestPositon = false;  // the server was asked
    float m_QueryWaitCount = 0;       // seconds left for its answer
    std::vector<Vec3> m_QueryList;    // places to ask about
    size_t m_QueryIndex = 0;
};

}  // namespace AutoFightAI
}  // namespace Orvex
