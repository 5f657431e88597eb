/*
 * Keeps a mesh of two triangles between two corner points and gives it to the renderer of its
 * object. The corners and the flag may be set before OnStart, which then applies them. After that
 * SetZonePoint rebuilds the mesh, while a colour written to the field shows only from the next
 * build.
 */
#include "client/actors/pathfinding/RectangleZone.h"

#include <utility>

#include "engine/core/Describe.h"
#include "engine/render/Renderer.h"

namespace Orvex {

void RectangleZone::OnStart() {
    auto& renderer = Owner().GetOrAdd<engine::MeshRenderer>();
    renderer.SetMaterial(engine::Material::Make("VertexColor"));
    renderer.SetEnabled(bShowState);
    if (!trigZoneMesh) trigZoneMesh = std::make_shared<engine::Mesh>("RectangleZoneMesh");
    renderer.mesh = trigZoneMesh;
    BuildMesh();
}

void RectangleZone::OnDestroyed() {
    // The renderer may carry another mesh by now, which must stay.
    if (auto* renderer = Owner().Get<engine::MeshRenderer>(); renderer && renderer->mesh == trigZoneMesh)
        renderer->mesh = nullptr;
}

void RectangleZone::SetZonePoint(Vec3 minP, Vec3 maxP) {
    minPoint = minP;
    maxPoint = maxP;
    BuildMesh();
}

void RectangleZone::SetShowState(bool show) {
    // The exchange stores the new value and returns the old one, so an unchanged state ends here.
    if (std::exchange(bShowState, show) == show) return;
    if (auto* renderer = Owner().Get<engine::MeshRenderer>()) renderer->SetEnabled(show);
}

void RectangleZone::BuildMesh() {
    if (!trigZoneMesh) return;
    const Vec3 &min = minPoint, &max = maxPoint;
    // The side at min.x takes the lower point's height and the side at max.x the other's, so the
    // rectangle slopes along x if they differ. Both triangles share the edge from corner 1 to 2.
    trigZoneMesh->SetShape({min, {min.x, min.y, max.z}, {max.x, max.y, min.z}, max},
                           std::vector<engine::Color>(4, rectangleColor), {0, 1, 2, 1, 3, 2});
}

void RectangleZone::Describe(engine::TypeBuilder<RectangleZone>& type) {
    type.Field<&RectangleZone::minPoint>()
        .Field<&RectangleZone::maxPoint>()
        .Field<&RectangleZone::rectangleColor>()
        .Field<&RectangleZone::bShowState>();
}

}  // namespace Orvex
