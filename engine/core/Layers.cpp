/*
 * Holds one list of layer names for the whole program, where a name's place is its layer index,
 * and turns names into indices and mask bits.
 */
#include "engine/core/Layers.h"

#include <algorithm>

namespace engine {

namespace {

std::vector<std::string>& Names() {
    static std::vector<std::string> names{"Default"};
    return names;
}

}  // namespace

void NameLayers(std::vector<std::string> names) {
    // Index 31 is the last with a bit in the mask.
    names.resize(std::min<size_t>(names.size(), 32));
    Names() = std::move(names);
}

int LayerIndex(std::string_view name) {
    auto& names = Names();
    auto found = std::find(names.begin(), names.end(), name);
    // Without the check an empty name would find the first unnamed index.
    return name.empty() || found == names.end() ? -1 : static_cast<int>(found - names.begin());
}

uint32_t LayerMask(std::string_view name) {
    int index = LayerIndex(name);
    return index < 0 ? 0 : 1u << index;
}

}  // namespace engine
