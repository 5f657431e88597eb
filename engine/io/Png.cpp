/*
 * Packs an RGBA picture into PNG bytes in memory, with stb_image_write compiled privately into
 * this unit and its stdio part left out; size and pixel count are checked first, because the
 * library is handed a bare pointer.
 */
#include "engine/io/Png.h"

#include <stdexcept>

#define STBI_WRITE_NO_STDIO
#define STB_IMAGE_WRITE_STATIC
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image_write.h>

namespace engine {

namespace {

// Of a side: 1 GiB of pixels at most.
constexpr int mostPixels = 16384;

}  // namespace

Bytes EncodePng(const PngImage& image) {
    if (image.width <= 0 || image.height <= 0 || image.width > mostPixels || image.height > mostPixels ||
        image.pixels.size() != size_t{4} * static_cast<size_t>(image.width) * static_cast<size_t>(image.height))
        throw std::invalid_argument("The pixels don't match the picture's size");
    Bytes data;
    auto add = [](void* to, void* bytes, int size) {
        auto* from = static_cast<const uint8_t*>(bytes);
        static_cast<Bytes*>(to)->insert(static_cast<Bytes*>(to)->end(), from, from + size);
    };
    // The last argument is the length of a row in bytes: 4 for each pixel, so 65536 for the widest
    // picture.
    if (!stbi_write_png_to_func(add, &data, image.width, image.height, 4, image.pixels.data(), image.width * 4))
        throw std::runtime_error("The picture can't be packed");
    return data;
}

}  // namespace engine
