#pragma once

#include <deque>
#include <span>
#include <vector>

#include "engine/render/Picture.h"
#include "engine/render/Renderer.h"

namespace engine {

/// A band through points that always turns its flat side to the camera.
class LineRenderer : public Renderer {
public:
    std::vector<Vec3> points;
    bool inWorld = false;  // else the points are relative to the node
    float startWidth = 0.1f, endWidth = 0.1f;
    Color startColor, endColor;

    void SetPoint(int index, Vec3 point);

    static void Describe(TypeBuilder<LineRenderer>& type);

protected:
    Sphere WorldBounds() const override;
    void Collect(DrawList& list) override;

private:
    std::vector<UiVertex> m_vertices;
};

/// A band that the moving node leaves behind itself. It begins anew each time it is enabled.
class TrailRenderer : public Renderer {
public:
    float seconds = 0.5f;                   // until a piece has vanished
    float minStep = 0.1f;                   // shortest piece
    float startWidth = 0.5f, endWidth = 0;  // at the node and at the old end
    Color startColor, endColor{1, 1, 1, 0};

    void LateStep() override;
    void OnEnabled() override;
    void Clear() { m_places.clear(); }
    static void Describe(TypeBuilder<TrailRenderer>& type);

protected:
    Sphere WorldBounds() const override;
    void Collect(DrawList& list) override;

private:
    struct Place {
        Vec3 position;
        double time;
    };
    std::deque<Place> m_places;  // the newest first
    std::vector<UiVertex> m_vertices;
};

struct BandPoint {
    Vec3 position;
    float width;
    Color color;
};
/// Triangles of a band whose flat side faces the eye; its texture runs from the first point to the last.
void AddBand(std::vector<UiVertex>& vertices, std::span<const BandPoint> points, Vec3 eye);

}  // namespace engine
