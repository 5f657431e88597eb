#pragma once

#include <deque>

#include "client/actors/movement/IMoveBase.h"

namespace Orvex {

/// What the movers have in common that this client steers itself: they walk from corner to corner of a path.
class CornerMove : public IMoveBase {
public:
    void DoInit(CActorObject& actor) override;

protected:
    /// Looks for a way, and makes its first corner the destination. False without one: everything stays as it was.
    bool TakePath(Vec3 destination);
    /// One step along the corners, which ends the walk behind the last one. `isLevel`: slopes take no speed.
    void Walk(float step, bool isLevel);
    /// Something else has moved the actor since its last step: it has to look for its way from there.
    bool IsPushed() const;
    /// The next corner has become the destination.
    virtual void OnCorner() {}

    std::deque<Vec3> pointList;  // corners behind the destination
    Vec3 currentDestination{0};

private:
    std::vector<Vec3> FindWay(Vec3 from, Vec3 to) const;
    /// What is left of the path, for a goal at its end or close by; nothing where it doesn't lead there.
    std::vector<Vec3> RestOfPath(Vec3 goal) const;
    void TakeCorner();

    Vec3 m_reached{0};  // by the last step
    int m_foundIn = 0;  // the state of the grid for which the path was found
};

/// Moves a robot.
class LocalPlayerMove final : public CornerMove {
public:
    bool MovePosition(Vec3 destination) override;
    void Stop() override;

protected:
    void UpdateImpl(float deltaTime) override { Walk(GetSpeed() * deltaTime, false); }
};

}  // namespace Orvex
