/*
 * Scrolls by changing the content's anchored position, with distances measured in the viewport's
 * space. The pointer handlers move the content at once, while LateStep takes the speed from a
 * drag, or lets free content glide and pulls it back from beyond its end, then tells listeners of
 * a new normalised position. LoopScrollView adds a ring of cell copies on top: RefillCells takes
 * over the count and sizes the content, and ShowCells, run after each scrolling step, gives cells
 * that left the window the indices that entered it.
 */
#include "engine/ui/ScrollView.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Describe.h"
#include "engine/core/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Ui.h"

namespace engine {

namespace {

constexpr float wheelStep = 40;  // units
constexpr float pull = 0.55f;    // of the finger's way that the content takes just beyond its end
constexpr float slowdown = 2;    // of a free content, each second by e to that power
constexpr float pullBack = 12;   // the same for what overshot its end
constexpr float slowest = 1;     // units per second that still count as moving

}  // namespace

RectNode& ScrollView::Viewport() const {
    if (viewport) return *viewport;
    if (RectNode* own = Owner().GetRect()) return *own;
    throw std::logic_error("\"" + Owner().Path() + "\" is no UI element");
}

Rect ScrollView::ContentRect() const {
    if (!content) return {};
    Rect rect = content->LocalRect();
    Vec2 low(Viewport().ToLocal(content->ToWorld({rect.x, rect.y, 0})));
    Vec2 high(Viewport().ToLocal(content->ToWorld({rect.x + rect.width, rect.y + rect.height, 0})));
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

Vec2 ScrollView::NormalizedPosition() const {
    Rect inner = ContentRect(), view = Viewport().LocalRect();
    float x = inner.width - view.width, y = inner.height - view.height;
    // Content 300 wide with its left edge 50 left of a view 100 wide gives 50 / 200 = 0.25. The
    // threshold keeps rounding leftovers out of the divisor.
    return {x > 0.01f ? (view.x - inner.x) / x : 0, y > 0.01f ? (view.y - inner.y) / y : 1};
}

void ScrollView::SetNormalizedPosition(Vec2 position) {
    Rect inner = ContentRect(), view = Viewport().LocalRect();
    Vec2 hidden(std::max(0.0f, inner.width - view.width), std::max(0.0f, inner.height - view.height));
    // The inverse of NormalizedPosition: with 200 units hidden, 0.25 puts the content's left edge
    // 50 units left of the view's.
    Vec2 way = Vec2(view.x, view.y) - hidden * position - Vec2(inner.x, inner.y);
    // Content that fits hangs from the upper side.
    if (hidden.y == 0) way.y = view.y + view.height - inner.y - inner.height;
    MoveBy({horizontal ? way.x : 0, vertical ? way.y : 0});
}

void ScrollView::MoveBy(Vec2 way) {
    if (content && way != Vec2(0)) content->SetAnchoredPosition(content->AnchoredPosition() + way);
}

void ScrollView::StopMovement() {
    m_speed = Vec2(0);
    m_dragging = false;
}

Vec2 ScrollView::Gap() const {
    Rect inner = ContentRect(), view = Viewport().LocalRect();
    // The ways that would align the lower left and the upper right corners. For content larger
    // than the view at most one of them counts on an axis: content from 10 to 310 in a view from 0
    // to 100 has -10 and -210, so it goes back by 10.
    Vec2 low(view.x - inner.x, view.y - inner.y);
    Vec2 high = low + Vec2(view.width - inner.width, view.height - inner.height);
    // Positive when the content must go right or up. What fits lies at the left and upper side.
    float x = inner.width <= view.width ? low.x : std::min(low.x, 0.0f) + std::max(high.x, 0.0f);
    float y = inner.height <= view.height ? high.y : std::min(low.y, 0.0f) + std::max(high.y, 0.0f);
    return {horizontal ? x : 0, vertical ? y : 0};
}

void ScrollView::OnBeginDrag(const PointerEvent& event) {
    auto point = ScreenToLocal(Viewport(), event.position, event.pressCamera.Get());
    if (!point || !content) return;
    m_dragging = true;
    m_grip = *point - content->AnchoredPosition();
    m_speed = Vec2(0);
}

void ScrollView::OnDrag(const PointerEvent& event) {
    auto point = ScreenToLocal(Viewport(), event.position, event.pressCamera.Get());
    if (!m_dragging || !point || !content) return;
    // Reckoned from the grip, not from the last event, so the damping below doesn't add up from
    // one event to the next.
    Vec2 way = *point - m_grip - content->AnchoredPosition();
    MoveBy({horizontal ? way.x : 0, vertical ? way.y : 0});
    // Beyond its end the content follows less and less.
    Vec2 gap = Gap(), size = ViewportSize();
    // For a view of 200 and an overshoot of 100 the factor takes back 57, leaving 43. However far
    // the finger goes, what is left stays below the view's size.
    for (int axis = 0; axis < 2; ++axis)
        if (float over = std::abs(gap[axis]); over > 0) gap[axis] *= 1 - size[axis] * pull / (over * pull + size[axis]);
    MoveBy(gap);
}

void ScrollView::OnScroll(const PointerEvent& event) {
    StopMovement();
    Vec2 way(0);
    (vertical ? way.y : way.x) = -event.wheel * wheelStep;
    MoveBy(way);
    MoveBy(Gap());
}

void ScrollView::LateStep() {
    if (!content) return;
    float seconds = World::Current().time.unscaledDelta;
    if (m_dragging) {
        // A step of 0.02 seconds gives the newest speed a weight of 0.2, so one jerky step hardly
        // decides the throw, and a finger held still brings the speed down before it lets go.
        if (seconds > 0)
            m_speed =
                glm::mix(m_speed, (content->AnchoredPosition() - m_lastPlace) / seconds, std::min(1.0f, seconds * 10));
    } else {
        MoveBy(m_speed * seconds);
        m_speed *= std::exp(-slowdown * seconds);
        Vec2 gap = Gap();
        for (int axis = 0; axis < 2; ++axis) {
            if (gap[axis] != 0) m_speed[axis] *= std::exp(-pullBack * seconds);
            if (std::abs(m_speed[axis]) < slowest) m_speed[axis] = 0;
            // A gap of 10 shrinks by about 2.1 in 0.02 seconds. One of half a unit or less closes
            // whole, as shrinking by a share would never end it.
            if (std::abs(gap[axis]) > 0.5f) gap[axis] *= 1 - std::exp(-pullBack * seconds);
        }
        MoveBy(gap);
    }
    m_lastPlace = content->AnchoredPosition();
    Vec2 position = NormalizedPosition();
    if (position != std::exchange(m_lastPosition, position)) onValueChanged(position);
}

void ScrollView::Describe(TypeBuilder<ScrollView>& type) {
    type.Field<&ScrollView::content>()
        .Field<&ScrollView::viewport>()
        .Field<&ScrollView::horizontal>()
        .Field<&ScrollView::vertical>()
        .Property<&ScrollView::NormalizedPosition, &ScrollView::SetNormalizedPosition>("normalizedPosition")
        .Property<&ScrollView::ViewportSize>("viewportSize")
        .Property<&ScrollView::Changes>("onValueChanged")
        .Method<&ScrollView::StopMovement>();
}

float LoopScrollView::Pitch() const { return cell->GetRect()->Size()[Axis()] + spacing; }

void LoopScrollView::RefillCells(int first) {
    if (!cell || !cell->GetRect() || !content) return;
    cell->SetActive(false);
    StopMovement();
    m_count = std::max(totalCount, 0);
    Vec2 size = content->Size();
    // There is one spacing fewer than there are cells: ten of 50 with spacing 10 take 590.
    size[Axis()] = std::max(0.0f, static_cast<float>(m_count) * Pitch() - spacing);
    content->SetSize(size);
    float hidden = size[Axis()] - ViewportSize()[Axis()];
    // In a view of 200 those leave 390 hidden, so starting at cell 3 means 180 / 390. Cell 9 would
    // pass the end and is held at 1.
    float passed = hidden > 0 ? std::clamp(static_cast<float>(first) * Pitch() / hidden, 0.0f, 1.0f) : 0;
    SetNormalizedPosition(vertical ? Vec2(0, 1 - passed) : Vec2(passed, 1));
    // No index matches -1, so ShowCells places each cell in use again and calls onCell for it.
    for (Shown& shown : m_cells) shown.index = -1;
    ShowCells();
}

void LoopScrollView::ShowCells() {
    if (!cell || !cell->GetRect() || !content || Pitch() <= 0) return;
    RectNode& view = Viewport();
    // One more than fits can be seen in part.
    auto needed = static_cast<size_t>(std::min(std::ceil(ViewportSize()[Axis()] / Pitch()) + 1, 1000.0f));
    while (m_cells.size() < std::min(needed, static_cast<size_t>(m_count))) {
        SceneObject& made = AddChild(*content, *cell);
        made.SetName(cell->Name());
        m_cells.push_back({made});
    }
    // How far the view's start lies from the content's.
    Rect seen = view.LocalRect(), all = content->LocalRect();
    Vec2 start(content->ToLocal(view.ToWorld({seen.x, seen.y + seen.height, 0})));
    float passed = vertical ? all.y + all.height - start.y : start.x - all.x;
    int last = std::max(m_count - static_cast<int>(m_cells.size()), 0);
    int first = std::clamp(static_cast<int>(std::floor(passed / Pitch())), 0, last);
    for (size_t i = 0; i < m_cells.size(); ++i) {
        int index = first + static_cast<int>(i);
        // Each index has its fixed slot: with five slots, going from first 3 to 4 only gives slot
        // 3 the index 8 in place of 3, and the other cells keep what they show.
        const size_t at = static_cast<size_t>(index) % m_cells.size();
        if (!m_cells[at].object) {
            SceneObject& made = AddChild(*content, *cell);  // whose script may add cells itself
            m_cells[at] = {made};
        }
        if (std::exchange(m_cells[at].index, index) == index) continue;
        SceneObject& object = *m_cells[at].object;
        bool used = index < m_count;
        object.SetActive(used);
        if (!used) continue;
        RectNode& rect = *object.GetRect();
        Vec3 place = cell->GetNode().LocalPosition();
        // The place is that of the pivot: in a column, cell 2 of size 50 with pitch 60 and pivot
        // 0.5 lies 145 below the content's upper side.
        float begin = static_cast<float>(index) * Pitch(), size = rect.Size()[Axis()], pivot = rect.Pivot()[Axis()];
        place[Axis()] = vertical ? all.y + all.height - begin - size * (1 - pivot) : all.x + begin + size * pivot;
        rect.SetLocalPosition(place);
        onCell(&object, index);
    }
}

void LoopScrollView::LateStep() {
    ScrollView::LateStep();
    if (m_count > 0) ShowCells();
}

void LoopScrollView::Describe(TypeBuilder<LoopScrollView>& type) {
    type.Base<ScrollView>()
        .Field<&LoopScrollView::cell>()
        .Field<&LoopScrollView::totalCount>()
        .Field<&LoopScrollView::spacing>()
        .Property<&LoopScrollView::Cells>("onCell")
        .Method<&LoopScrollView::RefillCells>();
}

}  // namespace engine
