#include "engine/physics/Space.h"

#include <BulletCollision/CollisionShapes/btScaledBvhTriangleMeshShape.h>

#include <algorithm>
#include <utility>

#include "engine/core/SceneObject.h"
#include "engine/render/Mesh.h"

namespace engine {

/// A mesh's triangles with the tree over them, shared by its colliders.
struct Physics::Space::Triangles {
    explicit Triangles(const Mesh& mesh) : points(mesh.Data().positions) {
        for (auto& part : mesh.Data().parts) indices.insert(indices.end(), part.begin(), part.end());
        btIndexedMesh all;
        all.m_numTriangles = static_cast<int>(indices.size() / 3);
        all.m_triangleIndexBase = reinterpret_cast<const unsigned char*>(indices.data());
        all.m_triangleIndexStride = 3 * sizeof(uint32_t);
        all.m_numVertices = static_cast<int>(points.size());
        all.m_vertexBase = reinterpret_cast<const unsigned char*>(points.data());
        all.m_vertexStride = sizeof(Vec3);
        list.addIndexedMesh(all);
        if (all.m_numTriangles) shape = std::make_unique<btBvhTriangleMeshShape>(&list, true);
    }

    std::vector<Vec3> points;
    std::vector<uint32_t> indices;
    btTriangleIndexVertexArray list;
    std::unique_ptr<btBvhTriangleMeshShape> shape;  // none without triangles
};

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

std::shared_ptr<btCollisionShape> Physics::Space::MeshShape(const AssetPtr<Mesh>& mesh, Vec3 scale) {
    auto triangles = m_triangles[mesh.get()].lock();
    if (!triangles) {
        std::erase_if(m_triangles, [](auto& entry) { return entry.second.expired(); });
        triangles = std::make_shared<Triangles>(*mesh);
        m_triangles[mesh.get()] = triangles;
    }
    if (!triangles->shape) return nullptr;
    if (scale == Vec3(1)) return {triangles, triangles->shape.get()};
    auto* scaled = new btScaledBvhTriangleMeshShape(triangles->shape.get(), ToBullet(scale));
    return {scaled, [triangles](btCollisionShape* shape) { delete shape; }};
}

void Physics::Space::PlaceMoved() {
    for (size_t i = 0; i < moved.size(); ++i) {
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
    world.stepSimulation(seconds, 0);
    for (Collider::Part* part : bodies) {
        if (!isAwake(part)) continue;
        const btTransform& pose = part->object->getWorldTransform();
        Quat rotation = FromBullet(pose.getRotation());
        Node& node = part->collider.GetNode();
        part->isWriting = true;
        node.SetRotation(rotation);
        node.SetPosition(FromBullet(pose.getOrigin()) - rotation * part->offset);
        node.World();
        part->isWriting = false;
        if (!std::exchange(part->isChecked, true)) checked.push_back(part);
    }
    // What hangs on them has moved along.
    Sync();
}

}  // namespace engine
