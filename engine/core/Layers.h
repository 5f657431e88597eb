#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// The names of the up to 32 layers, by index; an empty name leaves an index without one.
void NameLayers(std::vector<std::string> names);
/// -1 for a name that no layer has.
int LayerIndex(std::string_view name);
/// One bit; none for an unknown name.
uint32_t LayerMask(std::string_view name);

}  // namespace engine
