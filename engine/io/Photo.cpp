#include "engine/io/Photo.h"

#include <algorithm>
#include <limits>
#include <stdexcept>
#include <utility>

#define STBI_ONLY_PNG
#define STBI_ONLY_JPEG
#define STBI_NO_STDIO
#define STB_IMAGE_STATIC
#define STB_IMAGE_IMPLEMENTATION
#include <stb/stb_image.h>
#define STB_IMAGE_RESIZE_STATIC
#define STB_IMAGE_RESIZE_IMPLEMENTATION
#include <stb/stb_image_resize.h>

namespace engine {

namespace {

constexpr int mostPixels = 16384;  // of a side: 1 GiB of pixels at most

size_t Count(int width, int height) { return static_cast<size_t>(width) * static_cast<size_t>(height); }

/// A number of the notes that cameras leave in a file, in either order of bytes.
struct Notes {
    ByteView bytes;
    bool lowFirst = false;

    uint32_t Number(size_t at, size_t length) const {
        if (at > bytes.size() || bytes.size() - at < length) return 0;
        uint32_t number = 0;
        for (size_t i = 0; i < length; ++i) number = number << 8 | bytes[at + (lowFirst ? length - 1 - i : i)];
        return number;
    }
};

/// 1: as it is; 2 to 8 are the turns and mirrorings of the photo formats' common notes.
uint32_t OrientationIn(ByteView segment) {
    constexpr std::string_view name("Exif\0\0", 6);
    if (!AsText(segment).starts_with(name)) return 1;
    Notes notes{segment.subspan(name.size())};
    notes.lowFirst = notes.Number(0, 2) == 0x4949;
    const size_t list = notes.Number(4, 4);
    for (size_t i = 0, count = notes.Number(list, 2); i < count; ++i) {
        const size_t entry = list + 2 + 12 * i;
        if (entry >= notes.bytes.size()) break;
        if (notes.Number(entry, 2) == 0x0112) return notes.Number(entry + 8, 2);
    }
    return 1;
}

uint32_t OrientationOf(ByteView file) {
    const Notes segments{file};
    if (segments.Number(0, 2) != 0xFFD8) return 1;
    // Each begins with its mark and its length, which counts itself. The picture follows the last one.
    for (size_t at = 2; segments.Number(at, 1) == 0xFF && segments.Number(at, 2) != 0xFFDA;) {
        const size_t length = segments.Number(at + 2, 2);
        if (length < 2 || length > file.size() - at - 2) break;
        if (segments.Number(at, 2) == 0xFFE1)
            if (const uint32_t found = OrientationIn(file.subspan(at + 4, length - 2)); found != 1) return found;
        at += 2 + length;
    }
    return 1;
}

/// No table of a JPEG file has more codes than there are bytes. The library has room for these, and doesn't count.
bool AreTablesWhole(ByteView file) {
    const Notes parts{file};
    if (parts.Number(0, 1) != 0xFF) return true;
    for (size_t at = 0; at + 1 < file.size();) {
        const uint8_t mark = file[at + 1];
        if (file[at] != 0xFF || mark == 0xFF) {
            ++at;
        } else if (mark == 0xD9) {
            break;  // the end: what follows is no part of the picture
        } else if (mark == 0 || (mark >= 0xD0 && mark <= 0xD8)) {
            at += 2;  // without a length: the beginning, and what stands among the pixels
        } else {
            const size_t end = at + 2 + std::max(parts.Number(at + 2, 2), 2u);
            for (size_t table = at + 4; mark == 0xC4 && table < end;) {
                uint32_t codes = 0;
                for (size_t length = 1; length <= 16; ++length) codes += parts.Number(table + length, 1);
                if (codes > 256) return false;
                table += 17 + codes;
            }
            at = end;
        }
    }
    return true;
}

PngImage Turned(const PngImage& image, uint32_t orientation) {
    const bool lies = orientation >= 5;
    const int width = lies ? image.height : image.width, height = lies ? image.width : image.height;
    PngImage turned{width, height, Bytes(image.pixels.size())};
    const bool mirrored = orientation == 2 || orientation == 3 || orientation == 7 || orientation == 8;
    const bool upsideDown = orientation == 3 || orientation == 4 || orientation == 6 || orientation == 7;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            int fromX = lies ? y : x, fromY = lies ? x : y;
            if (mirrored) fromX = image.width - 1 - fromX;
            if (upsideDown) fromY = image.height - 1 - fromY;
            std::copy_n(&image.pixels[4 * (Count(image.width, fromY) + static_cast<size_t>(fromX))], 4,
                        &turned.pixels[4 * (Count(width, y) + static_cast<size_t>(x))]);
        }
    return turned;
}

}  // namespace

std::optional<PictureSize> SizeOfPicture(ByteView file) {
    if (file.size() > static_cast<size_t>(std::numeric_limits<int>::max()) || !AreTablesWhole(file))
        return std::nullopt;
    PictureSize size;
    int channels = 0;
    if (!stbi_info_from_memory(file.data(), static_cast<int>(file.size()), &size.width, &size.height, &channels) ||
        size.width < 1 || size.height < 1)
        return std::nullopt;
    return size;
}

HeldBytes DecodePicture(ByteView file, int& width, int& height) {
    auto size = SizeOfPicture(file);
    // No packing saves more than this.
    if (!size || size->width > mostPixels || size->height > mostPixels ||
        Count(size->width, size->height) / 8 > file.size() * 1032)
        return {};
    int channels = 0;
    stbi_uc* pixels = stbi_load_from_memory(file.data(), static_cast<int>(file.size()), &width, &height, &channels, 4);
    return pixels ? HeldBytes(pixels, 4 * Count(width, height)) : HeldBytes();
}

std::optional<PngImage> DecodePicture(ByteView file) {
    PngImage image;
    const HeldBytes pixels = DecodePicture(file, image.width, image.height);
    if (pixels.empty()) return std::nullopt;
    image.pixels.assign(pixels.begin(), pixels.end());
    return image;
}

std::optional<PngImage> DecodeUpright(ByteView file) {
    auto image = DecodePicture(file);
    const uint32_t orientation = OrientationOf(file);
    if (image && orientation >= 2 && orientation <= 8) return Turned(*image, orientation);
    return image;
}

PngImage Resample(const PngImage& image, int x, int y, PictureSize part, PictureSize size) {
    if (x < 0 || y < 0 || part.width < 1 || part.height < 1 || part.width > image.width - x ||
        part.height > image.height - y || size.width < 1 || size.height < 1)
        throw std::invalid_argument("The part lies outside the picture, or the new size is none");
    PngImage made{size.width, size.height, Bytes(4 * Count(size.width, size.height))};
    const uint8_t* corner = &image.pixels[4 * (Count(image.width, y) + static_cast<size_t>(x))];
    if (!stbir_resize_uint8(corner, part.width, part.height, image.width * 4, made.pixels.data(), size.width,
                            size.height, 0, 4))
        throw std::runtime_error("The picture can't be brought to another size");
    return made;
}

}  // namespace engine
