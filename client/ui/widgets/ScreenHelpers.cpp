/*
 * Fits sizes to the shape of the screen and changes the vertices of graphics. One part works out
 * the design area and its factors anew at each call. Another makes an element fill the canvas,
 * once at creation or again with each frame, depending on the scaler. The two mesh modifiers
 * colour vertices by their height and shift them sideways by it.
 */
#include "client/ui/widgets/ScreenHelpers.h"

#include <algorithm>

#include "engine/core/Describe.h"
#include "engine/core/SceneObject.h"
#include "engine/device/Application.h"
#include "engine/ui/Canvas.h"

namespace Orvex {

using engine::UiVertex;
using engine::Vec2;

namespace {

Vec2 ScreenSize() { return Vec2(engine::Application::ScreenWidth(), engine::Application::ScreenHeight()); }

}  // namespace

ScreenInstance ScreenInstance::Instance() {
    const Vec2 screen = ScreenSize();
    ScreenInstance now;
    now.ScreenRate = screen.x / screen.y;
    // Only one side is computed, and the other keeps its initial value: a screen no wider than the
    // default shape gets its own height, a wider one its own width.
    if (now.ScreenRate <= DefaultRate)
        now.RealHeight = DefaultWidth / now.ScreenRate;
    else
        now.RealWidth = DefaultHeight * now.ScreenRate;
    // Each factor is followed by its inverse: a real width of 1000 on 2000 pixels gives 0.5 and 2.
    now.RealDivSreenWidth = now.RealWidth / screen.x;
    now.SreenDivRealWidth = screen.x / now.RealWidth;
    now.RealDivSreenHeight = now.RealHeight / screen.y;
    now.ScreenDivRealHeight = screen.y / now.RealHeight;
    return now;
}

void ScreenInstance::Describe(engine::TypeBuilder<ScreenInstance>& type) {
    type.Property<&ScreenInstance::Instance>()
        .Property<&ScreenInstance::ScreenRate>()
        .Property<&ScreenInstance::RealWidth>()
        .Property<&ScreenInstance::RealHeight>()
        .Property<&ScreenInstance::RealDivSreenWidth>()
        .Property<&ScreenInstance::SreenDivRealWidth>()
        .Property<&ScreenInstance::RealDivSreenHeight>()
        .Property<&ScreenInstance::ScreenDivRealHeight>();
}

void ScreenMatchSize::OnCreated() {
    if (!Target) Target = GetNode().AsRect();
    if (!Scaler) Scaler = Owner().GetInParents<engine::CanvasScaler>();
    // With atLeast set, FrameStep does the sizing, now and in later frames. Otherwise the size is
    // set once, here.
    if (!Scaler || Scaler->atLeast) return FrameStep();
    const Vec2 screen = ScreenSize(), reference = Scaler->referenceResolution, size = Target->Size();
    if (Scaler->match != 0) {
        // The screen's width in reference units: 2400 by 1200 pixels with a reference height of
        // 600 gives 1200.
        const float width = screen.x / (screen.y / reference.y);
        Target->SetSize({width * reference.y / size.y, reference.y});
    } else {
        const float height = screen.y / (screen.x / reference.x);
        Target->SetSize({reference.x, height * reference.x / size.x});
    }
}

// The window may get another shape.
void ScreenMatchSize::FrameStep() {
    if (!Target || !Scaler || !Scaler->atLeast) return;
    const Vec2 canvas = ScreenSize() / Scaler->Scale(ScreenSize()), size = Target->Size(), ratio = canvas / size;
    // The larger ratio covers the canvas and keeps the element's shape: 100 by 100 on a canvas of
    // 300 by 200 becomes 300 by 300. From then on the larger ratio is 1 and the size stays.
    Target->SetSize(size * std::max(ratio.x, ratio.y));
}

void ScreenMatchSize::Describe(engine::TypeBuilder<ScreenMatchSize>& type) {
    type.Field<&ScreenMatchSize::Scaler>().Field<&ScreenMatchSize::Target>();
}

void UIGradient::SetTopColor(engine::Color color) {
    // The exchange answers with the old colour, so setting the same one again marks nothing.
    if (std::exchange(topColor, color) != color) MarkGraphicsDirty();
}

void UIGradient::SetBottomColor(engine::Color color) {
    if (std::exchange(bottomColor, color) != color) MarkGraphicsDirty();
}

void UIGradient::ModifyMesh(std::vector<UiVertex>& mesh) {
    if (mesh.empty()) return;
    auto [low, high] = std::minmax_element(
        mesh.begin(), mesh.end(), [](const UiVertex& a, const UiVertex& b) { return a.position.y < b.position.y; });
    const float bottom = low->position.y, height = high->position.y - bottom;
    // Replaces the colours that the vertices had. With bottom 10 and height 40, a vertex at 20 is
    // a quarter of the way to the top colour. A mesh without height gets the top colour.
    for (UiVertex& vertex : mesh)
        vertex.color =
            engine::Lerp(bottomColor, topColor, height > 0 ? (vertex.position.y - bottom) / height : 1).Packed();
}

void UIGradient::Describe(engine::TypeBuilder<UIGradient>& type) {
    type.Base<engine::MeshModifier>()
        .Field<&UIGradient::topColor>()
        .Field<&UIGradient::bottomColor>()
        .Method<&UIGradient::SetTopColor>()
        .Method<&UIGradient::SetBottomColor>();
}

void UISlant::ModifyMesh(std::vector<UiVertex>& mesh) {
    // Height 0 stays in place: with a ratio of 0.2, a vertex at height 10 moves 2 to the right and
    // one at -10 moves 2 to the left.
    for (UiVertex& vertex : mesh) vertex.position.x += vertex.position.y * Ratio;
}

void UISlant::Describe(engine::TypeBuilder<UISlant>& type) {
    type.Base<engine::MeshModifier>().Field<&UISlant::Ratio>();
}

}  // namespace Orvex
