/*
 * Keeps one Bullet object in step with one collider. A move of the node only queues the part;
 * Place takes the pose over later, or rebuilds everything when the world scale differs, since
 * shape and offset have the scale worked in. Rebuild ends in either a plain collision object,
 * which the simulation doesn't move, or a rigid body, which it does.
 */
#include <algorithm>
#include <utility>

#include "engine/core/Log.h"
#include "engine/core/SceneObject.h"
#include "engine/physics/Space.h"

namespace engine {

namespace {

// Pairs are only looked for where one of the two is moved by physics; triggers are told apart by the steps.
enum Group { Solid = 1, Moving = 2, Trigger = 4 };

}  // namespace

Collider::Part::Part(Collider& collider, Physics::Space& space) : collider(collider), space(space) {
    collider.GetNode().AddWatcher(*this);
    Rebuild();
}

Collider::Part::~Part() {
    collider.GetNode().RemoveWatcher(*this);
    DropObject();
    std::erase(space.moved, this);
    std::erase(space.checked, this);
}

void Collider::Part::OnMoved() {
    // MoveBodies sets isWriting while it writes a simulated pose into the node; without that test
    // the write would queue the part and place the body anew.
    if (isMoved || isWriting) return;
    isMoved = true;
    space.moved.push_back(this);
}

bool Collider::Part::Touches(const Part* other) const {
    return std::find(touched.begin(), touched.end(), other) != touched.end();
}

void Collider::Part::Rebuild() {
    // The old object points at the old shape, so it leaves the world before the shape is replaced.
    DropObject();
    scale = collider.GetNode().WorldScale();
    offset = collider.m_center * scale;
    shape = collider.MakeShape(scale);
    if (shape) MakeObject();
    TakePose();
}

void Collider::Part::MakeObject() {
    Body* body = Owner().Get<Body>();
    // Only the first collider of an object can become its rigid body; the others stay plain
    // objects.
    bool isFirst = Owner().Get<Collider>() == &collider;
    bool moves = isFirst && body && body->IsActiveAndEnabled() && !body->IsKinematic() && !collider.IsTrigger();
    if (moves && !shape->isConvex()) {
        log::Warning(collider.Component::Describe() + ": physics can't move triangles; make it convex");
        moves = false;
    }
    if (!moves) {
        object = std::make_unique<btCollisionObject>();
        object->setCollisionShape(shape.get());
        object->setUserPointer(this);
        bool pushes = body && body->IsActiveAndEnabled();
        if (pushes) object->setCollisionFlags(btCollisionObject::CF_KINEMATIC_OBJECT);
        object->forceActivationState(pushes ? DISABLE_DEACTIVATION : ISLAND_SLEEPING);
        space.world.addCollisionObject(object.get(), collider.IsTrigger() ? Trigger : Solid,
                                       collider.IsTrigger() ? 0 : Moving);
        return;
    }
    float mass = std::max(body->Mass(), 0.001f);  // without any it would stand still
    btVector3 inertia(0, 0, 0);
    shape->calculateLocalInertia(mass, inertia);
    auto rigid = std::make_unique<btRigidBody>(mass, nullptr, shape.get(), inertia);
    rigid->setUserPointer(this);
    space.world.addRigidBody(rigid.get(), Moving, Solid | Moving);
    // This comes after addRigidBody, which gives the body the world's gravity. The flag keeps a
    // later change of the world's gravity from overwriting it.
    rigid->setFlags(rigid->getFlags() | BT_DISABLE_WORLD_GRAVITY);
    rigid->setGravity(body->HasGravity() ? space.world.getGravity() : btVector3(0, 0, 0));
    object = std::move(rigid);
    space.bodies.push_back(this);
}

void Collider::Part::DropObject() {
    if (!object) return;
    if (btRigidBody* rigid = Dynamic()) {
        space.world.removeRigidBody(rigid);
        std::erase(space.bodies, this);
    } else {
        space.world.removeCollisionObject(object.get());
    }
    object.reset();
}

void Collider::Part::Place() {
    if (collider.GetNode().WorldScale() != scale) return Rebuild();
    TakePose();
    if (object && Dynamic()) object->activate();
}

void Collider::Part::TakePose() {
    // Read also where there is no shape: only a pose that was read reports its next change.
    Node& node = collider.GetNode();
    Quat rotation = node.Rotation();
    // The offset turns with the node: a centre of (0, 1, 0) at scale 2 gives (0, 2, 0), and half a
    // turn about x puts the shape 2 units below the node.
    btTransform pose(ToBullet(rotation), ToBullet(node.Position() + rotation * offset));
    if (!std::exchange(isChecked, true)) space.checked.push_back(this);
    if (!object) return;
    object->setWorldTransform(pose);
    object->setInterpolationWorldTransform(pose);
    // The world doesn't refresh the boxes of sleeping objects by itself, so without this rays
    // would look for them at the old place.
    space.world.updateSingleAabb(object.get());
}

}  // namespace engine
