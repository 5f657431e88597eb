#include "engine/io/Photo.h"

#include <gtest/gtest.h>

#define STBI_WRITE_NO_STDIO
#define STB_IMAGE_WRITE_STATIC
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image_write.h>

using namespace engine;

namespace {

/// A photo of 32 x 16 whose upper left quarter is white, with a note of how the camera was held.
Bytes Photo(uint8_t orientation, bool lowFirst) {
    Bytes pixels(32 * 16 * 3), file;
    for (size_t y = 0; y < 8; ++y) std::fill_n(&pixels[y * 32 * 3], 16 * 3, uint8_t{255});
    auto add = [](void* to, void* bytes, int size) {
        auto* from = static_cast<const uint8_t*>(bytes);
        static_cast<Bytes*>(to)->insert(static_cast<Bytes*>(to)->end(), from, from + size);
    };
    stbi_write_jpg_to_func(add, &file, 32, 16, 3, pixels.data(), 95);
    Bytes notes{0xFF, 0xE1, 0, 34, 'E', 'x', 'i', 'f', 0, 0};
    const Bytes high{'M', 'M', 0, 42, 0, 0, 0, 8, 0, 1, 1, 0x12, 0, 3, 0, 0, 0, 1, 0, orientation, 0, 0, 0, 0, 0, 0};
    const Bytes low{'I', 'I', 42, 0, 8, 0, 0, 0, 1, 0, 0x12, 1, 3, 0, 1, 0, 0, 0, orientation, 0, 0, 0, 0, 0, 0, 0};
    const Bytes& list = lowFirst ? low : high;
    notes.insert(notes.end(), list.begin(), list.end());
    file.insert(file.begin() + 2, notes.begin(), notes.end());
    return file;
}

bool IsWhite(const PngImage& image, int x, int y) {
    const int pixel = y * image.width + x;
    return image.pixels[4 * static_cast<size_t>(pixel)] > 128;
}

}  // namespace

TEST(PhotoTest, PhotosStandAsTheCameraWasHeld) {
    struct Case {
        uint8_t orientation;
        bool lies, right, below;  // where the white quarter is
    };
    for (auto [orientation, lies, right, below] :
         {Case{1, false, false, false}, Case{2, false, true, false}, Case{3, false, true, true},
          Case{4, false, false, true}, Case{5, true, false, false}, Case{6, true, true, false},
          Case{7, true, true, true}, Case{8, true, false, true}, Case{9, false, false, false}}) {
        SCOPED_TRACE(int{orientation});
        auto image = DecodeUpright(Photo(orientation, orientation % 2));
        ASSERT_TRUE(image);
        EXPECT_EQ(image->width, lies ? 16 : 32);
        EXPECT_EQ(image->height, lies ? 32 : 16);
        const int x = image->width / 4, y = image->height / 4;
        for (int across : {0, 1})
            for (int down : {0, 1})
                EXPECT_EQ(IsWhite(*image, x + 2 * x * across, y + 2 * y * down), across == right && down == below);
    }
}

TEST(PhotoTest, DamagedNotesAndPicturesDoNoHarm) {
    const Bytes photo = Photo(6, false);
    for (size_t length = 0; length < 80; ++length) EXPECT_FALSE(DecodeUpright(ByteView(photo).first(length))) << length;
    for (size_t at = 2; at < 38; ++at) {
        Bytes damaged = photo;
        damaged[at] = 0xFF;
        DecodeUpright(damaged);
    }
    Bytes crowded = photo;
    constexpr uint8_t tableMark[] = {0xFF, 0xC4};
    std::fill_n(std::ranges::search(crowded, tableMark).begin() + 5, 16, uint8_t{255});  // codes of each length
    EXPECT_FALSE(DecodePicture(crowded));
}

TEST(PhotoTest, APartGetsAnotherSize) {
    const PngImage image = *DecodePicture(Photo(1, false));
    const PngImage part = Resample(image, 16, 0, {16, 16}, {4, 2});
    EXPECT_EQ(part.pixels.size(), 4u * 4 * 2);
    EXPECT_FALSE(IsWhite(part, 0, 0));
    EXPECT_TRUE(IsWhite(Resample(image, 0, 0, {32, 8}, {3, 3}), 0, 0));
    EXPECT_THROW(Resample(image, 17, 0, {16, 16}, {4, 4}), std::invalid_argument);
}
