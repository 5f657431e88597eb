/*
 * Answers ray queries over Bullet's world and hooks the simulation into the frame. A query syncs
 * moved colliders, normalizes the direction, cuts the ray to the box around the space's objects
 * and has Bullet test only that section. Hits arrive as fractions of the section and become
 * distances from the ray's origin again in MakeHit. The static calls work on the space of the
 * current world's Physics module.
 */
#include "engine/physics/Physics.h"

#include <algorithm>

#include "engine/core/SceneObject.h"
#include "engine/physics/Space.h"

namespace engine {

namespace {

/// The part of a ray that lies in the space, as distances from its origin.
struct Section {
    float from = 0, to = 0;
    explicit operator bool() const { return from < to; }
};

// Narrows the section axis by axis, which also makes an unlimited ray finite. For a box from -10
// to 10 and a ray straight down from height 50, the vertical axis gives 39.9 to 60.1. A ray that
// misses ends with from not below to, which counts as false.
Section WithinSpace(const btBroadphaseInterface& broadphase, Vec3 origin, Vec3 direction, float length) {
    btVector3 low, high;
    broadphase.getBroadphaseAabb(low, high);
    Section section{0, length};
    for (int axis = 0; axis < 3; ++axis) {
        // Flat ground has no thickness of its own.
        float near = low[axis] - 0.1f - origin[axis], far = high[axis] + 0.1f - origin[axis];
        // A ray parallel to this pair of planes can't be divided by its direction: it either
        // misses the box or isn't limited by this axis.
        if (direction[axis] == 0) {
            if (near > 0 || far < 0) return {};
            continue;
        }
        near /= direction[axis];
        far /= direction[axis];
        section.from = std::max(section.from, std::min(near, far));
        section.to = std::min(section.to, std::max(near, far));
    }
    return section;
}

struct Found {
    const btCollisionObject* object;
    float part;
    btVector3 normal;
};

struct AnyRay : btCollisionWorld::RayResultCallback {
    explicit AnyRay(uint32_t layers) : layers(layers) {}
    bool needsCollision(btBroadphaseProxy* proxy) const override {
        // The layer is a bit number: layer 3 is met when the mask contains 8. The & 31 keeps the
        // shift within 32 bits.
        return layers & 1u << (PartOf(proxy).Owner().layer & 31);
    }
    static Found Take(const btCollisionWorld::LocalRayResult& result, bool inWorld) {
        const btMatrix3x3& basis = result.m_collisionObject->getWorldTransform().getBasis();
        // A normal given in the object's own space is turned into the world's.
        return {result.m_collisionObject, result.m_hitFraction,
                inWorld ? result.m_hitNormalLocal : basis * result.m_hitNormalLocal};
    }
    uint32_t layers;
};

struct NearestOnly final : AnyRay {
    using AnyRay::AnyRay;
    btScalar addSingleResult(btCollisionWorld::LocalRayResult& result, bool inWorld) override {
        m_collisionObject = result.m_collisionObject;
        nearest = Take(result, inWorld);
        // Storing the fraction shortens the ray for all further tests, so a later report can only
        // be nearer.
        return m_closestHitFraction = result.m_hitFraction;
    }
    Found nearest{};
};

struct NearestOfEach final : AnyRay {
    using AnyRay::AnyRay;
    btScalar addSingleResult(btCollisionWorld::LocalRayResult& result, bool inWorld) override {
        // Triangles of one mesh come one after the other, each nearer than the last.
        if (all.empty() || all.back().object != result.m_collisionObject) all.emplace_back();
        all.back() = Take(result, inWorld);
        // m_closestHitFraction stays at 1, so objects farther away are still reported. The
        // returned value only shortens the search among the triangles of the same mesh.
        return result.m_hitFraction;
    }
    std::vector<Found> all;
};

/// Casts and gives the section in which the hits' parts are counted.
Section Cast(AnyRay& ray, Vec3 origin, Vec3& direction, float length) {
    Physics::Space& space = Physics::GetSpace();
    space.Sync();
    // Written back to the caller, because MakeHit needs the unit direction to find the point.
    direction = Normalized(direction);
    if (direction == Vec3(0)) return {};
    Section section = WithinSpace(space.broadphase, origin, direction, length);
    if (section)
        space.world.rayTest(ToBullet(origin + direction * section.from), ToBullet(origin + direction * section.to),
                            ray);
    return section;
}

RayHit MakeHit(const Found& found, const Section& section, Vec3 origin, Vec3 direction) {
    // With a section from 39.9 to 60.1, a hit at 0.5 lies 39.9 + 20.2 * 0.5 = 50 units from the
    // origin.
    float distance = section.from + (section.to - section.from) * found.part;
    Collider::Part& part = PartOf(found.object);
    return {origin + direction * distance, Normalized(FromBullet(found.normal)), distance, &part.collider,
            &part.Owner()};
}

}  // namespace

Physics::Physics(World& world) : m_space(std::make_unique<Space>()) {
    world.AddStep(Stage::Physics, "physics", [this](float seconds) { m_space->Step(seconds); });
}

Physics::~Physics() = default;

Physics::Space& Physics::GetSpace() { return *World::Current().Module<Physics>().m_space; }

void Physics::Step(float seconds) { GetSpace().Step(seconds); }

std::optional<RayHit> Physics::Raycast(Vec3 origin, Vec3 direction, float length, uint32_t layers) {
    NearestOnly ray(layers);
    Section section = Cast(ray, origin, direction, length);
    if (!ray.nearest.object) return std::nullopt;
    return MakeHit(ray.nearest, section, origin, direction);
}

std::vector<RayHit> Physics::RaycastAll(Vec3 origin, Vec3 direction, float length, uint32_t layers) {
    NearestOfEach ray(layers);
    Section section = Cast(ray, origin, direction, length);
    // Bullet reports objects in the order in which it finds them, not by distance.
    std::sort(ray.all.begin(), ray.all.end(), [](const Found& a, const Found& b) { return a.part < b.part; });
    std::vector<RayHit> hits;
    for (const Found& found : ray.all) hits.push_back(MakeHit(found, section, origin, direction));
    return hits;
}

std::optional<RayHit> Physics::RaycastDown(Vec3 point, float above, float length, uint32_t layers) {
    // The distance counts from the raised start: with above = 2, a hit at the point itself reports
    // 2.
    return Raycast(point + upAxis * above, -upAxis, length, layers);
}

}  // namespace engine
