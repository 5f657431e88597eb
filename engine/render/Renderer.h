#pragma once

#include <optional>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/Delegate.h"
#include "engine/core/Node.h"
#include "engine/render/Material.h"
#include "engine/render/Mesh.h"

namespace engine {

class Camera;
class DrawList;

/// Something that cameras can see. While disabled it is drawn nowhere.
class Renderer : public Component {
public:
    /// Shared with all that use them. One for each part of the mesh; further ones draw the last part again, over it.
    const std::vector<AssetPtr<Material>>& Materials() const { return m_materials; }
    void SetMaterials(std::vector<AssetPtr<Material>> materials);
    /// The first one; null without any.
    AssetPtr<Material> GetMaterial() const { return m_materials.empty() ? nullptr : m_materials.front(); }
    void SetMaterial(AssetPtr<Material> material);
    /// Copies that only this renderer uses, made when first asked for.
    const std::vector<AssetPtr<Material>>& OwnMaterials();
    AssetPtr<Material> OwnMaterial() { return OwnMaterials().empty() ? nullptr : OwnMaterials().front(); }

    /// Come before the materials' values. Clear it to share draw calls with others again.
    ShaderValues values;
    /// Higher ones are drawn in front, among transparent things and the UI.
    int sortingOrder = 0;

    /// Seen by some camera when the last picture was drawn.
    bool IsVisible() const;

    /// Called each time a camera is about to draw this renderer; it may let other cameras draw.
    using DrawHook = Delegate<void(Camera&)>;
    void AddDrawHook(DrawHook hook) { m_drawHooks.push_back(std::move(hook)); }
    void RemoveDrawHook(const DrawHook& hook) { std::erase(m_drawHooks, hook); }

    void OnEnabled() override;
    void OnDisabled() override;
    static void Describe(TypeBuilder<Renderer>& type);

protected:
    friend class Picture;

    struct Sphere {
        Vec3 center;
        float radius;
    };
    /// Around all that is drawn, in the world.
    virtual Sphere WorldBounds() const = 0;
    /// A larger one that can be had at once, for what would have to be posed first. Else none.
    virtual std::optional<Sphere> RoughBounds() const { return std::nullopt; }
    virtual void Collect(DrawList& list) = 0;

private:
    std::vector<AssetPtr<Material>> m_materials;
    std::vector<const Material*> m_own;  // those of them that nobody else uses
    std::vector<DrawHook> m_drawHooks;
    int64_t m_lastSeen = -1;  // frame
    size_t m_index = 0;       // in the picture's list
};

class MeshRenderer : public Renderer {
public:
    AssetPtr<Mesh> mesh;

    static void Describe(TypeBuilder<MeshRenderer>& type);

protected:
    Sphere WorldBounds() const override;
    std::optional<Sphere> RoughBounds() const override;
    void Collect(DrawList& list) override;
};

/// A mesh that nodes move as its bones.
class SkinnedRenderer : public Renderer {
public:
    AssetPtr<Mesh> mesh;

    /// One node for each of the mesh's bones, in their order. A missing one leaves its part at rest.
    const std::vector<Ref<Node>>& Bones() const { return m_bones; }
    void SetBones(std::vector<Ref<Node>> bones);
    /// Takes for each bone of that mesh the node of its name, anywhere below the root or the root itself.
    void FindBones(const Mesh& of, Node& root);

    /// The mesh as it stands now, in the space of this renderer's node.
    void Bake(Mesh& into) const;

    static void Describe(TypeBuilder<SkinnedRenderer>& type);

protected:
    Sphere WorldBounds() const override;
    std::optional<Sphere> RoughBounds() const override;
    void Collect(DrawList& list) override;

private:
    /// From the mesh into the world.
    Mat4 BonePose(size_t bone) const;
    /// The one that all the mesh's bones belong to; null without.
    Skeleton* FindSkeleton();

    std::vector<Ref<Node>> m_bones;
    std::vector<int> m_places;  // of the mesh's bones in the skeleton of that number
    uint32_t m_skeleton = 0;
};

// Where no light is.
inline constexpr Color daylight{0.75f, 0.72f, 0.675f, 1}, shade{0.42f, 0.45f, 0.52f, 1};

/// Shines on everything from one side, along its node's forward axis. The first enabled one counts.
class Light : public Component {
public:
    Color color = daylight;
    float intensity = 1;
    /// What reaches every side of a thing.
    Color ambient = shade;

    void OnEnabled() override;
    void OnDisabled() override;
    static void Describe(TypeBuilder<Light>& type);
};

}  // namespace engine
