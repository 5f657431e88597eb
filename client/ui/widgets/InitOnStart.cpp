#include "client/ui/widgets/InitOnStart.h"

#include "engine/core/Describe.h"
#include "engine/core/SceneObject.h"
#include "engine/ui/ScrollView.h"

namespace Orvex {

void InitOnStart::OnStart() {
    if (auto* list = Owner().Get<engine::LoopScrollView>()) list->RefillCells(0);
}

void InitOnStart::Describe(engine::TypeBuilder<InitOnStart>& type) {
    type.Name("Orvex.InitOnStart").Base<engine::Component>();
}

}  // namespace Orvex
