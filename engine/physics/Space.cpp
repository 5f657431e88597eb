/*
 * Sets up the Bullet world, makes the shapes of mesh colliders and runs the steps. A step first
 * takes over what code has moved, then simulates and writes the poses back into the nodes, and
 * reports triggers last, when all poses are final.
 */
#include "engine/physics/Space.h"

#include <BulletCollision/CollisionShapes/btScaledBvhTriangleMeshShape.h>

#include <algorithm>
#include <utility>

#include "engine/core/SceneObject.h"
#include "engine/physics/MeshTriangles.h"

namespace engine {

namespace {

// The library's own start sizes take megabytes; it grows beyond these when it must.
btDefaultCollisionConstructionInfo SmallStart() {
    btDefaultCollisionConstructionInfo sizes;
    sizes.m_defaultMaxPersistentManifoldPoolSize = 256;
    sizes.m_defaultMaxCollisionAlgorithmPoolSize = 256;
    return sizes;
}

}  // namespace

Physics::Space::Space()
    : configuration(SmallStart()),
      dispatcher(&configuration),
      world(&dispatcher, &broadphase, &solver, &configuration) {
    world.setGravity({0, -9.81f, 0});
    world.setForceUpdateAllAabbs(false);
}

Physics::Space::~Space() = default;

std::shared_ptr<btCollisionShape> MeshShape(const AssetPtr<Mesh>& mesh, Vec3 scale) {
    auto triangles = MeshTriangles::Of(*mesh);
    btBvhTriangleMeshShape* shape = triangles->Build(*mesh);
    if (!shape) return nullptr;
    // This pointer leads to the shape but shares ownership of the triangles, so it keeps points
    // and tree alive.
    if (scale == Vec3(1)) return {triangles, shape};
    auto* scaled = new btScaledBvhTriangleMeshShape(shape, ToBullet(scale));
    // The deleter holds the triangles, because the scaled shape only refers to theirs.
    return {scaled, [triangles](btCollisionShape* shape) { delete shape; }};
}

void Physics::Space::PlaceMoved() {
    for (size_t i = 0; i < moved.size(); ++i) {
        // Cleared before Place, so that a move reported meanwhile is queued again; the loop goes
        // by index and reaches such additions too.
        moved[i]->isMoved = false;
        moved[i]->Place();
    }
    moved.clear();
}

void Physics::Space::Step(float seconds) {
    Sync();
    MoveBodies(seconds);
    ReportTriggers();
}

void Physics::Space::MoveBodies(float seconds) {
    auto isAwake = [](Collider::Part* part) { return part->object->isActive(); };
    if (std::none_of(bodies.begin(), bodies.end(), isAwake)) return;
    // With 0 substeps Bullet simulates the given time in one piece instead of cutting it into
    // fixed steps.
    world.stepSimulation(seconds, 0);
    for (Collider::Part* part : bodies) {
        if (!isAwake(part)) continue;
        const btTransform& pose = part->object->getWorldTransform();
        Quat rotation = FromBullet(pose.getRotation());
        Node& node = part->collider.GetNode();
        part->isWriting = true;
        node.SetRotation(rotation);
        // Undoes the offset of TakePose: an unturned body at (0, 5, 0) with offset (0, 2, 0) puts
        // the node at (0, 3, 0).
        node.SetPosition(FromBullet(pose.getOrigin()) - rotation * part->offset);
        // Only a pose that was read reports its next change, so it is read while isWriting still
        // holds.
        node.World();
        part->isWriting = false;
        if (!std::exchange(part->isChecked, true)) checked.push_back(part);
    }
    // What hangs on them has moved along.
    Sync();
}

}  // namespace engine
