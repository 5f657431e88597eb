#pragma once

#include <vector>

#include "engine/core/Component.h"

namespace engine {
class Image;
class Text;
}  // namespace engine

namespace Orvex {

/// The images and texts of an item's view, for the script that fills them.
class ItemCfg final : public engine::Component {
public:
    std::vector<engine::Ref<engine::Image>> ImageCfgs;
    std::vector<engine::Ref<engine::Text>> TextCfgs;

    static void Describe(engine::TypeBuilder<ItemCfg>& type);
};

}  // namespace Orvex
