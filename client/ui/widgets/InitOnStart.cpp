/*
 * Refills the looping list beside it at start, and does nothing without one.
 */
#include "client/ui/widgets/InitOnStart.h"

#include "engine/core/SceneObject.h"
#include "engine/ui/ScrollView.h"

namespace Orvex {

void InitOnStart::OnStart() {
    if (auto* list = Owner().Get<engine::LoopScrollView>()) list->RefillCells(0);
}

}  // namespace Orvex
