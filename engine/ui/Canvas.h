#pragma once

#include <optional>

#include "engine/core/Component.h"
#include "engine/core/Ref.h"
#include "engine/math/Math.h"
#include "engine/render/Camera.h"

namespace engine {

class RectNode;

/// What canvases gather beside their graphics. Its fields may be written at any time.
class CanvasPart : public Component {
public:
    void OnCreated() override;
    void OnDestroyed() override;
};

/// Draws the graphics below it, each over those before it in the tree. One below another canvas belongs to that, unless
/// it sorts itself.
class Canvas final : public CanvasPart {
public:
    /// On the screen itself, in front of a camera, or wherever its node stands.
    enum class Mode { Screen, Camera, World };

    Mode mode = Mode::Screen;
    Ref<Camera> camera;  // none in the mode of cameras: as on the screen
    float planeDistance = 100;
    /// For a canvas below another: drawn by its own order.
    bool overrideSorting = false;
    int sortingOrder = 0;  // higher ones in front

    /// The topmost canvas above or this one; it decides on mode, camera and scale for all below.
    const Canvas& Root() const;
    bool IsRoot() const { return &Root() == this; }
    /// What all below is seen by; null on the screen itself.
    Camera* EventCamera() const;
    /// Of what the root is drawn on.
    int PixelWidth() const;
    int PixelHeight() const;
    /// Pixels for one unit.
    float ScaleFactor() const;

    /// A root that isn't in the world takes its place and size. Happens twice a frame; call it where they are needed at
    /// once.
    void Place();

    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;
    static void Describe(TypeBuilder<Canvas>& type);

private:
    /// All that its place depends on.
    struct Placing {
        uint32_t node = 0, cameraNode = 0;
        ObjectId camera;
        Vec2 size{0};
        float distance = 0, scale = 0;
        bool operator==(const Placing&) const = default;
    };

    Placing m_placing;
    // The topmost canvas, known until the tree changes.
    mutable Ref<Canvas> m_root;
    mutable ObjectId m_top;
    mutable uint32_t m_topChanges = 0;
};

/// Keeps a root canvas at the size for which its elements were laid out, whatever the screen has.
class CanvasScaler final : public Component {
public:
    Vec2 referenceResolution{1136, 640};
    /// Which side keeps its length: 0 the width, 1 the height; between them both give way.
    float match = 0;
    /// Both sides are at least as long as the reference, whatever `match` says: the one with room to spare gets longer.
    bool atLeast = false;

    float Scale(Vec2 pixels) const;
    static void Describe(TypeBuilder<CanvasScaler>& type);
};

/// Holds for all graphics at and below its object.
class CanvasGroup final : public CanvasPart {
public:
    float alpha = 1;
    /// Off: pointers pass through.
    bool blocksRaycasts = true;

    static void Describe(TypeBuilder<CanvasGroup>& type);
};

/// Lets pointers meet the graphics at and below its object. Without one above them they are only to be looked at.
class Raycaster final : public CanvasPart {
public:
};

/// Hides what lies below its object and outside its rectangle, from eyes and pointers.
class ClipRect final : public CanvasPart {
public:
};

/// Where a point of the screen lies on the element's plane, in the element's own space. Without a camera the element is
/// on the screen itself.
std::optional<Vec2> ScreenToLocal(const RectNode& rect, Vec2 screenPoint, const Camera* camera);
/// The same in two steps, for many elements.
Ray SightThrough(Vec2 screenPoint, const Camera* camera);
std::optional<Vec2> RayToLocal(const RectNode& rect, const Ray& sight);

}  // namespace engine
