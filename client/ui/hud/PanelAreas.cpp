/*
 * Collects the screen rectangles of the panels once, when constructed, and tests parts of the
 * interface against them. Taken parts join the same list, so the order of the calls decides which
 * of two overlapping parts is free.
 */
#include "client/ui/hud/PanelAreas.h"

#include <algorithm>

#include "client/ui/UiCamera.h"
#include "engine/ui/Ui.h"

namespace Orvex {

PanelAreas::PanelAreas() : m_camera(UiCamera()) {
    if (!m_camera) return;
    // They are what a finger meets, but for what fills the whole screen, like the shade behind a question.
    m_areas = engine::Ui::Current().PointerAreas();
    const int width = m_camera->PixelWidth(), height = m_camera->PixelHeight();
    std::erase_if(m_areas, [&](const engine::Rect& area) {
        // Both sides must fill the screen, to within a pixel: at 1920 by 1080 an area of 1920 by
        // 200 stays.
        return area.width > static_cast<float>(width - 1) && area.height > static_cast<float>(height - 1);
    });
}

engine::Rect PanelAreas::PlaceOf(const engine::RectNode& part) const {
    const std::vector<engine::Vec3> corners = part.WorldCorners();
    // Two opposite corners are enough for position and size.
    const engine::Vec2 from(m_camera->WorldToScreen(corners[0])), to(m_camera->WorldToScreen(corners[2]));
    return {from.x, from.y, to.x - from.x, to.y - from.y};
}

bool PanelAreas::IsFree(const engine::RectNode& part) const {
    if (!m_camera) return true;
    const engine::Rect at = PlaceOf(part);
    return std::ranges::none_of(m_areas, [&](const engine::Rect& other) {
        // Areas that merely share an edge do not overlap.
        return at.x < other.x + other.width && other.x < at.x + at.width && at.y < other.y + other.height &&
               other.y < at.y + at.height;
    });
}

void PanelAreas::Take(const engine::RectNode& part) {
    if (m_camera) m_areas.push_back(PlaceOf(part));
}

}  // namespace Orvex
