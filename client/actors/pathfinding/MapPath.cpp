/*
 * Replaces the mesh of a graphic by square dots: one at each point and smaller ones along the
 * lines between. SetPath stores the points and marks the graphic as dirty, and ModifyMesh builds
 * the dots from them. Without points the mesh ends up empty.
 */
#include "client/actors/pathfinding/MapPath.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "engine/core/Describe.h"

namespace Orvex {

void MapPath::SetPath(std::vector<Vec2> points) {
    m_points = std::move(points);
    MarkGraphicsDirty();
}

void MapPath::ModifyMesh(std::vector<engine::UiVertex>& mesh) {
    if (mesh.size() < 6) return;
    // Two triangles of the graphic give colour and texture to every dot.
    static constexpr std::array<Vec2, 6> corners = {{{-1, -1}, {-1, 1}, {1, 1}, {1, 1}, {1, -1}, {-1, -1}}};
    std::array<engine::UiVertex, 6> dot;
    // The copy has to come before the clear, as every dot is made from these vertices.
    std::copy_n(mesh.begin(), dot.size(), dot.begin());
    mesh.clear();
    auto add = [&](Vec2 place, float radius) {
        for (size_t i = 0; i < dot.size(); ++i) dot[i].position = {place + corners[i] * radius, 0};
        mesh.insert(mesh.end(), dot.begin(), dot.end());
    };

    const float half = PointSize * 0.5f, middle = half * MiddleRatio;
    // The largest wins: the defaults give 5, 8 and 30, so 30 units.
    const float step = std::max({5.0f, middle, MaxGap});
    for (size_t i = 0; i < m_points.size(); ++i) {
        add(m_points[i], half);
        if (middle <= 0.0001f || i + 1 == m_points.size()) continue;
        // A line of 100 at step 30 has 3.33 steps, so four dots at about 8, 31, 54 and 77 units.
        // Dividing by steps + 1 keeps them short of the next point; two equal points get none
        // between them.
        const float steps = glm::distance(m_points[i], m_points[i + 1]) / step;
        const float first = steps - std::trunc(steps);
        for (float d = 0; d < steps; ++d)
            add(glm::mix(m_points[i], m_points[i + 1], (first + d) / (steps + 1)), middle);
    }
}

void MapPath::Describe(engine::TypeBuilder<MapPath>& type) {
    type.Base<engine::MeshModifier>()
        .Field<&MapPath::PointSize>()
        .Field<&MapPath::MiddleRatio>()
        .Field<&MapPath::MaxGap>()
        .Property<&MapPath::PointList>()
        .Method<&MapPath::SetPath>()
        .Method<&MapPath::SetPath>("SetPathForLua")
        .Method<&MapPath::ClearPath>();
}

}  // namespace Orvex
