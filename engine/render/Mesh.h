#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "engine/math/Math.h"
#include "engine/resource/Asset.h"

namespace engine {

template <class T>
class TypeBuilder;

/// Up to four bones that move a vertex.
struct BoneWeights {
    std::array<uint8_t, 4> bones{};                // indices into the mesh's list
    std::array<uint8_t, 4> weights{255, 0, 0, 0};  // sum 255
};

/// A bone by the name of its node, and from the mesh's space into the bone's own at rest.
struct Bone {
    std::string name;
    Mat4 fromMesh{1};
};

/// Triangles whose corners run clockwise as seen from their front. Lists other than the positions may be empty.
struct MeshData {
    std::vector<Vec3> positions;
    std::vector<Vec3> normals;
    std::vector<Vec2> uvs;
    std::vector<Color> colors;
    std::vector<BoneWeights> weights;
    /// One list of vertex indices for each material, three a triangle.
    std::vector<std::vector<uint32_t>> parts;
};

struct Bounds {
    Vec3 min{0}, max{0};
    Vec3 Center() const { return (min + max) * 0.5f; }
    float Radius() const { return glm::length(max - min) * 0.5f; }
};

class MeshTriangles;

class Mesh : public Asset {
public:
    explicit Mesh(std::string name, MeshData data = {}, std::vector<Bone> bones = {});
    ~Mesh() override;

    const MeshData& Data() const { return m_data; }
    /// Indices that no vertex has throw std::invalid_argument, and the mesh keeps what it had.
    void SetData(MeshData data);
    /// Leaves the mesh empty. Whoever fills the lists anew for it needs no new memory.
    MeshData TakeData() { return std::exchange(m_data, {}); }
    /// Positions, colours and one list of triangles.
    void SetShape(std::vector<Vec3> positions, std::vector<Color> colors, std::vector<uint32_t> triangles);

    const std::vector<Bone>& Bones() const { return m_bones; }
    const Bounds& GetBounds() const { return m_bounds; }

    /// A flat square of side 1 around the origin that faces backwards (-z).
    static const AssetPtr<Mesh>& Quad();

    static void Describe(TypeBuilder<Mesh>& type);

private:
    friend class Device;
    friend class MeshTriangles;

    MeshData m_data;
    std::vector<Bone> m_bones;
    Bounds m_bounds;
    // On the card: vertex array, vertex buffer, index buffer.
    mutable std::array<uint32_t, 3> m_buffers{};
    mutable bool m_changed = true;
    mutable std::shared_ptr<MeshTriangles> m_triangles;  // for physics, since a collider has asked
};

}  // namespace engine
