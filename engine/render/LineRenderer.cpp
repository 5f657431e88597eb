/*
 * Builds flat bands of triangles for lines through set points and for the trails of moving nodes.
 * In Collect both renderers gather BandPoints in world space, let AddBand turn them into
 * triangles, and pass these to the DrawList. A trail also needs LateStep, which records where the
 * node has been and drops what is too old; Collect only reads those places.
 */
#include "engine/render/LineRenderer.h"

#include <algorithm>
#include <stdexcept>

#include "engine/core/Describe.h"
#include "engine/core/World.h"
#include "engine/render/DrawList.h"

namespace engine {

// Appends six vertices for each pair of neighbours, so three points give 12 and fewer than two
// give none.
void AddBand(std::vector<UiVertex>& vertices, std::span<const BandPoint> points, Vec3 eye) {
    if (points.size() < 2) return;
    auto last = static_cast<float>(points.size() - 1);
    UiVertex left, right;
    for (size_t i = 0; i < points.size(); ++i) {
        const BandPoint& point = points[i];
        // The direction runs from the previous point to the next, or from the point itself at
        // either end. Pieces that meet share the two corners found here, which leaves no gap at a
        // bend.
        Vec3 along = points[std::min(i + 1, points.size() - 1)].position - points[i ? i - 1 : 0].position;
        Vec3 side = Normalized(glm::cross(along, eye - point.position)) * (point.width * 0.5f);
        uint32_t color = point.color.Packed();
        float u = static_cast<float>(i) / last;
        UiVertex nextLeft{point.position - side, {u, 0}, color}, nextRight{point.position + side, {u, 1}, color};
        if (i) vertices.insert(vertices.end(), {left, right, nextRight, left, nextRight, nextLeft});
        left = nextLeft;
        right = nextRight;
    }
}

// Negative indices are ignored. An index past the end lengthens the line: setting point 5 of a
// line with two points makes it six long.
void LineRenderer::SetPoint(int index, Vec3 point) {
    constexpr int most = 65536;  // no line has so many: the number is wrong
    if (index < 0) return;
    if (index >= most) throw std::out_of_range("a line has no point " + std::to_string(index));
    if (points.size() <= static_cast<size_t>(index)) points.resize(static_cast<size_t>(index) + 1);
    points[static_cast<size_t>(index)] = point;
}

LineRenderer::Sphere LineRenderer::WorldBounds() const {
    if (points.empty()) return {GetNode().Position(), 0};
    Vec3 low = points.front(), high = low;
    for (Vec3 point : points) {
        low = glm::min(low, point);
        high = glm::max(high, point);
    }
    Vec3 center = (low + high) * 0.5f;
    // Half the diagonal of the box reaches its corners, and the greater width covers the band's
    // sides: points 5 apart with widths of 0.1 give 2.6.
    float radius = glm::length(high - low) * 0.5f + std::max(startWidth, endWidth);
    if (inWorld) return {center, radius};
    Vec3 scale = glm::abs(GetNode().WorldScale());
    // Collect moves the points by the node's scale but not the widths, so the factor never falls
    // below 1. Otherwise a tiny node's sphere would be smaller than its band.
    return {GetNode().ToWorld(center), radius * std::max({scale.x, scale.y, scale.z, 1.0f})};
}

void LineRenderer::Collect(DrawList& list) {
    std::vector<BandPoint> band;
    for (size_t i = 0; i < points.size(); ++i) {
        // The lower limit of 1 avoids 0 / 0 for a single point.
        float t = static_cast<float>(i) / std::max(static_cast<float>(points.size() - 1), 1.0f);
        band.push_back({inWorld ? points[i] : GetNode().ToWorld(points[i]), Lerp(startWidth, endWidth, t),
                        Lerp(startColor, endColor, t)});
    }
    m_vertices.clear();
    AddBand(m_vertices, band, list.Eye());
    list.AddLoose(*this, m_vertices, WorldBounds().center);
}

void TrailRenderer::OnEnabled() {
    Clear();
    Renderer::OnEnabled();
}

// Places are added at the front, so the oldest is at the back and only that end needs testing. The
// test for an empty list must come before front() is used.
void TrailRenderer::LateStep() {
    double now = World::Current().time.now;
    while (!m_places.empty() && now - m_places.back().time > static_cast<double>(seconds)) m_places.pop_back();
    Vec3 here = GetNode().Position();
    if (m_places.empty() || glm::distance(m_places.front().position, here) >= minStep) m_places.push_front({here, now});
}

TrailRenderer::Sphere TrailRenderer::WorldBounds() const {
    Vec3 here = GetNode().Position();
    float radius = 0;
    for (const Place& place : m_places) radius = std::max(radius, glm::distance(place.position, here));
    return {here, radius + std::max(startWidth, endWidth)};
}

void TrailRenderer::Collect(DrawList& list) {
    double now = World::Current().time.now;
    // The band starts at the node itself, since the newest recorded place may lie almost minStep
    // behind it.
    std::vector<BandPoint> band{{GetNode().Position(), startWidth, startColor}};
    for (const Place& place : m_places) {
        // A place that nearly coincides with the previous point would give AddBand hardly any
        // direction to find the side from.
        if (glm::distance(place.position, band.back().position) < 1e-3f) continue;
        // Age runs from 0 towards 1: with 0.5 seconds, a place 0.25 seconds old gets 0.5, halfway
        // between the two widths and colours.
        float age = static_cast<float>(now - place.time) / std::max(seconds, 1e-3f);
        band.push_back({place.position, Lerp(startWidth, endWidth, age), Lerp(startColor, endColor, age)});
    }
    m_vertices.clear();
    AddBand(m_vertices, band, list.Eye());
    list.AddLoose(*this, m_vertices, GetNode().Position());
}

void LineRenderer::Describe(TypeBuilder<LineRenderer>& type) {
    type.Base<Renderer>()
        .Field<&LineRenderer::points>()
        .Field<&LineRenderer::inWorld>()
        .Field<&LineRenderer::startWidth>()
        .Field<&LineRenderer::endWidth>()
        .Field<&LineRenderer::startColor>()
        .Field<&LineRenderer::endColor>()
        .Method<&LineRenderer::SetPoint>();
}

void TrailRenderer::Describe(TypeBuilder<TrailRenderer>& type) {
    type.Base<Renderer>()
        .Field<&TrailRenderer::seconds>()
        .Field<&TrailRenderer::minStep>()
        .Field<&TrailRenderer::startWidth>()
        .Field<&TrailRenderer::endWidth>()
        .Field<&TrailRenderer::startColor>()
        .Field<&TrailRenderer::endColor>()
        .Method<&TrailRenderer::Clear>();
}

}  // namespace engine
