#include "client/ui/widgets/ItemCfg.h"

#include "engine/core/Describe.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

namespace Orvex {

void ItemCfg::Describe(engine::TypeBuilder<ItemCfg>& type) {
    type.Name("Orvex.ItemCfg")
        .Base<engine::Component>()
        .Field<&ItemCfg::ImageCfgs>("ImageCfgs")
        .Field<&ItemCfg::TextCfgs>("TextCfgs");
}

}  // namespace Orvex
