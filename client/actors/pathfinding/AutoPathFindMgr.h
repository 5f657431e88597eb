#pragma once

#include "client/core/EventParameter.h"
#include "client/core/GameEvent.h"
#include "engine/core/Component.h"
#include "engine/lua/Script.h"
#include "engine/math/Math.h"

namespace Orvex {

class CPlayerObject;

/// Sends the local player to a place on any map and tells the script when it is there.
class AutoPathFindMgr final : public engine::Component {
public:
    using Vec3 = engine::Vec3;
    /// 0: arrived, 1: stopped on the way. Then the data that the move was given.
    using FinishAction = engine::lua::Function<void(int finishType, EventParameter* extendData)>;

    /// Map 0 is the current one. Of the extra data its whole numbers and its text are kept; the caller must not use it
    /// any more. It counts as arrived within `distance`. False while a teleport is under way.
    bool AutoMoveToPos(Vec3 targetPos, int mapId, FinishAction action, EventParameter* extendData, float distance);
    /// The same by a teleport.
    bool AutoFlyToPos(Vec3 targetPos, int mapId, FinishAction action, EventParameter* extendData, float distance);
    /// Short of `pos` by `r` on each axis, on the side of `from`.
    static Vec3 GetNearPoint(Vec3 from, Vec3 pos, float r);
    void Finish(int finishType);
    /// The player can't set out. The script hears of it in the next frame: one that tries again at once would never
    /// end.
    void OnRefused() { m_isRefused = true; }
    /// The player has another body and is about to walk on in it: that the old one has ended is no stop.
    void OnNewBody() { m_LastPathFindState = false; }

    void OnCreated() override;
    void FrameStep() override;
    static void Describe(engine::TypeBuilder<AutoPathFindMgr>& type);

private:
    /// Takes the order. The point where the way leads.
    Vec3 Begin(CPlayerObject& player, Vec3 targetPos, int mapId, FinishAction action, EventParameter* extendData,
               float distance);
    void OnPathFindStateChange(GameEvent, EventParameter*);
    void OnCleanupUserData(GameEvent, EventParameter*);
    bool IsThere(float distance) const;

    bool m_IsAutoFinding = false, m_isRefused = false;
    float m_stood = 0;  // seconds at a portal
    int m_TargetMapId = 0;
    Vec3 m_TargetPos{0};
    FinishAction m_Action;
    EventParameterPtr m_ExtendData;
    bool m_LastPathFindState = false;  // the player walked by itself
    float m_Distance = 1.5f;
};

}  // namespace Orvex
