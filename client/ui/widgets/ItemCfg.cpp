/*
 * Registers the two lists of references; the component has no behaviour of its own.
 */
#include "client/ui/widgets/ItemCfg.h"

#include "engine/core/Describe.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

namespace Orvex {

void ItemCfg::Describe(engine::TypeBuilder<ItemCfg>& type) {
    type.Field<&ItemCfg::ImageCfgs>().Field<&ItemCfg::TextCfgs>();
}

}  // namespace Orvex
