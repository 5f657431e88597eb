/*
 * Measures frames of the user interface, some with moving or changed elements and some where
 * nothing changes. Each benchmark builds its canvases in a world with a hidden picture that
 * doesn't rasterise, and runs a few frames before it starts to measure. Most then hand Compare the
 * real frame first and a bare loop over the same elements second. In the moving cases both
 * callables share one time variable, which only the bare one advances. StandingPanel times no
 * baseline and counts rebuilds and writes instead.
 */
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

    // Writes through a reference to the caller's pointer and leaves it behind the last vertex, so
    // that elements laid one after another are packed without gaps. There is no bounds check: the
    // caller provides the room.
    void Lay(Vec2 parentSize, const Mat4& parent, UiVertex*& out) const {
        // Equal anchors leave just sizeDelta; anchors from 0 to 1 add the parent's whole size.
        Vec2 size = (anchorMax - anchorMin) * parentSize + sizeDelta;
        // Measured from the parent's centre. With a parent 1136 wide, anchors at 0 and an anchored
        // x of 40, x is 1136 * (0 - 0.5) + 40 = -528.
        Vec2 place = parentSize * (anchorMin + (anchorMax - anchorMin) * pivot - 0.5f) + anchored;
        // Nothing below reads the size, so without this line its arithmetic could be dropped from
        // the baseline.
        benchmark::DoNotOptimize(size);
        Mat4 local(1);
        local[3] = Vec4(place, 0, 1);
        Mat4 world = parent * local;
        for (const UiVertex& vertex : mesh) *out++ = {Vec3(world * Vec4(vertex.position, 1)), vertex.uv, vertex.color};
    }
};

/// A screen with labels over actors, each with its own text, and a HUD of images.
struct Screen {
    // Declared first, so the world exists before the constructor's body creates elements in it.
    // The pointers below point at those elements.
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
            // Twenty to a row: image 45 is in column 5, row 2, at x 5 * 50 - 500 = -250 and y 2 *
            // 60 - 300 = -180.
            image.GetRect().SetAnchoredPosition({i % 20 * 50 - 500, i / 20 * 60 - 300});
            image.fill = Fill::Horizontal;
            hud.push_back(&image);
        }
        // Frames have to go by before Bare is called, since it copies the meshes that the graphics
        // have by then.
        Run();
        Run();
    }
    void Run() { world.Frame(0.016f); }

    // Returns copies, so later changes on the screen don't reach them. Labels come first and
    // images after them; MovingLabels relies on this when it uses a label's number as the index
    // here.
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
    // Room for 131072 vertices. All meshes together must fit, as Lay doesn't check.
    std::vector<UiVertex> vertices(1 << 17);
    float time = 0;
    // Reads the shared time by reference. Each label has its own phase and stays within 500 units
    // sideways and 300 up or down.
    auto place = [&time](int i) {
        return Vec2(std::sin(time + static_cast<float>(i)) * 500, std::cos(time * 0.7f + static_cast<float>(i)) * 300);
    };
    Compare(
        state,
        [&] {
            for (int i = 0; i < labels; ++i)
                screen.texts[static_cast<size_t>(i)]->GetRect().SetAnchoredPosition(place(i));
            // Every tenth image changes its fill, 20 of the 200.
            for (int i = 0; i < images; i += 10)
                screen.hud[static_cast<size_t>(i)]->fillAmount = std::abs(std::sin(time));
            screen.Run();
        },
        [&] {
            // Time moves on here and nowhere else. The frame above uses whatever time the last
            // call of this loop left.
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
    // Taken after the screen's first frames, so that building it isn't counted.
    int64_t rebuilds = Ui::Current().rebuilds, writes = Ui::Current().writes;
    for (auto _ : state) {
        // Fields are assigned, but with the same values each round; the label already reads "Actor
        // 0". An assignment that changes nothing should cause no rebuild.
        screen.hud[0]->fillAmount = 1;
        screen.texts[0]->text = "Actor 0";
        screen.Run();
    }
    // The sum of both counts over all rounds, not per round. It is 0 only if no frame rebuilt or
    // wrote anything.
    state.counters["rebuilds"] = static_cast<double>(Ui::Current().rebuilds - rebuilds + Ui::Current().writes - writes);
}
BENCHMARK(StandingPanel);

/// 300 bars with name, guild and fill that follow their actors, against the bare arithmetic of moving and packing the
/// same vertices. At most 3.
static void HealthBars(benchmark::State& state) {
    struct Bar {
        RectNode* rect;
        Image* fill;
        std::vector<const Graphic*> parts;
    };
    World world;
    Picture::Current().Open({.hidden = true});
    Picture::Current().SetRasterises(false);
    auto& root = SceneObject::CreateElement("bars");
    root.Add<Canvas>();
    std::vector<Bar> bars;
    for (int i = 0; i < 300; ++i) {
        RectNode& rect = *SceneObject::CreateElement("bar", &root.GetNode()).GetRect();
        // The second argument is a null pointer that only carries the type for T; it is never
        // read.
        auto add = [&]<class T>(Vec2 at, T*) -> T& {
            auto& made = SceneObject::CreateElement("part", &rect).Add<T>();
            made.GetRect().SetAnchoredPosition(at);
            return made;
        };
        auto& back = add({0, 0}, static_cast<Image*>(nullptr));
        auto& fill = add({0, 0}, static_cast<Image*>(nullptr));
        auto &name = add({0, 20}, static_cast<Text*>(nullptr)), &guild = add({0, 40}, static_cast<Text*>(nullptr));
        fill.fill = Fill::Horizontal;
        name.text = "<color=#FFD080>Wanderer" + std::to_string(i) + "</color>";
        guild.text = "<color=#80D0FF>Northern Watch</color>";
        bars.push_back({&rect, &fill, {&back, &fill, &name, &guild}});
    }
    // The meshes that the bare loop reads are those the graphics hold after these frames.
    for (int i = 0; i < 3; ++i) world.Frame(0.016f);

    std::vector<UiVertex> packed(1 << 17);
    float time = 0;
    auto place = [&time](size_t i) {
        auto phase = static_cast<float>(i);
        return Vec2(std::sin(time + phase) * 500, std::cos(time * 0.7f + phase) * 300);
    };
    Compare(
        state,
        [&] {
            for (size_t i = 0; i < bars.size(); ++i) {
                bars[i].rect->SetAnchoredPosition(place(i));
                // One bar in ten also changes its fill, 30 of the 300; the others only move.
                if (i % 10 == 0) bars[i].fill->fillAmount = std::abs(std::sin(time));
            }
            world.Frame(0.016f);
        },
        [&] {
            time += 0.016f;
            UiVertex* out = packed.data();
            for (size_t i = 0; i < bars.size(); ++i) {
                Mat4 parent(1);
                parent[3] = Vec4(place(i), 0, 1);
                for (const Graphic* part : bars[i].parts) {
                    Mat4 local(1);
                    // Each part gets the same offset here, though the real ones sit at 0, 20 and
                    // 40: the arithmetic costs the same for any offset.
                    local[3] = Vec4(0, 20, 0, 1);
                    Mat4 world = parent * local;
                    // Reads the live meshes, not copies, so the loop handles as many vertices as
                    // the graphics currently have.
                    for (const UiVertex& vertex : part->Mesh())
                        *out++ = {Vec3(world * Vec4(vertex.position, 1)), vertex.uv, vertex.color};
                }
            }
            benchmark::DoNotOptimize(packed.data());
        });
}
BENCHMARK(HealthBars)->UseManualTime();

/// 40 panels of 100 elements of which nothing changes, against a plain loop that compares their fields. At most 3.
static void StandingPanels(benchmark::State& state) {
    // A pointer to the live graphic beside copies of the values it had when it was made; the bare
    // loop compares the two.
    struct Element {
        const Graphic* graphic;
        Color color;
        Rect rect;
        const TextSettings* text;  // where it is one
        TextSettings settings;
    };
    World world;
    Picture::Current().Open({.hidden = true});
    Picture::Current().SetRasterises(false);
    std::vector<Element> seen;
    for (int panel = 0; panel < 40; ++panel) {
        auto& root = SceneObject::CreateElement("panel");
        root.Add<Canvas>();
        for (int i = 0; i < 50; ++i) {
            auto& row = SceneObject::CreateElement("row", &root.GetNode());
            auto& image = row.Add<Image>();
            auto& text = SceneObject::CreateElement("label", &row.GetNode()).Add<Text>();
            text.text = "Row number " + std::to_string(i);
            seen.push_back({&image, image.color, image.GetRect().LocalRect(), nullptr, {}});
            // The pointer keeps watching the live text, while the last value copies only its
            // TextSettings part.
            seen.push_back({&text, text.color, text.GetRect().LocalRect(), &text, text});
        }
    }
    for (int i = 0; i < 3; ++i) world.Frame(0.016f);
    Compare(
        state, [&] { world.Frame(0.016f); },
        [&] {
            int changed = 0;
            // A comparison stops at the first difference. As nothing changes, each element goes
            // through all its checks, and images skip the last one because their text is null.
            for (const Element& element : seen)
                changed += element.graphic->color != element.color ||
                           element.graphic->GetRect().LocalRect() != element.rect ||
                           (element.text && *element.text != element.settings);
            benchmark::DoNotOptimize(changed);
        });
}
BENCHMARK(StandingPanels)->UseManualTime();

/// A frame in which one element of 40 panels on a screen is switched, against one in which nothing changes. It costs
/// its own panel: at most 1.2.
static void SwitchedElement(benchmark::State& state) {
    World world;
    Picture::Current().Open({.hidden = true});
    Picture::Current().SetRasterises(false);
    auto& screen = SceneObject::CreateElement("screen");
    screen.Add<Canvas>();
    SceneObject* row = nullptr;
    for (int panel = 0; panel < 40; ++panel) {
        auto& root = SceneObject::CreateElement("panel", &screen.GetNode());
        // Each panel has a canvas of its own inside the screen's, which is what lets a change stay
        // within one panel.
        root.Add<Canvas>().overrideSorting = true;
        for (int i = 0; i < 50; ++i) {
            // After the loops this points at the last row of the last panel, the one that is
            // switched.
            row = &SceneObject::CreateElement("row", &root.GetNode());
            row->Add<Image>();
        }
    }
    for (int i = 0; i < 3; ++i) world.Frame(0.016f);
    Compare(
        state,
        [&] {
            // Turns the row off and on by turns, so that every call makes a real change. Both
            // callables run a whole frame of the same world and differ only in this line.
            row->SetActive(!row->IsActive());
            world.Frame(0.016f);
        },
        [&] { world.Frame(0.016f); });
}
BENCHMARK(SwitchedElement)->UseManualTime();

BENCHMARK_MAIN();
