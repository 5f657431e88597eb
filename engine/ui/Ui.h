#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/core/World.h"
#include "engine/ui/CanvasContent.h"

namespace engine {

class LayoutGroup;
class Node;

/// All canvases, brought up to date once a frame, after the late steps, and handed to the picture.
class Ui final : public WorldModule {
public:
    explicit Ui(World& world);
    ~Ui() override;
    static Ui& Current() { return World::Current().Module<Ui>(); }

    /// All graphics that pointers can meet there, the foremost first.
    std::vector<PointerHit> HitsAt(Vec2 screenPoint);
    /// Where that is, in pixels: for questions about many places. Without canvases that stand in the world.
    std::vector<Rect> PointerAreas();

    /// Draws a text for one frame, over everything. The box is in pixels, counted from the upper left corner of the
    /// screen.
    void DrawText(std::string text, Rect box, int fontSize, Color color);

    /// How often the triangles of a graphic were made, and the vertices of a canvas written, since the start.
    int64_t rebuilds = 0, writes = 0;

    void Add(Canvas& canvas);
    void Remove(Canvas& canvas);
    /// A part of canvases has come or gone there: it matters to the one above, and to those below.
    void TellCanvases(Node& node);
    void Add(LayoutGroup& group) { m_layouts.push_back(&group); }
    void Remove(LayoutGroup& group) { std::erase(m_layouts, &group); }

private:
    struct ScreenText;

    void PlaceCanvases();
    void Update();
    void AddBatches(const Camera* camera, std::vector<UiBatch>& batches);

    std::vector<std::unique_ptr<CanvasContent>> m_canvases;
    std::vector<LayoutGroup*> m_layouts;
    std::unique_ptr<ScreenText> m_screenText;
    bool m_fresh = false;  // brought up to date for this drawing
};

/// A copy below the parent, at its origin and on its layer.
SceneObject& AddChild(Node& parent, const SceneObject& original);

/// Makes fonts and all parts of the UI known to scene files, templates and scripts, and lets `Resources` load fonts.
void RegisterUiTypes();

}  // namespace engine
