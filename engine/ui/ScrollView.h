#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "engine/core/Listeners.h"
#include "engine/core/Node.h"
#include "engine/ui/Pointer.h"

namespace engine {

/// Moves its content behind a window by dragging, with some way to go after the finger has left, or by the wheel.
class ScrollView : public Component, public PointerListener {
public:
    Ref<RectNode> content;
    Ref<RectNode> viewport;  // none: the view's own element
    bool horizontal = true, vertical = true;
    /// Told the normalised position whenever it has changed.
    Listeners<void(Vec2)> onValueChanged;

    /// (0, 0) shows the content's lower left end, (1, 1) the upper right one. Content that fits is at (0, 1).
    Vec2 NormalizedPosition() const;
    void SetNormalizedPosition(Vec2 position);
    Vec2 ViewportSize() const { return Viewport().Size(); }
    /// The content stays where it is, and a drag under way lets go of it.
    void StopMovement();

    uint32_t TakenEvents() const override { return Drag | Wheel; }
    void OnDragPress(const PointerEvent&) override { m_speed = Vec2(0); }
    void OnBeginDrag(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;
    void OnEndDrag(const PointerEvent&) override { m_dragging = false; }
    void OnScroll(const PointerEvent& event) override;
    void LateStep() override;
    void OnDisabled() override { StopMovement(); }
    static void Describe(TypeBuilder<ScrollView>& type);

protected:
    RectNode& Viewport() const;

private:
    Listeners<void(Vec2)> Changes() const { return onValueChanged; }
    /// The content's rectangle in the viewport's space.
    Rect ContentRect() const;
    /// How far the content must move for no gap to show.
    Vec2 Gap() const;
    void MoveBy(Vec2 way);

    Vec2 m_speed{0};  // units per second
    Vec2 m_grip{0};   // where the finger holds the content, in the viewport's space
    Vec2 m_lastPlace{0}, m_lastPosition{0, 1};
    bool m_dragging = false;
};

/// A scroll view over any number of equal cells, of which it makes no more than can be seen at once.
class LoopScrollView final : public ScrollView {
public:
    /// What the cells are copies of, below the content. It is switched off itself.
    Ref<SceneObject> cell;
    int totalCount = 0;
    float spacing = 0;
    /// Told an object and the index of what it shows from now on.
    Listeners<void(SceneObject*, int)> onCell;

    /// Shows all cells anew, the one of that index first.
    void RefillCells(int first = 0);

    void LateStep() override;
    static void Describe(TypeBuilder<LoopScrollView>& type);

private:
    struct Shown {
        Ref<SceneObject> object;
        int index = -1;
    };
    Listeners<void(SceneObject*, int)> Cells() const { return onCell; }
    int Axis() const { return vertical; }
    float Pitch() const;
    void ShowCells();

    std::vector<Shown> m_cells;
    int m_count = 0;  // as last filled
};

}  // namespace engine
