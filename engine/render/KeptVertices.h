#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "engine/render/Picture.h"

namespace engine {

/// Triangles for batches of the UI that stay on the graphics card until they change.
class KeptVertices {
public:
    KeptVertices() = default;
    ~KeptVertices();
    KeptVertices(const KeptVertices&) = delete;
    KeptVertices& operator=(const KeptVertices&) = delete;

    const std::vector<UiVertex>& Get() const { return m_vertices; }
    /// To write into them: the card gets them anew.
    std::vector<UiVertex>& Change() {
        m_changed = true;
        return m_vertices;
    }

private:
    friend class Device;

    std::vector<UiVertex> m_vertices;
    // On the card: vertex array and buffer.
    mutable std::array<uint32_t, 2> m_buffers{};
    mutable bool m_changed = false;
};

}  // namespace engine
