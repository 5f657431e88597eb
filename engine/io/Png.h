#pragma once

#include <optional>

#include "engine/io/Bytes.h"

namespace engine {

struct PngImage {
    int width = 0, height = 0;
    Bytes pixels;  // red, green, blue, alpha; the top row first
};

/// None when the data is damaged or no PNG.
std::optional<PngImage> DecodePng(ByteView data);
/// The same without a copy; without pixels when it is none.
HeldBytes DecodePng(ByteView data, int& width, int& height);
/// Throws std::invalid_argument when the pixels don't match the size.
Bytes EncodePng(const PngImage& image);

}  // namespace engine
