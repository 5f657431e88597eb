#pragma once

#include "engine/core/Callback.h"
#include "engine/core/SceneObject.h"
#include "engine/ui/Pointer.h"

namespace Orvex {

/// Turns what pointers do with its object into plain callbacks. An object has one at most, which all its users share:
/// who sets a callback replaces the one before.
class UIEventListener final : public engine::EventTrigger {
public:
    using VoidDelegate = engine::Callback<void(engine::SceneObject*)>;
    using PointerEventDelegate = engine::Callback<void(engine::SceneObject*, const engine::PointerEvent&)>;
    using AxisEventDelegate = engine::Callback<void(engine::SceneObject*, const engine::AxisEvent&)>;

    /// The object's own, added when there is none.
    static UIEventListener& Get(engine::SceneObject& go) { return go.GetOrAdd<UIEventListener>(); }

    VoidDelegate onPointerDown, onPointerUp, onPointerEnter, onPointerExit;
    VoidDelegate onPointerClick;
    VoidDelegate onPointerClickSelf;  // the press met this very object, not one on it
    VoidDelegate onDragBegin, onDragOut;
    PointerEventDelegate onDrag, onDrop;
    AxisEventDelegate onMove;
    VoidDelegate onSelect, onUpdateSelected;
    VoidDelegate onScroll, onSubmit;  // never called

    /// Drags only while somebody wants them: else they belong to the list that the object lies in.
    uint32_t TakenEvents() const override {
        const bool drags = onDragBegin || onDrag || onDragOut;
        return EventTrigger::TakenEvents() | (drags ? Drag : 0u);
    }
    void OnPointerDown(const engine::PointerEvent&) override { onPointerDown(&Owner()); }
    void OnPointerUp(const engine::PointerEvent&) override { onPointerUp(&Owner()); }
    void OnPointerEnter(const engine::PointerEvent&) override { onPointerEnter(&Owner()); }
    void OnPointerExit(const engine::PointerEvent&) override { onPointerExit(&Owner()); }
    void OnPointerClick(const engine::PointerEvent& event) override;
    void OnBeginDrag(const engine::PointerEvent&) override { onDragBegin(&Owner()); }
    void OnDrag(const engine::PointerEvent& event) override { onDrag(&Owner(), event); }
    void OnEndDrag(const engine::PointerEvent&) override { onDragOut(&Owner()); }
    void OnDrop(const engine::PointerEvent& event) override { onDrop(&Owner(), event); }
    void OnMove(const engine::AxisEvent& event) override { onMove(&Owner(), event); }
    void OnSelect() override { onSelect(&Owner()); }
    void OnUpdateSelected() override { onUpdateSelected(&Owner()); }
    static void Describe(engine::TypeBuilder<UIEventListener>& type);
};

}  // namespace Orvex
