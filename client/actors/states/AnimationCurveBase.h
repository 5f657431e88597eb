#pragma once

#include <optional>
#include <string>

#include "client/actors/ActorRef.h"
#include "engine/math/Curve.h"
#include "engine/math/Math.h"

namespace Orvex {

struct CurveData;
struct CurveMoveParam;

/// Places in the world, over seconds.
struct CurvePath {
    engine::Curve x, y, z;
};

/// The way of the clip's body, stretched and turned so that it leads from the place to the goal. None when the clip's
/// curves don't fit together.
std::optional<CurvePath> BendToGoal(const CurveData& clip, engine::Vec3 place, engine::Quat facing, engine::Vec3 goal);

/// Moves an actor along the curves of a clip, stretched and turned so that they end where it is to go.
class AnimationCurveBase {
public:
    explicit AnimationCurveBase(CActorObject& actor);

    /// False when the clip has no curves. `uuid` names the move for SetExit.
    bool StartMove(const std::string& strClipName, engine::Vec3 dstPos, const CurveMoveParam* param, int uuid);
    bool MoveToPos(const std::string& strClipName, engine::Vec3 dstPos, bool bHitBack);
    void UpdateFrame();
    void SetExit(int uuid);
    /// Whatever move it is: the next frame puts the actor at its end.
    void SetExit() { m_beginTime = 0; }
    void SetMoveState(bool move) { m_needMove = move; }
    bool IsMoving() const { return m_needMove; }
    engine::Vec3 GetPos(float t) const { return {m_path.x.At(t), m_path.y.At(t), m_path.z.At(t)}; }
    /// Where the clip alone would lead; (0, 0, 0) without curves.
    engine::Vec3 GetCurveMoveEndPosition(const std::string& strClipName) const;

private:
    ActorRef m_actor;
    CurvePath m_path;
    double m_beginTime = 0;
    engine::Vec3 m_DeltaPos{0};  // what others moved the actor by meanwhile
    engine::Vec3 m_LastPos{0};
    engine::Vec3 m_MoveDestPos{0};
    bool m_needMove = false;
    int m_uuid = -1;
};

}  // namespace Orvex
