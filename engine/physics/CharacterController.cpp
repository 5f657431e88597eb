#include <algorithm>
#include <cmath>

#include "engine/core/Describe.h"
#include "engine/core/World.h"
#include "engine/physics/Space.h"

namespace engine {

namespace {

// Kept from everything, so that the next sweep doesn't start inside it.
constexpr float gap = 0.01f;

struct Obstacle final : btCollisionWorld::ClosestConvexResultCallback {
    Obstacle(const Collider::Part& self, Vec3 way)
        : ClosestConvexResultCallback({0, 0, 0}, {0, 0, 0}), self(self), way(ToBullet(way)) {}

    bool needsCollision(btBroadphaseProxy* proxy) const override {
        const Collider::Part& other = PartOf(proxy);
        return !other.collider.IsTrigger() && &other.Owner() != &self.Owner();
    }
    btScalar addSingleResult(btCollisionWorld::LocalConvexResult& result, bool inWorld) override {
        btVector3 normal = inWorld
                               ? result.m_hitNormalLocal
                               : result.m_hitCollisionObject->getWorldTransform().getBasis() * result.m_hitNormalLocal;
        // What it stands at but moves away from or along is no obstacle.
        if (normal.dot(way) >= -1e-4f * way.length()) return m_closestHitFraction;
        return ClosestConvexResultCallback::addSingleResult(result, inWorld);
    }

    const Collider::Part& self;
    btVector3 way;
};

}  // namespace

/// The way of a capsule's centre through the solid colliders.
struct CharacterController::Walk {
    const Collider::Part& part;
    Vec3 at;
    float steepest;  // upward part of a normal that can be stood on
    bool stands = false;
    bool isSteep = false;  // it stands on something, but too steep

    /// Goes straight on as far as it can. The normal of what stopped it, or zero.
    Vec3 Go(Vec3 way) {
        float length = glm::length(way);
        if (!(length > 1e-5f)) return Vec3(0);
        Obstacle obstacle(part, way);
        btTransform from(btQuaternion::getIdentity(), ToBullet(at)),
            to(btQuaternion::getIdentity(), ToBullet(at + way));
        part.space.world.convexSweepTest(part.Convex(), from, to, obstacle);
        if (!obstacle.hasHit()) {
            at += way;
            return Vec3(0);
        }
        at += way * std::max(obstacle.m_closestHitFraction - gap / length, 0.0f);
        return Normalized(FromBullet(obstacle.m_hitNormalWorld));
    }

    /// On the level, along the walls that it meets.
    void Slide(Vec3 way) {
        for (int turns = 0; turns < 4 && glm::length(way) > 1e-4f; ++turns) {
            Vec3 before = at, wall = Go(way);
            if (wall == Vec3(0)) return;
            way -= at - before;
            wall = Normalized(Vec3(wall.x, 0, wall.z));
            way -= wall * std::min(glm::dot(way, wall), 0.0f);
        }
    }

    /// Down by `fall`; onto ground that lies up to `step` lower when it stood before.
    void Sink(float fall, float step) {
        Vec3 before = at, ground = Go(-upAxis * (fall + step));
        stands = ground.y >= steepest;
        isSteep = ground != Vec3(0) && !stands;
        if (ground == Vec3(0)) at = before - upAxis * fall;
        if (!isSteep) return;
        Vec3 rest = -upAxis * std::max(fall - (before.y - at.y), 0.0f);
        Go(rest - ground * glm::dot(rest, ground));
    }
};

void CharacterController::Move(Vec3 way) {
    Node& node = GetNode();
    if (!GetPart() || !GetPart()->Convex()) return node.SetPosition(node.Position() + way);
    GetPart()->space.Sync();
    Vec3 offset = node.Rotation() * GetPart()->offset, level(way.x, 0, way.z);
    float rise = std::max(way.y, 0.0f), fall = std::max(-way.y, 0.0f);
    // Up a step, along, and down again. Where that ends on a slope too steep, the slope is a wall.
    for (float step : {m_step, 0.0f}) {
        Walk walk{*GetPart(), node.Position() + offset, std::cos(m_slope / degreesPerRadian)};
        float start = walk.at.y;
        walk.Go(upAxis * (rise + step));
        float raised = std::max(walk.at.y - start - rise, 0.0f);
        walk.Slide(level);
        walk.Sink(raised + fall, m_grounded && rise == 0 ? step : 0);
        if (walk.isSteep && step > 0 && level != Vec3(0)) continue;
        m_grounded = walk.stands;
        return node.SetPosition(walk.at - offset);
    }
}

void CharacterController::MoveWithGravity(Vec3 speed) {
    float seconds = World::Current().time.delta;
    m_fallSpeed -= Physics::GetSpace().world.getGravity().y() * seconds;
    Move(Vec3(speed.x, -m_fallSpeed, speed.z) * seconds);
    if (m_grounded) m_fallSpeed = 0;
}

void CharacterController::Describe(TypeBuilder<CharacterController>& type) {
    type.Base<Collider>()
        .Field<&CharacterController::m_radius>("radius")
        .Field<&CharacterController::m_height>("height")
        .Field<&CharacterController::m_step>("step")
        .Field<&CharacterController::m_slope>("slope")
        .Property<&CharacterController::Radius, &CharacterController::SetRadius>("radius")
        .Property<&CharacterController::Height, &CharacterController::SetHeight>("height")
        .Method<&CharacterController::Move>()
        .Method<&CharacterController::MoveWithGravity>();
}

}  // namespace engine
