#pragma once

#include <charconv>
#include <cmath>
#include <optional>
#include <string_view>
#include <type_traits>

#include "engine/text/Words.h"

namespace Orvex {

using engine::Trimmed;

/// The whole text, blanks around it aside, as a number with a point as decimal separator; none when it is something
/// else or out of range.
template <class Number>
std::optional<Number> ParseNumber(std::string_view text) {
    text = Trimmed(text);
    if (text.size() > 1 && text[0] == '+' && text[1] != '-') text.remove_prefix(1);
    Number value{};
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
    if constexpr (std::is_floating_point_v<Number>)
        if (!std::isfinite(value)) return std::nullopt;
    return value;
}

}  // namespace Orvex
