/*
 * Keeps the registered canvases and turns them into batches for the picture, hits for pointers and
 * areas in pixels. The Animation and Following steps place the canvases and clear m_fresh. The
 * Drawing step, or a request for batches that comes first, then runs Update, which sets the flag,
 * so the work isn't repeated until something clears it. The End step clears it too and drops the
 * texts that were asked for during the frame.
 */
#include "engine/ui/Ui.h"

#include <algorithm>
#include <limits>

#include "engine/core/Layers.h"
#include "engine/core/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/TextLayout.h"

namespace engine {

/// Texts that are drawn for one frame. Their boxes hang from the upper side of the screen.
struct Ui::ScreenText {
    struct Line {
        TextSettings settings;
        Rect box;
        Color color;
    };
    std::vector<Line> lines;
    std::vector<std::vector<UiVertex>> drawn;

    // The vertices are kept in drawn, a member, so they outlive this call and last until the next
    // one clears them.
    void AddBatches(std::vector<UiBatch>& batches) {
        drawn.clear();
        const AssetPtr<Font>& font = Fonts::Current().Default();
        auto height = static_cast<float>(Picture::Current().Height());
        std::vector<UiVertex> vertices;
        for (const Line& line : lines) {
            TextLayout layout;
            layout.Arrange(line.settings, line.color, line.box.width);
            Rect box = line.box;
            // Turns a box that hangs from the upper side into one counted from below: on a screen
            // 1080 high, y 10 with height 20 becomes 1050.
            box.y = height - box.y - box.height;
            vertices.clear();
            if (font->HasDrawn(layout.AddTo(vertices, box, 1))) drawn.push_back(vertices);
        }
        for (auto& text : drawn) {
            UiBatch& batch = batches.emplace_back();
            batch.vertices = text;
            batch.texture = font->GetTexture().get();
            // The largest int, so no canvas can have a higher order than these texts.
            batch.order = std::numeric_limits<int>::max();
        }
    }
};

// The steps and the picture's callback capture this, so the object has to stay alive and in place
// as long as they can be called.
Ui::Ui(World& world) : m_screenText(std::make_unique<ScreenText>()) {
    world.Module<Fonts>();
    world.Module<Picture>().AddUi(
        [this](const Camera* camera, std::vector<UiBatch>& batches) { AddBatches(camera, batches); });
    // Late steps place things by their canvas, and follow steps where the cameras have taken it.
    for (Stage stage : {Stage::Animation, Stage::Following})
        world.AddStep(stage, "canvas places", [this](float) {
            m_fresh = false;
            PlaceCanvases();
        });
    world.AddStep(Stage::Drawing, "canvases", [this](float) {
        if (!m_fresh) Update();
    });
    world.AddStep(Stage::End, "canvases' end", [this](float) {
        m_fresh = false;
        m_screenText->lines.clear();
        Fonts::Current().EndFrame();
    });
}

Ui::~Ui() = default;

void Ui::Add(Canvas& canvas) { m_canvases.push_back(std::make_unique<CanvasContent>(canvas)); }

void Ui::Remove(Canvas& canvas) {
    // Destroys the content that was made for this canvas. One that was never added changes
    // nothing.
    std::erase_if(m_canvases, [&](auto& content) { return &content->GetCanvas() == &canvas; });
}

void Ui::TellCanvases(Node& node) {
    node.MarkTreeChanged();
    for (auto& content : m_canvases)
        if (content->GetCanvas().GetNode().IsBelow(node)) content->MarkStale();
}

void Ui::PlaceCanvases() {
    // Counts with an index and reads the size anew, so the loop stays valid should the list grow
    // on the way. Iterators would not survive that.
    for (size_t i = 0; i < m_canvases.size(); ++i) m_canvases[i]->GetCanvas().Place();
}

void Ui::Update() {
    // The canvases are placed before the layouts run, and the contents are refreshed last, when
    // both are settled.
    m_fresh = true;
    PlaceCanvases();
    // Hidden panels wait until they are shown again.
    int out = LayerIndex("outui");
    for (size_t i = 0; i < m_layouts.size(); ++i)
        if (m_layouts[i]->Owner().layer != out) m_layouts[i]->Update();
    for (auto& content : m_canvases) content->IsUsed();
    Fonts::Current().Work();
    // When a font's texture begins anew on the way, what was written before that is worthless.
    for (int tries = 0; tries < 3; ++tries) {
        for (auto& content : m_canvases)
            if (content->IsUsed() && content->GetCanvas().Owner().layer != out) content->Refresh();
        if (!Fonts::Current().HasNews()) break;
        Fonts::Current().TellRebuilds();
    }
    Fonts::Current().Work();
}

void Ui::AddBatches(const Camera* camera, std::vector<UiBatch>& batches) {
    if (!m_fresh) Update();
    int out = LayerIndex("outui");
    for (auto& content : m_canvases)
        if (content->IsUsed() && content->GetCanvas().Owner().layer != out) content->AddBatches(camera, batches);
    // Only the call without a camera adds the texts, so they aren't repeated for each camera.
    if (!camera) m_screenText->AddBatches(batches);
}

std::vector<PointerHit> Ui::HitsAt(Vec2 screenPoint) {
    int out = LayerIndex("outui");
    std::vector<CanvasContent*> used;
    // Goes through the canvases backwards, and the stable sort keeps that order among equals: of A
    // and B, added in this order and neither before the other, B comes first.
    for (auto content = m_canvases.rbegin(); content != m_canvases.rend(); ++content)
        if ((*content)->IsUsed() && (*content)->GetCanvas().Owner().layer != out) used.push_back(content->get());
    std::stable_sort(used.begin(), used.end(),
                     [](const CanvasContent* a, const CanvasContent* b) { return a->IsBefore(*b); });
    std::vector<PointerHit> hits;
    for (CanvasContent* content : used) content->AddHits(screenPoint, hits);
    return hits;
}

std::vector<Rect> Ui::PointerAreas() {
    int out = LayerIndex("outui");
    std::vector<Rect> areas;
    for (auto& content : m_canvases)
        if (content->IsUsed() && content->GetCanvas().Owner().layer != out) content->AddAreas(areas);
    return areas;
}

void Ui::DrawText(std::string text, Rect box, int fontSize, Color color) {
    TextSettings settings;
    settings.text = std::move(text);
    settings.fontSize = fontSize;
    // The line waits here until the End step, so a text that should stay has to be asked for again
    // in each frame.
    m_screenText->lines.push_back({std::move(settings), box, color});
}

}  // namespace engine
