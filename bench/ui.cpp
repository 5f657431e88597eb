#include <cmath>

#include "bench/Compare.h"
#include "engine/core/SceneObject.h"
#include "engine/render/Picture.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/ui/Ui.h"

using namespace engine;

namespace {

constexpr int labels = 500, images = 200;

/// What a layout needs at the least: each element's place between its anchors, and its vertices at that place.
struct BareElement {
    Vec2 anchorMin, anchorMax, pivot, sizeDelta, anchored;
    std::vector<UiVertex> mesh;

    void Lay(Vec2 parentSize, const Mat4& parent, UiVertex*& out) const {
        Vec2 size = (anchorMax - anchorMin) * parentSize + sizeDelta;
        Vec2 place = parentSize * (anchorMin + (anchorMax - anchorMin) * pivot - 0.5f) + anchored;
        benchmark::DoNotOptimize(size);
        Mat4 local(1);
        local[3] = Vec4(place, 0, 1);
        Mat4 world = parent * local;
        for (const UiVertex& vertex : mesh) *out++ = {Vec3(world * Vec4(vertex.position, 1)), vertex.uv, vertex.color};
    }
};

/// A screen with labels over actors, each with its own text, and a HUD of images.
struct Screen {
    World world;
    std::vector<Text*> texts;
    std::vector<Image*> hud;
    SceneObject* root;

    Screen() {
        Picture::Current().Open({.hidden = true});
        Picture::Current().SetRasterises(false);
        root = &SceneObject::CreateElement("screen");
        root->Add<Canvas>();
        for (int i = 0; i < labels; ++i) {
            auto& text = SceneObject::CreateElement("label", &root->GetNode()).Add<Text>();
            text.text = "Actor " + std::to_string(i);
            texts.push_back(&text);
        }
        for (int i = 0; i < images; ++i) {
            auto& image = SceneObject::CreateElement("image", &root->GetNode()).Add<Image>();
            image.GetRect().SetAnchoredPosition({i % 20 * 50 - 500, i / 20 * 60 - 300});
            image.fill = Fill::Horizontal;
            hud.push_back(&image);
        }
        Run();
        Run();
    }
    void Run() { world.Frame(0.016f); }

    std::vector<BareElement> Bare() const {
        std::vector<BareElement> all;
        auto add = [&](const Graphic& graphic) {
            const RectNode& rect = graphic.GetRect();
            all.push_back({rect.AnchorMin(), rect.AnchorMax(), rect.Pivot(), rect.SizeDelta(), rect.AnchoredPosition(),
                           graphic.Mesh()});
        };
        for (const Text* text : texts) add(*text);
        for (const Image* image : hud) add(*image);
        return all;
    }
};

}  // namespace

/// A frame in which all labels follow their actors and some bars change, against the bare layout arithmetic. At most 3.
static void MovingLabels(benchmark::State& state) {
    Screen screen;
    std::vector<BareElement> bare = screen.Bare();
    std::vector<UiVertex> vertices(1 << 17);
    float time = 0;
    auto place = [&time](int i) {
        return Vec2(std::sin(time + static_cast<float>(i)) * 500, std::cos(time * 0.7f + static_cast<float>(i)) * 300);
    };
    Compare(
        state,
        [&] {
            for (int i = 0; i < labels; ++i)
                screen.texts[static_cast<size_t>(i)]->GetRect().SetAnchoredPosition(place(i));
            for (int i = 0; i < images; i += 10)
                screen.hud[static_cast<size_t>(i)]->fillAmount = std::abs(std::sin(time));
            screen.Run();
        },
        [&] {
            time += 0.016f;
            for (int i = 0; i < labels; ++i) bare[static_cast<size_t>(i)].anchored = place(i);
            UiVertex* out = vertices.data();
            for (const BareElement& element : bare) element.Lay({1136, 640}, Mat4(1), out);
            benchmark::DoNotOptimize(vertices.data());
        });
}
BENCHMARK(MovingLabels)->UseManualTime();

/// A frame in which nothing changes: no triangle is made and no canvas is written.
static void StandingPanel(benchmark::State& state) {
    Screen screen;
    int64_t rebuilds = Ui::Current().rebuilds, writes = Ui::Current().writes;
    for (auto _ : state) {
        screen.hud[0]->fillAmount = 1;
        screen.texts[0]->text = "Actor 0";
        screen.Run();
    }
    state.counters["rebuilds"] = static_cast<double>(Ui::Current().rebuilds - rebuilds + Ui::Current().writes - writes);
}
BENCHMARK(StandingPanel);

BENCHMARK_MAIN();
