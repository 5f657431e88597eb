#pragma once

#include <memory>
#include <vector>

#include "client/actors/ActorRef.h"
#include "engine/core/Component.h"
#include "engine/math/Math.h"

namespace Orvex {

class IPathFinder;

enum class MoveStatus : int { Running, Pause, Stopped, PrepareStop };

/// Walks an actor along the ways of a path finder. Others order its moves through the actor.
class IMoveBase : public engine::Component {
public:
    using Vec2 = engine::Vec2;
    using Vec3 = engine::Vec3;

    IMoveBase();
    ~IMoveBase() override;

    /// Seconds between two reports of a move to the server.
    static constexpr float SyncPeriod = 0.2f;

    /// At the start of each of the actor's lives. Makes a path finder unless one was given.
    virtual void DoInit(CActorObject& actor);

    /// False when there is no way.
    virtual bool MovePosition(Vec3) { return false; }
    virtual void MoveDirection(Vec3) {}
    virtual void Stop() { SetStatus(MoveStatus::Stopped); }
    /// The points that the actor still has to reach.
    virtual std::vector<Vec3> GetRestPath() const { return {}; }
    virtual std::vector<Vec3> GetPath() const { return {}; }
    virtual float GetSpeed() const;

    /// Only while the actor runs.
    virtual void FaceTo(engine::SceneObject& target);
    virtual void FaceTo(Vec3 position);
    virtual void SendDirection2Server(engine::Quat) {}

    MoveStatus Status() const { return status; }
    /// Asks the actor to run or to stand. That can lead to the next move before the call returns.
    void SetStatus(MoveStatus value);

    bool IsCanArrived(Vec3 position) const { return !IsBlocked(position); }
    bool IsBlocked(Vec3 position) const;

    // In the server's units.

    /// Onto the ground there; the actor's state stays as it is.
    virtual void SetServerPosition(Vec2 position);
    void SetServerRotation(float rotation);
    void SetServerPositionAndRotation(Vec2 position, float rotation);
    Vec2 GetServerPosition() const;
    float GetServerRotation() const;
    void GetServerPositionAndRotation(Vec2& position, float& rotation) const;

    static float XZDistance(Vec3 v0, Vec3 v1) { return glm::length(XZProjector(v1 - v0)); }
    static float XZDistanceSqr(Vec3 v0, Vec3 v1) {
        Vec3 way = XZProjector(v1 - v0);
        return glm::dot(way, way);
    }
    static Vec3 XZProjector(Vec3 v) { return {v.x, 0, v.z}; }
    static void XZProjectorSelf(Vec3& v) { v.y = 0; }

    std::unique_ptr<IPathFinder> pathFinder;

    void FrameStep() override;
    void OnDisabled() override { status = MoveStatus::Stopped; }

protected:
    /// On the ground there, or at the height that it has where there is none.
    static Vec3 OnGround(Vec3 place);
    virtual void OnStatusChanged();
    /// Each frame while the actor walks.
    virtual void UpdateImpl(float) {}

    ActorRef actorObj;
    MoveStatus status = MoveStatus::Stopped;  // set directly where the actor's state must stay as it is
};

}  // namespace Orvex
