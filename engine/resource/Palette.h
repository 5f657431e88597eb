#pragma once

#include <map>
#include <optional>
#include <string>

#include "engine/math/Math.h"
#include "engine/resource/Asset.h"

namespace engine {

template <class T>
class TypeBuilder;

/// The colours of the interface by what they are for, from the resource "UI/Colors": lines "soft = AEBAD6". Scene files
/// may name them wherever a colour is expected.
class Palette final : public Asset {
public:
    /// Throws std::runtime_error for what is no colour.
    Palette(std::string name, std::string_view text);

    /// White, and a line in the log, when there is none of that name.
    static Color Find(const std::string& name);
    /// Out of "RRGGBB" or "RRGGBBAA".
    static std::optional<Color> Read(std::string digits);
    static void Describe(TypeBuilder<Palette>& type);

    std::map<std::string, Color> colors;
};

}  // namespace engine
