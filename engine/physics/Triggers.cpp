/*
 * Finds what triggers overlap and tells the components on both objects. Once per step
 * ReportTriggers goes through the checked parts, has FindTouched gather what each one meets, and
 * compares that with the part's touched list. The differences are collected first and applied
 * afterwards, because listeners may destroy or disable colliders. An entry in touched is added or
 * removed on both sides together.
 */
#include <BulletCollision/CollisionShapes/btTriangleShape.h>
#include <BulletCollision/NarrowPhaseCollision/btGjkEpa2.h>

#include <algorithm>
#include <utility>

#include "engine/core/SceneObject.h"
#include "engine/core/World.h"
#include "engine/physics/Space.h"

namespace engine {

namespace {

using Part = Collider::Part;

// What moved farther within one step has jumped and met nothing on its way.
constexpr float longestSweep = 20;

// Distance measures the shapes without their margins and gives false when these already overlap.
// Otherwise the gap must fit within both margins: with 0.04 each, a gap of up to 0.08 still
// counts.
bool Overlap(const btConvexShape& a, const btTransform& poseA, const btConvexShape& b, const btTransform& poseB) {
    btGjkEpaSolver2::sResults result;
    btVector3 guess = poseB.getOrigin() - poseA.getOrigin();
    return !btGjkEpaSolver2::Distance(&a, poseA, &b, poseB, guess, result) ||
           result.distance <= a.getMargin() + b.getMargin();
}

/// Looks for one triangle that the convex shape meets, in the triangles' space.
struct AnyTriangle final : btTriangleCallback {
    AnyTriangle(const btConvexShape& shape, const btTransform& pose) : shape(shape), pose(pose) {}

    void processTriangle(btVector3* corners, int, int) override {
        // Bullet can't be told to stop going through the triangles, so the rest are skipped after
        // the first match.
        if (found) return;
        btTriangleShape triangle(corners[0], corners[1], corners[2]);
        // Without a margin the triangle adds no thickness, and only that of the convex shape
        // counts.
        triangle.setMargin(0);
        found = Overlap(shape, pose, triangle, btTransform::getIdentity());
    }

    const btConvexShape& shape;
    btTransform pose;
    bool found = false;
};

bool CanTouch(const Part& a, const Part& b) {
    if (&a == &b || &a.Owner() == &b.Owner() || !a.object || !b.object) return false;
    if (!a.collider.IsTrigger() && !b.collider.IsTrigger()) return false;
    // A trigger that was placed on the scenery has not entered it.
    if (a.Convex() && b.Convex()) return true;
    // One side at least is made of triangles here: a convex part must have moved since it was
    // enabled, and two sets of triangles never touch.
    return a.Convex() ? a.hasMoved : b.Convex() && b.hasMoved;
}

// The broadphase compares boxes only, so each candidate still needs the exact test.
struct Neighbours final : btBroadphaseAabbCallback {
    bool process(const btBroadphaseProxy* proxy) override {
        Part& other = PartOf(proxy);
        if (CanTouch(part, other) && Overlap(part, other)) found.push_back(&other);
        return true;
    }
    Neighbours(const Part& part, std::vector<Part*>& found) : part(part), found(found) {}
    const Part& part;
    std::vector<Part*>& found;
};

struct Passed final : btCollisionWorld::ConvexResultCallback {
    bool needsCollision(btBroadphaseProxy* proxy) const override { return CanTouch(part, PartOf(proxy)); }
    btScalar addSingleResult(btCollisionWorld::LocalConvexResult& result, bool) override {
        Part* other = &PartOf(result.m_hitCollisionObject);
        // An object may be reported more than once, or be known from the test at the end pose
        // already.
        if (std::find(found.begin(), found.end(), other) == found.end()) found.push_back(other);
        // The full length is kept, so the sweep gathers everything on the way and not just the
        // first hit.
        return 1;
    }
    Passed(const Part& part, std::vector<Part*>& found) : part(part), found(found) {}
    const Part& part;
    std::vector<Part*>& found;
};

void Tell(Collider& collider, Collider& other, bool enters) {
    Ref<Collider> self = collider, with = other;
    // A copy, because a hook may add or remove components while the loop runs; a Ref to a
    // destroyed one is empty.
    std::vector<Ref<Component>> listeners(collider.Owner().Components().begin(), collider.Owner().Components().end());
    for (const Ref<Component>& listener : listeners) {
        if (!listener || !listener->IsCreated()) continue;
        if (!self || !with) return;
        Component& component = *listener;
        if (enters)
            World::Guarded(World::Hook{component, "OnTriggerEnter"}, [&] { component.OnTriggerEnter(*with); });
        else
            World::Guarded(World::Hook{component, "OnTriggerLeave"}, [&] { component.OnTriggerLeave(*with); });
    }
}

}  // namespace

bool Overlap(const Part& a, const Part& b) {
    // Puts the convex part first; the rest relies on that.
    if (!a.Convex()) return b.Convex() && Overlap(b, a);
    const btTransform &poseA = a.object->getWorldTransform(), &poseB = b.object->getWorldTransform();
    if (b.Convex()) return Overlap(*a.Convex(), poseA, *b.Convex(), poseB);
    // The convex shape is taken into the triangles' space, so the triangles can be tested as they
    // are stored.
    AnyTriangle any(*a.Convex(), poseB.inverseTimes(poseA));
    btVector3 from, to;
    any.shape.getAabb(any.pose, from, to);
    static_cast<const btConcaveShape*>(b.shape.get())->processAllTriangles(&any, from, to);
    return any.found;
}

void ReportContact(Collider& a, Collider& b, bool enters) {
    // The hooks of the first call may destroy either collider, so both are checked before the
    // second.
    Ref<Collider> first = a, second = b;
    Tell(a, b, enters);
    if (first && second) Tell(b, a, enters);
}

bool Physics::Space::FindTouched(Part& part, std::vector<Part*>& found) {
    found.clear();
    if (!part.object) return false;
    const btTransform& pose = part.object->getWorldTransform();
    btVector3 from, to;
    part.object->getCollisionShape()->getAabb(pose, from, to);
    // A part that wasn't there at the last step has no earlier pose to measure from. Only the
    // shift of the origin counts, not a turn.
    float way = part.wasStepped ? pose.getOrigin().distance(part.stepPose.getOrigin()) : 0;
    part.hasMoved |= way > 0;
    Neighbours neighbours(part, found);
    broadphase.aabbTest(from, to, neighbours);
    btVector3 size = to - from;
    // Small steps can't leap over anything.
    if (!part.Convex() || way > longestSweep || way <= size[size.minAxis()] * 0.5f) return false;
    // Reached only by a way of more than half the box's least side and at most longestSweep: with
    // a least side of 1, a way of 0.5 isn't swept and one of 0.6 is.
    Passed passed(part, found);
    world.convexSweepTest(part.Convex(), part.stepPose, pose, passed);
    return true;
}

void Physics::Space::ReportTriggers() {
    struct Change {
        Ref<Collider> a, b;
        bool enters;
    };
    std::vector<Change> changes;
    std::vector<Part*> found, passing;
    for (Part* part : std::exchange(checked, {})) {
        part->isChecked = false;
        // What was only passed is left behind at the next step.
        if (FindTouched(*part, found)) passing.push_back(part);
        for (Part* other : part->touched)
            if (std::find(found.begin(), found.end(), other) == found.end())
                changes.push_back({part->collider, other->collider, false});
        for (Part* other : found) {
            if (part->Touches(other)) continue;
            changes.push_back({part->collider, other->collider, true});
        }
        // Stored only after FindTouched, which measures the way from the previous pose.
        if (part->object) part->stepPose = part->object->getWorldTransform();
        part->wasStepped = part->object != nullptr;
    }
    // The flag must agree with the list, or TakePose would add the part a second time.
    for (Part* part : passing) part->isChecked = true;
    // Put in place before any listener runs, so that parts which listeners enable are appended for
    // the next step and not overwritten.
    checked = std::move(passing);
    for (const Change& change : changes) {
        Part* a = change.a ? change.a->GetPart() : nullptr;
        Part* b = change.b ? change.b->GetPart() : nullptr;
        // A listener may have switched one off, and both may have found the same.
        if (!a || !b || a->Touches(b) == change.enters) continue;
        if (change.enters) {
            a->touched.push_back(b);
            b->touched.push_back(a);
        } else {
            std::erase(a->touched, b);
            std::erase(b->touched, a);
        }
        // Told only after both lists are up to date, since a hook may destroy either part.
        ReportContact(a->collider, b->collider, change.enters);
    }
}

}  // namespace engine
