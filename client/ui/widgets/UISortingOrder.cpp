/*
 * Stores a drawing order and hands it on to the object's canvas, added if missing, or to the
 * renderers in its tree. SetOrder applies it at once, and OnStart applies whatever the fields hold
 * by then.
 */
#include "client/ui/widgets/UISortingOrder.h"

#include "engine/core/Describe.h"
#include "engine/core/SceneObject.h"
#include "engine/render/Renderer.h"
#include "engine/ui/Canvas.h"

namespace Orvex {

UISortingOrder& UISortingOrder::Get(engine::SceneObject& object) { return object.GetOrAdd<UISortingOrder>(); }

void UISortingOrder::SetOrder(int order, bool isUI) {
    m_Order = order;
    m_IsUI = isUI;
    Apply();
}

void UISortingOrder::Apply() {
    if (!m_IsUI) {
        // Renderers that join the tree later keep their own order until the next SetOrder.
        for (auto* renderer : Owner().GetInTree<engine::Renderer>()) renderer->sortingOrder = m_Order;
        return;
    }
    auto& canvas = Owner().GetOrAdd<engine::Canvas>();
    canvas.overrideSorting = true;
    canvas.sortingOrder = m_Order;
}

void UISortingOrder::Describe(engine::TypeBuilder<UISortingOrder>& type) {
    type.Field<&UISortingOrder::m_Order>()
        .Field<&UISortingOrder::m_IsUI>()
        .Method<&UISortingOrder::Get>()
        .Method<&UISortingOrder::SetOrder>();
}

}  // namespace Orvex
