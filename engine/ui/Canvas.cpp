/*
 * Sizes and places canvases, and finds where a screen point meets a ui rectangle. Root looks up
 * the outermost canvas, whose mode, camera and scaler decide for those nested in it. Place fits a
 * root canvas to the screen or to its camera's view and remembers what it was based on, so that it
 * writes to the node only after a change.
 */
#include "engine/ui/Canvas.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Describe.h"
#include "engine/core/SceneObject.h"
#include "engine/render/Picture.h"
#include "engine/ui/Ui.h"

namespace engine {

void CanvasPart::OnCreated() { World::Current().Module<Ui>().TellCanvases(GetNode()); }
void CanvasPart::OnDestroyed() { World::Current().Module<Ui>().TellCanvases(GetNode()); }

const Canvas& Canvas::Root() const {
    Node& top = GetNode().Root();
    // The cached root holds while the tree has the same top node and change count, and the canvas
    // itself still exists.
    if (m_top == top.Id() && m_topChanges == top.TreeChanges() && m_root) return *m_root;
    m_root = const_cast<Canvas*>(this);
    // Goes on past the first canvas it meets, since the last one found is the outermost.
    for (Node* node = GetNode().Parent(); node; node = node->Parent())
        if (auto* above = node->Owner().Get<Canvas>()) m_root = above;
    m_top = top.Id();
    m_topChanges = top.TreeChanges();
    return *m_root;
}

Camera* Canvas::EventCamera() const {
    const Canvas& root = Root();
    if (root.mode == Mode::Screen) return nullptr;
    engine::Camera* own = root.camera.Get();
    // Without a camera of its own, a World canvas is seen by the main one, while a Camera canvas
    // gets null and is then laid out like a Screen one.
    return own || root.mode == Mode::Camera ? own : engine::Camera::Main();
}

int Canvas::PixelWidth() const {
    engine::Camera* seenBy = EventCamera();
    return seenBy ? seenBy->PixelWidth() : Picture::Current().Width();
}

int Canvas::PixelHeight() const {
    engine::Camera* seenBy = EventCamera();
    return seenBy ? seenBy->PixelHeight() : Picture::Current().Height();
}

float Canvas::ScaleFactor() const {
    const Canvas& root = Root();
    auto* scaler = root.mode == Mode::World ? nullptr : root.Owner().Get<CanvasScaler>();
    return scaler && scaler->Enabled() ? scaler->Scale({PixelWidth(), PixelHeight()}) : 1;
}

void Canvas::Place() {
    RectNode* rect = Owner().GetRect();
    if (!rect || !IsRoot() || mode == Mode::World) return;
    engine::Camera* seenBy = EventCamera();
    Vec2 pixels(PixelWidth(), PixelHeight());
    // The size is in canvas units: 1920 by 1080 pixels at a factor of 2 make 960 by 540, which the
    // scale of 2 brings back to the full screen.
    Placing now{rect->Changes(), 0, {}, pixels / ScaleFactor(), planeDistance, ScaleFactor()};
    if (seenBy) {
        // Height of the view at the plane: a distance of 10 and a field of view of 90 degrees give
        // 2 * 10 * 1 = 20. A canvas 500 units high then gets the scale 0.04.
        float height = seenBy->orthographic ? 2 * seenBy->orthographicSize
                                            : 2 * planeDistance * std::tan(glm::radians(seenBy->fieldOfView) / 2);
        now.cameraNode = seenBy->GetNode().Changes();
        now.camera = seenBy->Id();
        now.scale = height / now.size.y;
    }
    if (now == m_placing) return;

    Node* parent = rect->Parent();
    Vec3 above = parent ? parent->WorldScale() : Vec3(1), scale(now.scale);
    // Divides out the parent's scale, so that the canvas has the wanted one in the world. An axis
    // that the parent scales to zero is left as it is.
    for (int axis = 0; axis < 3; ++axis)
        if (above[axis] != 0) scale[axis] /= above[axis];
    rect->SetLocalScale(scale);
    rect->SetSize(now.size);
    // Positions are those of the pivot, so this is its way from the center. On that 960 by 540
    // canvas, pivot (0, 0) gives (-960, -540), which half the pixels added below bring to (0, 0).
    Vec2 fromCenter = (rect->Pivot() - Vec2(0.5f)) * now.size * now.scale;
    if (seenBy) {
        Node& eye = seenBy->GetNode();
        rect->SetRotation(eye.Rotation());
        rect->SetPosition(eye.Position() + eye.Forward() * planeDistance + eye.Right() * fromCenter.x +
                          eye.Up() * fromCenter.y);
    } else {
        rect->SetRotation(noRotation);
        rect->SetPosition({pixels / 2.0f + fromCenter, 0});
    }
    // Read after the writes above, which change the node themselves; with the earlier count, the
    // next call would place it again for nothing.
    now.node = rect->Changes();
    m_placing = now;
}

void Canvas::OnEnabled() {
    GetNode().MarkTreeChanged();
    World::Current().Module<Ui>().Add(*this);
    Place();
}

void Canvas::OnDisabled() {
    GetNode().MarkTreeChanged();
    World::Current().Module<Ui>().Remove(*this);
}

void Canvas::OnDestroyed() {
    GetNode().KeepTreeChanges(false);
    CanvasPart::OnDestroyed();
}

void Canvas::Describe(TypeBuilder<Canvas>& type) {
    type.Field<&Canvas::mode>()
        .Field<&Canvas::camera>()
        .Field<&Canvas::planeDistance>()
        .Field<&Canvas::overrideSorting>()
        .Field<&Canvas::sortingOrder>()
        .Property<&Canvas::PixelWidth>("pixelWidth")
        .Property<&Canvas::PixelHeight>("pixelHeight")
        .Property<&Canvas::ScaleFactor>("scaleFactor")
        .Constants<Mode>("Mode");
}

float CanvasScaler::Scale(Vec2 pixels) const {
    Vec2 ratio = pixels / glm::max(referenceResolution, Vec2(0.001f));
    // With the smaller ratio, the canvas is no smaller than the reference on either axis.
    if (atLeast) return std::min(ratio.x, ratio.y);
    // Blended as logarithms, so that double and half cancel out: ratios 2 and 0.5 with a match of
    // 0.5 give 1, where a plain mean would give 1.25.
    return std::exp2(std::lerp(std::log2(ratio.x), std::log2(ratio.y), glm::clamp(match, 0.0f, 1.0f)));
}

void CanvasScaler::Describe(TypeBuilder<CanvasScaler>& type) {
    type.Field<&CanvasScaler::referenceResolution>().Field<&CanvasScaler::match>().Field<&CanvasScaler::atLeast>();
}

void CanvasGroup::Describe(TypeBuilder<CanvasGroup>& type) {
    type.Field<&CanvasGroup::alpha>().Field<&CanvasGroup::blocksRaycasts>();
}

std::optional<Vec2> ScreenToLocal(const RectNode& rect, Vec2 screenPoint, const Camera* camera) {
    return RayToLocal(rect, SightThrough(screenPoint, camera));
}

Ray SightThrough(Vec2 screenPoint, const Camera* camera) {
    // Without a camera, a pixel is one world unit, as Place lays out Screen canvases at depth 0,
    // and the sight runs straight along the forward axis.
    return camera ? camera->ScreenToRay(screenPoint) : Ray{{screenPoint, -10000}, forwardAxis};
}

std::optional<Vec2> RayToLocal(const RectNode& rect, const Ray& sight) {
    const Mat4& world = rect.World();
    // Both axes keep their scale, so the result comes out in the rectangle's own units.
    Vec3 right(world[0]), up(world[1]), toEye = sight.origin - Vec3(world[3]);
    Vec3 normal = glm::cross(right, up);
    float slope = glm::dot(sight.direction, normal);
    if (slope == 0) return std::nullopt;  // seen from the side, or scaled to nothing
    // The normal's direction cancels out in this division, so a rectangle is met from its back as
    // well.
    float distance = -glm::dot(toEye, normal) / slope;
    if (distance < 0) return std::nullopt;  // behind
    // The axes may be slanted: the point is solved for both.
    Vec3 point = toEye + sight.direction * distance;
    float rr = glm::dot(right, right), ru = glm::dot(right, up), uu = glm::dot(up, up);
    float pr = glm::dot(point, right), pu = glm::dot(point, up);
    // Solves point = x * right + y * up from the dot products. With right 2 long, up 1 long and
    // square to it, a point 4 along right gives x = 8 * 1 / 4 = 2. The divisor is the squared
    // length of the normal.
    return Vec2(pr * uu - pu * ru, pu * rr - pr * ru) / (rr * uu - ru * ru);
}

}  // namespace engine
