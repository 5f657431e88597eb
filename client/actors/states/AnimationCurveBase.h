#pragma once

#include <string>

#include "client/actors/ActorRef.h"
#include "engine/math/Curve.h"
#include "engine/math/Math.h"

namespace Orvex {

struct CurveMoveParam;

/// Moves an actor along the curves of a clip, stretched and turned so that they end where it is to go.
class AnimationCurveBase {
public:
    explicit AnimationCurveBase(CActorObject& actor);

    /// False when the clip has no curves. `uuid` names the move for SetExit.
    bool StartMove(const std::string& strClipName, engine::Vec3 dstPos, const CurveMoveParam* param, int uuid);
    bool MoveToPos(const std::string& strClipName, engine::Vec3 dstPos, bool bHitBack);
    void UpdateFrame();
    /// Ends the move of that id, or any.
    void SetExit(int uuid);
    void SetExit() { m_needMove = false; }
    void SetMoveState(bool move) { m_needMove = move; }
    bool IsMoving() const { return m_needMove; }
    engine::Vec3 GetPos(float t) const { return {m_curveX.At(t), m_curveY.At(t), m_curveZ.At(t)}; }
    /// Where the clip alone would lead; (0, 0, 0) without curves.
    engine::Vec3 GetCurveMoveEndPosition(const std::string& strClipName) const;

private:
    ActorRef m_actor;
    engine::Curve m_curveX, m_curveY, m_curveZ;  // in the world, over seconds
    double m_beginTime = 0;
    engine::Vec3 m_DeltaPos{0};  // what others moved the actor by meanwhile
    engine::Vec3 m_LastPos{0};
    engine::Vec3 m_MoveDestPos{0};
    bool m_needMove = false;
    int m_uuid = -1;
};

}  // namespace Orvex
