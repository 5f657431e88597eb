#pragma once

#include <btBulletDynamicsCommon.h>

#include <vector>

#include "engine/core/Node.h"
#include "engine/core/Ref.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"

/// What the sources of this folder share.
namespace engine {

inline btVector3 ToBullet(Vec3 v) { return {v.x, v.y, v.z}; }
inline btQuaternion ToBullet(Quat q) { return {q.x, q.y, q.z, q.w}; }
inline Vec3 FromBullet(const btVector3& v) { return {v.x(), v.y(), v.z()}; }
inline Quat FromBullet(const btQuaternion& q) { return {q.w(), q.x(), q.y(), q.z()}; }

/// An enabled collider in the space. It hears when its node moves, and takes the new pose over before the next query.
struct Collider::Part final : NodeWatcher {
    Part(Collider& collider, Physics::Space& space);
    ~Part();

    void OnMoved() override;
    /// Pose and shape as the node and the collider have them now.
    void Place();
    /// A new shape or another kind of body.
    void Rebuild();

    btRigidBody* Dynamic() const { return btRigidBody::upcast(object.get()); }
    /// Null for triangles.
    const btConvexShape* Convex() const {
        return shape && shape->isConvex() ? static_cast<const btConvexShape*>(shape.get()) : nullptr;
    }
    bool Touches(const Part* other) const;
    SceneObject& Owner() const { return collider.Owner(); }

    Collider& collider;
    Physics::Space& space;
    std::shared_ptr<btCollisionShape> shape;  // none: there is nothing to meet
    std::unique_ptr<btCollisionObject> object;
    Vec3 scale{1};
    Vec3 offset{0};              // of the centre, scaled
    std::vector<Part*> touched;  // where either is a trigger
    btTransform stepPose;        // at the last step
    bool wasStepped = false;
    bool hasMoved = false;   // since it was enabled
    bool isMoved = false;    // in the space's list of that name
    bool isChecked = false;  // likewise
    bool isWriting = false;  // the node's change comes from here

private:
    void TakePose();
    void MakeObject();
    void DropObject();
};

struct Physics::Space {
    Space();
    ~Space();

    /// Takes over the poses of what code has moved.
    void Sync() {
        if (!moved.empty()) PlaceMoved();
    }
    void Step(float seconds);

    btDefaultCollisionConfiguration configuration;
    btCollisionDispatcher dispatcher;
    btDbvtBroadphase broadphase;
    btSequentialImpulseConstraintSolver solver;
    btDiscreteDynamicsWorld world;

    std::vector<Collider::Part*> moved;
    std::vector<Collider::Part*> checked;  // contacts may have changed since the last step
    std::vector<Collider::Part*> bodies;   // those that physics moves

private:
    void PlaceMoved();
    void MoveBodies(float seconds);
    void ReportTriggers();
    /// True when it also looked along the way that the part has come.
    bool FindTouched(Collider::Part& part, std::vector<Collider::Part*>& found);
};

inline Collider::Part& PartOf(const btCollisionObject* object) {
    return *static_cast<Collider::Part*>(object->getUserPointer());
}
inline Collider::Part& PartOf(const btBroadphaseProxy* proxy) {
    return PartOf(static_cast<const btCollisionObject*>(proxy->m_clientObject));
}

/// Null when the mesh has no triangles.
std::shared_ptr<btCollisionShape> MeshShape(const AssetPtr<Mesh>& mesh, Vec3 scale);

/// Whether the two overlap where they are. One of them must be convex.
bool Overlap(const Collider::Part& a, const Collider::Part& b);
/// Tells the components of both objects.
void ReportContact(Collider& a, Collider& b, bool enters);

}  // namespace engine
