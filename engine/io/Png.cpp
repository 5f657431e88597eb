#include "engine/io/Png.h"

#include <limits>
#include <memory>
#include <stdexcept>

#define STBI_ONLY_PNG
#define STBI_NO_STDIO
#define STB_IMAGE_STATIC
#define STB_IMAGE_IMPLEMENTATION
#include <stb/stb_image.h>
#define STBI_WRITE_NO_STDIO
#define STB_IMAGE_WRITE_STATIC
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image_write.h>

namespace engine {

namespace {

// Of a side: 1 GiB of pixels at most.
constexpr int mostPixels = 16384;

}  // namespace

HeldBytes DecodePng(ByteView data, int& width, int& height) {
    if (data.size() > static_cast<size_t>(std::numeric_limits<int>::max())) return {};
    int size = static_cast<int>(data.size()), channels = 0;
    if (!stbi_info_from_memory(data.data(), size, &width, &height, &channels)) return {};
    // A pixel takes a bit at least, and packed data grows by no more than 1032.
    if (width > mostPixels || height > mostPixels ||
        static_cast<size_t>(width) * static_cast<size_t>(height) / 8 > data.size() * 1032)
        return {};
    stbi_uc* pixels = stbi_load_from_memory(data.data(), size, &width, &height, &channels, 4);
    if (!pixels) return {};
    return {pixels, size_t{4} * static_cast<size_t>(width) * static_cast<size_t>(height)};
}

std::optional<PngImage> DecodePng(ByteView data) {
    PngImage image;
    const HeldBytes pixels = DecodePng(data, image.width, image.height);
    if (pixels.empty()) return std::nullopt;
    image.pixels.assign(pixels.begin(), pixels.end());
    return image;
}

Bytes EncodePng(const PngImage& image) {
    if (image.width <= 0 || image.height <= 0 || image.width > mostPixels || image.height > mostPixels ||
        image.pixels.size() != size_t{4} * static_cast<size_t>(image.width) * static_cast<size_t>(image.height))
        throw std::invalid_argument("The pixels don't match the picture's size");
    Bytes data;
    auto add = [](void* to, void* bytes, int size) {
        auto* from = static_cast<const uint8_t*>(bytes);
        static_cast<Bytes*>(to)->insert(static_cast<Bytes*>(to)->end(), from, from + size);
    };
    if (!stbi_write_png_to_func(add, &data, image.width, image.height, 4, image.pixels.data(), image.width * 4))
        throw std::runtime_error("The picture can't be packed");
    return data;
}

}  // namespace engine
