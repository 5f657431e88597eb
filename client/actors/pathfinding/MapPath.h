#pragma once

#include "engine/ui/Graphic.h"

namespace Orvex {

/// Draws a way as a line of dots, each with the look of the graphic on the same element. Scripts give the points, in
/// the element's own units.
class MapPath final : public engine::MeshModifier {
public:
    using Vec2 = engine::Vec2;

    float PointSize = 20;      // side of the dots at the points
    float MiddleRatio = 0.8f;  // of those between them, as a part of it
    float MaxGap = 30;         // between these

    const std::vector<Vec2>& PointList() const { return m_points; }
    void SetPath(std::vector<Vec2> points);
    void ClearPath() { SetPath({}); }

    void ModifyMesh(std::vector<engine::UiVertex>& mesh) override;
    static void Describe(engine::TypeBuilder<MapPath>& type);

private:
    std::vector<Vec2> m_points;
};

}  // namespace Orvex
