/*
 * Gives colliders their Bullet shapes and their share of the physics space. Enabling one creates
 * its Part, disabling ends its contacts and deletes the Part, and a changed setting rebuilds it
 * through Rebuild, with MakeShape supplying the shape for a scale. The rest describes the types
 * and lets the triangles of unconvex mesh colliders be prepared by workers during loading.
 */
#include "engine/physics/Collider.h"

#include "engine/core/Describe.h"
#include "engine/core/Tree.h"
#include "engine/physics/MeshTriangles.h"
#include "engine/physics/Space.h"
#include "engine/render/Mesh.h"
#include "engine/resource/Resources.h"
#include "engine/resource/SceneText.h"

namespace engine {

Collider::Collider() = default;
// Defined here because unique_ptr needs the whole of Part to delete it, and the header merely
// declares it.
Collider::~Collider() = default;

void Collider::SetTrigger(bool trigger) { Set(m_trigger, trigger); }

void Collider::OnEnabled() { m_part = std::make_unique<Part>(*this, Physics::GetSpace()); }

void Collider::OnDisabled() {
    // Contacts are listed on both sides, so this part must leave the others' lists before it is
    // deleted. The reports come last, when GetPart is already null: they run components' code,
    // which may destroy further colliders, hence the Ref and its check.
    std::vector<Ref<Collider>> touched;
    for (Part* other : m_part->touched) {
        std::erase(other->touched, m_part.get());
        touched.push_back(other->collider);
    }
    m_part.reset();
    for (const Ref<Collider>& other : touched)
        if (other) ReportContact(*this, *other, false);
}

void Collider::Rebuild() {
    if (m_part) m_part->Rebuild();
}

std::shared_ptr<btCollisionShape> BoxCollider::MakeShape(Vec3 scale) const {
    // Bullet takes half the edges, and a mirroring scale must not make them negative: size 2 at
    // scale -3 gives 3.
    return std::make_shared<btBoxShape>(ToBullet(glm::abs(m_size * scale) * 0.5f));
}

std::shared_ptr<btCollisionShape> SphereCollider::MakeShape(Vec3 scale) const {
    scale = glm::abs(scale);
    // A ball can't be stretched, so the largest scale counts: radius 0.5 at (1, 2, -3) becomes
    // 1.5.
    return std::make_shared<btSphereShape>(m_radius * std::max({scale.x, scale.y, scale.z}));
}

namespace {

std::shared_ptr<btCollisionShape> MakeCapsule(float radius, float height, int axis, Vec3 scale) {
    scale = glm::abs(scale);
    float length = scale[axis];
    // Keeps the scale along the axis out of the radius.
    scale[axis] = 0;
    radius *= std::max({scale.x, scale.y, scale.z});
    // Bullet wants the length between the centres of the round ends. Radius 0.5 and height 2,
    // upright at scale (1, 3, 2), give radius 1 and 2 * 3 - 2 = 4. One too short for its radius
    // becomes a ball.
    float middle = std::max(height * length - 2 * radius, 0.0f);
    if (axis == 0) return std::make_shared<btCapsuleShapeX>(radius, middle);
    if (axis == 2) return std::make_shared<btCapsuleShapeZ>(radius, middle);
    return std::make_shared<btCapsuleShape>(radius, middle);
}

}  // namespace

std::shared_ptr<btCollisionShape> CapsuleCollider::MakeShape(Vec3 scale) const {
    // The axis is described as a plain field without a setter that checks it, and it serves as an
    // index into the scale.
    return MakeCapsule(m_radius, m_height, std::clamp(m_axis, 0, 2), scale);
}

std::shared_ptr<btCollisionShape> CharacterController::MakeShape(Vec3 scale) const {
    return MakeCapsule(m_radius, m_height, 1, scale);
}

std::shared_ptr<btCollisionShape> MeshCollider::MakeShape(Vec3 scale) const {
    if (!m_mesh) return nullptr;
    if (!m_convex) return MeshShape(m_mesh, scale);
    auto hull = std::make_shared<btConvexHullShape>();
    // With false the bounds aren't computed anew for every point, so recalcLocalAabb has to
    // follow, after setMargin because the bounds include the margin.
    for (Vec3 point : m_mesh->Data().positions) hull->addPoint(ToBullet(point * scale), false);
    if (hull->getNumPoints() == 0) return nullptr;
    hull->optimizeConvexHull();
    hull->setMargin(0.01f);
    hull->recalcLocalAabb();
    return hull;
}

// Counts the edges crossed by a ray from the point towards greater x; an odd number means inside.
// In a unit square at the origin, (0.5, 0.5) passes the edge at x = 1 but not the one at x = 0.
// Without points the loop doesn't run and the answer is false.
bool PolygonCollider::Contains(Vec2 worldPoint) const {
    bool inside = false;
    for (size_t i = 0, last = points.size() - 1; i < points.size(); last = i++) {
        Vec2 a(GetNode().ToWorld({points[i], 0})), b(GetNode().ToWorld({points[last], 0}));
        // An end exactly at the point's height counts as below, so a corner isn't counted twice,
        // and level edges never reach the division.
        if ((a.y > worldPoint.y) == (b.y > worldPoint.y)) continue;
        if (worldPoint.x < a.x + (b.x - a.x) * (worldPoint.y - a.y) / (b.y - a.y)) inside = !inside;
    }
    return inside;
}

void Collider::Describe(TypeBuilder<Collider>& type) {
    type.Field<&Collider::m_trigger>("trigger")
        .Field<&Collider::m_center>("center")
        .Property<&Collider::IsTrigger, &Collider::SetTrigger>("trigger")
        .Property<&Collider::Center, &Collider::SetCenter>("center");
}

void BoxCollider::Describe(TypeBuilder<BoxCollider>& type) {
    type.Base<Collider>().Field<&BoxCollider::m_size>("size").Property<&BoxCollider::Size, &BoxCollider::SetSize>(
        "size");
}

void SphereCollider::Describe(TypeBuilder<SphereCollider>& type) {
    type.Base<Collider>()
        .Field<&SphereCollider::m_radius>("radius")
        .Property<&SphereCollider::Radius, &SphereCollider::SetRadius>("radius");
}

void CapsuleCollider::Describe(TypeBuilder<CapsuleCollider>& type) {
    type.Base<Collider>()
        .Field<&CapsuleCollider::m_radius>("radius")
        .Field<&CapsuleCollider::m_height>("height")
        .Field<&CapsuleCollider::m_axis>("axis")
        .Property<&CapsuleCollider::Radius, &CapsuleCollider::SetRadius>("radius")
        .Property<&CapsuleCollider::Height, &CapsuleCollider::SetHeight>("height");
}

void MeshCollider::Describe(TypeBuilder<MeshCollider>& type) {
    type.Base<Collider>()
        .Field<&MeshCollider::m_mesh>("mesh")
        .Field<&MeshCollider::m_convex>("convex")
        .Property<&MeshCollider::Convex, &MeshCollider::SetConvex>("convex");
}

void PolygonCollider::Describe(TypeBuilder<PolygonCollider>& type) {
    type.Field<&PolygonCollider::points>().Method<&PolygonCollider::Contains>();
}

namespace {

/// The search trees of a large ground are built while the scene still loads.
void WarmUpGround(const AssetPtr<Mesh>& mesh, SmallSteps& steps) {
    // The captured mesh stays alive until the worker is done with it.
    if (mesh) steps.forWorkers.push_back([mesh, triangles = MeshTriangles::Of(*mesh)] { triangles->Build(*mesh); });
}

void WarmUpTemplate(const AssetPtr<Template>& made, SmallSteps& steps) {
    // Convex ones are left out, as their hull is made from the points and not from these
    // triangles.
    for (Node* node : made->Root().GetNode().All())
        for (auto* collider : node->Owner().GetAll<MeshCollider>())
            if (!collider->Convex()) WarmUpGround(collider->GetMesh(), steps);
}

void FindGrounds(const Json& json, const SceneText& scene, SmallSteps& steps) {
    if (!json.is_structured()) return;
    // False for arrays too, which are merely searched further. A missing "convex" therefore counts
    // as not convex, like the member's default.
    const auto is = [&](const char* key, const Json& value) { return json.contains(key) && json[key] == value; };
    if (is("type", "MeshCollider") && !is("convex", true) && json.contains("mesh") && json["mesh"].is_string()) {
        auto mesh = Resources::Current().LoadFor(*scene.source, json["mesh"].get<std::string>(), typeid(Mesh));
        WarmUpGround(std::static_pointer_cast<Mesh>(mesh), steps);
    }
    for (const Json& part : json) FindGrounds(part, scene, steps);
}

void WarmUpScene(const AssetPtr<SceneText>& scene, SmallSteps& steps) { FindGrounds(*scene->json, *scene, steps); }

}  // namespace

void RegisterPhysicsTypes() {
    RegisterTypes<Collider, BoxCollider, SphereCollider, CapsuleCollider, MeshCollider, CharacterController, Body,
                  PolygonCollider>();
    // The types are registered even without a world, but the warm-ups belong to the current
    // world's Resources.
    if (!World::Exists()) return;
    auto& resources = World::Current().Module<Resources>();
    resources.AddWarmUp<Template>(WarmUpTemplate);
    resources.AddWarmUp<SceneText>(WarmUpScene);
}

}  // namespace engine
