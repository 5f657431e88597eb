/*
 * Holds a mesh's vertex lists and accepts new ones only after checking them. The constructor and
 * SetShape both go through SetData, which tests indices against the new positions and bone numbers
 * against m_bones, so the bones have to be in place first. Only then does it swap the lists, set
 * m_changed, drop the physics triangles and measure the bounds.
 */
#include "engine/render/Mesh.h"

#include <algorithm>
#include <stdexcept>

#include "engine/core/Describe.h"
#include "engine/render/Device.h"

namespace engine {

Mesh::Mesh(std::string name, MeshData data, std::vector<Bone> bones)
    : Asset(std::move(name)), m_bones(std::move(bones)) {
    SetData(std::move(data));
}

Mesh::~Mesh() { Device::Forget(*this); }

void Mesh::SetData(MeshData data) {
    for (auto& part : data.parts)
        if (std::any_of(part.begin(), part.end(), [&](uint32_t index) { return index >= data.positions.size(); }) ||
            part.size() % 3 != 0)
            throw std::invalid_argument("The triangles of the mesh " + name + " don't fit its vertices");
    // A mesh without bones still admits bone 0, which default BoneWeights name; with 3 bones, 0 to
    // 2 pass.
    for (const BoneWeights& weights : data.weights)
        for (uint8_t bone : weights.bones)
            if (bone >= std::max(m_bones.size(), size_t{1}))
                throw std::invalid_argument("A vertex of the mesh " + name + " hangs on a bone that it doesn't have");
    m_data = std::move(data);
    m_changed = true;
    m_triangles = nullptr;
    m_bounds = {};
    // Starting from the first vertex keeps the origin out of the bounds of a mesh that lies away
    // from it; an empty mesh keeps zero bounds.
    if (!m_data.positions.empty()) m_bounds = {m_data.positions.front(), m_data.positions.front()};
    for (Vec3 position : m_data.positions) {
        m_bounds.min = glm::min(m_bounds.min, position);
        m_bounds.max = glm::max(m_bounds.max, position);
    }
}

void Mesh::SetShape(std::vector<Vec3> positions, std::vector<Color> colors, std::vector<uint32_t> triangles) {
    SetData({.positions = std::move(positions), .colors = std::move(colors), .parts = {std::move(triangles)}});
}

const AssetPtr<Mesh>& Mesh::Quad() {
    static const auto mesh = std::make_shared<Mesh>(
        "quad", MeshData{.positions = {{-0.5f, -0.5f, 0}, {-0.5f, 0.5f, 0}, {0.5f, 0.5f, 0}, {0.5f, -0.5f, 0}},
                         .normals = std::vector<Vec3>(4, -forwardAxis),
                         .uvs = {{0, 0}, {0, 1}, {1, 1}, {1, 0}},
                         .parts = {{0, 1, 2, 0, 2, 3}}});
    return mesh;
}

void Mesh::Describe(TypeBuilder<Mesh>& type) { type.Method<&Mesh::SetShape>(); }

}  // namespace engine
