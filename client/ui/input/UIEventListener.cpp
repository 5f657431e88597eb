/*
 * Delivers a click to the listener's two click callbacks and lists the callbacks under which other
 * code can reach them.
 */
#include "client/ui/input/UIEventListener.h"

#include "engine/core/Describe.h"
#include "engine/lua/Script.h"

namespace Orvex {

void UIEventListener::OnPointerClick(const engine::PointerEvent& event) {
    // The first callback may destroy the object and this listener with it; the reference then
    // turns empty, and the second call, which would use a dead owner, is left out.
    const engine::Ref<UIEventListener> self = this;
    // A press on a child, such as an icon on a button, skips this callback but still reaches
    // onPointerClick.
    if (event.pressHit == &Owner()) onPointerClickSelf(&Owner());
    if (self) onPointerClick(&Owner());
}

void UIEventListener::Describe(engine::TypeBuilder<UIEventListener>& type) {
    type.Method<&UIEventListener::Get>()
        .Property<&UIEventListener::onPointerDown>()
        .Property<&UIEventListener::onPointerUp>()
        .Property<&UIEventListener::onPointerEnter>()
        .Property<&UIEventListener::onPointerExit>()
        .Property<&UIEventListener::onPointerClick>()
        .Property<&UIEventListener::onPointerClickSelf>()
        .Property<&UIEventListener::onDragBegin>()
        .Property<&UIEventListener::onDrag>()
        .Property<&UIEventListener::onDragOut>()
        .Property<&UIEventListener::onDrop>()
        .Property<&UIEventListener::onMove>()
        .Property<&UIEventListener::onSelect>()
        .Property<&UIEventListener::onUpdateSelected>()
        .Property<&UIEventListener::onScroll>()
        .Property<&UIEventListener::onSubmit>();
}

}  // namespace Orvex
