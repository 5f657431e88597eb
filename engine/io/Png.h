#pragma once

#include "engine/io/Bytes.h"

namespace engine {

struct PngImage {
    int width = 0, height = 0;
    Bytes pixels;  // red, green, blue, alpha; the top row first
};

/// Throws std::invalid_argument when the pixels don't match the size.
Bytes EncodePng(const PngImage& image);

}  // namespace engine
