#pragma once

#include <memory>
#include <vector>

#include "engine/core/Ref.h"
#include "engine/render/KeptVertices.h"

namespace engine {

class Canvas;
class CanvasGroup;
class ClipRect;
class Component;
class Graphic;
class Node;
class Raycaster;
class RectNode;
class SceneObject;
class Text;
class Texture;

/// A graphic under a point of the screen.
struct PointerHit {
    Ref<SceneObject> object;
    Ref<Graphic> graphic;
    Ref<Camera> camera;  // none on the screen itself
};

/// The graphics of one canvas with their vertices, kept as long as nothing changes.
class CanvasContent {
public:
    explicit CanvasContent(Canvas& canvas) : m_canvas(canvas) {}

    Canvas& GetCanvas() const { return m_canvas; }
    /// A canvas below another one that doesn't sort itself draws nothing of its own.
    bool IsUsed();
    /// A part has come or gone above the canvas.
    void MarkStale() { m_isCollected = false; }
    /// Takes over what changed since the last call.
    void Refresh();
    /// For what a camera draws or, with none, the screen itself.
    void AddBatches(const Camera* camera, std::vector<UiBatch>& batches) const;
    /// From front to back.
    void AddHits(Vec2 screenPoint, std::vector<PointerHit>& hits);
    void AddAreas(std::vector<Rect>& areas);
    /// Whether it lies in front of the other one.
    bool IsBefore(const CanvasContent& other) const;

private:
    // Groups, clip rectangles and raycasters that hold for an item, by index; -1 for none.
    struct Scope {
        int group = -1, clip = -1, raycaster = -1;
    };
    struct Group {
        const CanvasGroup* part;
        int above;
        float alpha = 1;
        bool changed = false;
    };
    struct Clip {
        const ClipRect* part;
        int above;
        Rect rect;
    };
    struct Item {
        Graphic* graphic;
        Scope scope;
        const Text* text;  // where it is one
        int layer = -1;
        bool hidden = false;
        AssetPtr<Texture> texture;
        AssetPtr<Material> material;
        size_t first = 0, count = 0;  // vertices
        size_t slot = 0;              // of its texture in the batch
    };
    /// One draw call. The items keep its textures and its material.
    struct Batch {
        size_t first, count;
        std::vector<const Texture*> textures;
        const Material* material;
        int clip;
        int layer;
    };

    bool IsOnScreen() const;
    float Distance(const Camera& camera) const;
    /// Changes when the canvas is hung elsewhere.
    uint64_t PlaceInTree() const;
    /// Objects or components have come, gone or moved there since they were collected.
    bool IsStale() const;
    void Collect();
    void Collect(SceneObject& object, Scope scope);
    void CollectParts(SceneObject& object, Scope& scope);
    /// Round the element, in the canvas's own space.
    Rect AreaOf(const RectNode& node) const;
    void RefreshGroups();
    void RefreshClips();
    bool RefreshItem(Item& item, float pixelsPerUnit);
    /// Whether pointers may meet anything there, which then is up to date.
    bool IsReachable();
    bool LetsPointersMeet(const Item& item) const;
    float GlyphScale();
    bool IsHidden(const Item& item) const;
    void WriteAll();
    void Write(const Item& item, std::vector<UiVertex>& vertices) const;
    void FindPixels();
    /// The place of a text, moved onto whole pixels: between them it would be blurred.
    Vec3 OnPixels(const Mat4& place) const;
    void MakeBatches();
    static bool Join(Batch& batch, Item& item);

    Canvas& m_canvas;
    std::vector<Item> m_items;
    std::vector<Group> m_groups;
    std::vector<Clip> m_clips;
    std::vector<const Raycaster*> m_raycasters;
    KeptVertices m_vertices;
    std::vector<Batch> m_batches;
    Mat4 m_toCanvas{1};
    Vec2 m_firstPixel{0};  // lower left corner of the screen, in the canvas's own space
    float m_pixels = 1;    // for one unit there
    bool m_isOnScreen = false;
    bool m_hasPixels = false;  // it doesn't stand in the world
    bool m_waits = false;      // for glyphs
    bool m_isCollected = false;
    bool m_hasBatches = false;
    uint64_t m_placeInTree = 0;
    uint32_t m_treeChanges = 0, m_moves = 0;
    float m_scale = 0, m_glyphScale = 0;
};

}  // namespace engine
