#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "engine/core/Listeners.h"
#include "engine/render/Material.h"
#include "engine/render/Picture.h"

namespace engine {

class Canvas;
class RectNode;

/// What a canvas draws: triangles over the rectangle of its UI element. Its fields may be written at any time; the
/// triangles are made anew only when a value really changed. Derived classes that override a hook call the base's.
class Graphic : public Component {
public:
    Color color;
    AssetPtr<Material> material;  // none: the plain look
    /// Whether pointers meet it, or pass to what lies behind.
    bool raycastTarget = true;

    /// The triangles are made anew before the next drawing.
    void MarkDirty() { m_dirty = true; }
    /// Makes them now.
    void RebuildNow();
    /// Makes them anew if anything changed that they depend on. True when they or their place are other ones than at
    /// the last call.
    bool Refresh(float pixelsPerUnit);
    /// As last made, around the element's pivot: three vertices a triangle, without empty ones.
    const std::vector<UiVertex>& Mesh() const { return m_mesh; }

    /// None: white.
    virtual const AssetPtr<Texture>& MainTexture() const;
    /// Asked for points within the rectangle. The camera is none for a canvas that lies on the screen itself.
    virtual bool IsHit(Vec2 /*screenPoint*/, const Camera* /*camera*/) const { return true; }

    /// Throws std::logic_error on an object that is no UI element.
    RectNode& GetRect() const;
    /// The nearest one above; null without one.
    Canvas* GetCanvas() const;

    /// A colour over all others, for the state of a widget.
    void SetTint(Color tint) {
        m_changed |= tint != m_tint;
        m_tint = tint;
    }

    void OnEnabled() override;
    void OnDisabled() override;
    static void Describe(TypeBuilder<Graphic>& type);

protected:
    virtual void BuildMesh(std::vector<UiVertex>& mesh) = 0;
    /// True when a value other than the colour differs from what the last call saw.
    virtual bool TakeChanges() { return false; }
    /// Pixels on the screen for one unit, as last drawn.
    float PixelsPerUnit() const { return m_pixelsPerUnit; }

    static void AddQuad(std::vector<UiVertex>& mesh, Vec2 min, Vec2 max, Vec2 uvMin, Vec2 uvMax, uint32_t color);

private:
    friend class CanvasContent;

    std::vector<UiVertex> m_mesh;
    Color m_builtColor;
    Rect m_builtRect;
    RectNode* m_rect = nullptr;  // the object's own, which it keeps
    float m_pixelsPerUnit = 1;
    Color m_tint;
    uint32_t m_moves = 0;  // of the node, as last seen
    bool m_dirty = true;
    bool m_changed = true;  // since the canvas took the triangles
};

/// A component that changes the triangles of the graphics on its object, in the order of the components. Derived
/// classes that override a hook call the base's.
class MeshModifier : public Component {
public:
    /// Three vertices a triangle; may be replaced by any other number of triangles. Runs while canvases are brought up
    /// to date: objects are made, switched and destroyed later, by a delayed call.
    virtual void ModifyMesh(std::vector<UiVertex>& mesh) = 0;

    void OnEnabled() override;
    void OnDisabled() override;

protected:
    /// All graphics of the object are made anew.
    void MarkGraphicsDirty();
};

/// Draws the graphic in another colour at four places around itself, below it.
class Outline final : public MeshModifier {
public:
    Color GetColor() const { return m_color; }
    void SetColor(Color color);
    Vec2 Distance() const { return m_distance; }
    void SetDistance(Vec2 distance);

    void ModifyMesh(std::vector<UiVertex>& mesh) override;
    static void Describe(TypeBuilder<Outline>& type);

private:
    Color m_color{0, 0, 0, 0.5f};
    Vec2 m_distance{1, 1};
};

}  // namespace engine
