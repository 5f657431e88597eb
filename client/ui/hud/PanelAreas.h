#pragma once

#include <vector>

#include "engine/core/Ref.h"
#include "engine/math/Math.h"

namespace engine {
class Camera;
class RectNode;
}  // namespace engine

namespace Orvex {

/// Where panels lie on the screen now. What hangs over the world is hidden there: it would shine through, or lie on
/// them.
class PanelAreas {
public:
    PanelAreas();

    /// Everywhere while the interface has no camera.
    bool IsFree(const engine::RectNode& part) const;
    /// From now on that part of the screen counts as a panel's.
    void Take(const engine::RectNode& part);

private:
    engine::Rect PlaceOf(const engine::RectNode& part) const;

    engine::Ref<engine::Camera> m_camera;
    std::vector<engine::Rect> m_areas;  // in pixels
};

}  // namespace Orvex
