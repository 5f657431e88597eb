/*
 * Carries a Body's settings over to the Bullet body of its object's collider. That body is looked
 * up anew in each call, and where there is none the members still take the new values. A changed
 * mass or kinematic state rebuilds the collider's part, while gravity, forces and sleep act on the
 * live body.
 */
#include "engine/core/Describe.h"
#include "engine/physics/Space.h"

namespace engine {

namespace {

/// None while the body is kinematic, disabled or without a collider.
btRigidBody* BodyOf(const Body& body) {
    auto* collider = body.Owner().Get<Collider>();
    return collider && collider->GetPart() && collider->GetPart()->object ? collider->GetPart()->Dynamic() : nullptr;
}

}  // namespace

void Body::Rebuild() {
    auto* collider = Owner().Get<Collider>();
    if (!collider || !collider->GetPart()) return;
    // Has to be read before the rebuild, as IsAsleep asks the live body; Sleep then acts on the
    // one that is there afterwards.
    bool asleep = IsAsleep();
    collider->GetPart()->Rebuild();
    if (asleep) Sleep();
}

void Body::SetKinematic(bool kinematic) {
    if (m_kinematic == kinematic) return;
    m_kinematic = kinematic;
    Rebuild();
}

void Body::SetGravity(bool gravity) {
    m_gravity = gravity;
    if (btRigidBody* body = BodyOf(*this))
        body->setGravity(gravity ? Physics::GetSpace().world.getGravity() : btVector3(0, 0, 0));
}

void Body::SetMass(float mass) {
    if (m_mass == mass) return;
    m_mass = mass;
    Rebuild();
}

void Body::AddForce(Vec3 force) {
    btRigidBody* body = BodyOf(*this);
    if (!body) return;
    // Bullet doesn't move a sleeping body, and applyCentralForce alone wouldn't wake it.
    Wake();
    body->applyCentralForce(ToBullet(force));
}

Vec3 Body::Velocity() const {
    btRigidBody* body = BodyOf(*this);
    return body ? FromBullet(body->getLinearVelocity()) : Vec3(0);
}

void Body::Sleep() {
    m_asleep = true;
    btRigidBody* body = BodyOf(*this);
    if (!body) return;
    body->clearForces();
    body->setLinearVelocity({0, 0, 0});
    body->setAngularVelocity({0, 0, 0});
    body->forceActivationState(ISLAND_SLEEPING);
}

void Body::Wake() {
    m_asleep = false;
    if (btRigidBody* body = BodyOf(*this)) body->activate(true);
}

bool Body::IsAsleep() const {
    btRigidBody* body = BodyOf(*this);
    // Bullet puts bodies to sleep and wakes them without touching m_asleep, so the flag only
    // answers where there is no body.
    return body ? !body->isActive() : m_asleep;
}

void Body::Describe(TypeBuilder<Body>& type) {
    type.Field<&Body::m_kinematic>("kinematic")
        .Field<&Body::m_gravity>("gravity")
        .Field<&Body::m_mass>("mass")
        .Property<&Body::IsKinematic, &Body::SetKinematic>("kinematic")
        .Property<&Body::HasGravity, &Body::SetGravity>("gravity")
        .Property<&Body::Mass, &Body::SetMass>("mass")
        .Method<&Body::AddForce>()
        .Method<&Body::Sleep>()
        .Method<&Body::Wake>();
}

}  // namespace engine
