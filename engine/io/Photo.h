#pragma once

#include <optional>

#include "engine/io/Png.h"

/// PNG and JPEG pictures. Players bring theirs, too: of any size, damaged, or something else.
namespace engine {

struct PictureSize {
    int width = 0, height = 0;
};

/// As the file tells it; nothing is unpacked. None for what is no picture.
std::optional<PictureSize> SizeOfPicture(ByteView file);
/// None when the file is damaged or no picture.
std::optional<PngImage> DecodePicture(ByteView file);
/// The same, turned as the camera was held.
std::optional<PngImage> DecodeUpright(ByteView file);
/// The pixels of `DecodePicture` without a copy; empty when it gives none.
HeldBytes DecodePicture(ByteView file, int& width, int& height);

/// A part of the picture in another size. The part's corner is counted from the upper left one. Throws
/// std::invalid_argument when it lies outside or a side is below 1.
PngImage Resample(const PngImage& image, int x, int y, PictureSize part, PictureSize size);

}  // namespace engine
