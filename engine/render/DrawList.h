#pragma once

#include <span>
#include <vector>

#include "engine/render/Device.h"
#include "engine/render/Picture.h"
#include "engine/render/Renderer.h"

namespace engine {

/// What one camera draws: sorted, and gathered into as few draws as the materials allow.
class DrawList {
public:
    void Begin(const Mat4& view);
    // Of the camera, in the world.
    Vec3 Eye() const { return m_eye; }
    Vec3 Right() const { return m_right; }
    Vec3 Up() const { return m_up; }

    /// Room for the rows of that many matrices, three each; `record` leads to them.
    Vec4* AddPoses(size_t count, uint32_t& record);
    static void Write(Vec4* rows, const Mat4& matrix);

    void AddMesh(const Renderer& renderer, const Mesh& mesh, uint32_t record, bool skinned, Vec3 center);
    /// Loose triangles in the world; they must stay until the list is drawn.
    void AddLoose(const Renderer& renderer, std::span<const UiVertex> vertices, Vec3 center);
    void AddLines(std::span<const UiVertex> vertices);
    void AddUi(std::span<const UiBatch> batches);

    void Draw(const Mat4& viewProjection, bool invertWinding, Picture::Statistics& statistics);

private:
    struct Canvas {
        Mat4 matrix{1};
        Vec4 clip{0};  // left, bottom, right, top
        bool operator==(const Canvas&) const = default;
    };
    struct Item {
        uint64_t key = 0;
        const Material* material = nullptr;
        uint64_t look = 0;                     // the material's
        const ShaderValues* values = nullptr;  // none: shares its draw with others
        const Mesh* mesh = nullptr;            // none: loose vertices
        uint32_t part = 0;
        uint32_t record = 0;
        bool skinned = false, mirrored = false;
        std::span<const UiVertex> vertices;
        const KeptVertices* kept = nullptr;  // that they are a part of
        const Texture* texture = nullptr;
        std::span<const Texture* const> textures;  // in its place
        uint32_t canvas = 0;
    };
    struct Call {
        const Item* item;
        size_t first, count;
        std::array<const Texture*, UiBatch::mostTextures> textures{};
        size_t slots = 1;
    };

    void Add(Item item, int order, float distance);
    void Gather();
    bool Join(Call& call, const Item& item);
    void AddVertices(const Item& item, size_t slot);

    Vec3 m_eye{0}, m_right{1, 0, 0}, m_up{0, 1, 0}, m_forward{0, 0, 1};
    std::vector<Vec4> m_poses;
    std::vector<Item> m_items;
    std::vector<Canvas> m_canvases;
    // Made from the items when they are drawn.
    std::vector<const Item*> m_sorted;
    std::vector<Call> m_calls;
    std::vector<uint32_t> m_records;
    std::vector<UiVertex> m_loose;
};

}  // namespace engine
