/*
 * Writes small pictures with libpng, libjpeg and stb, reads them back with the engine's decoders
 * and compares the pixels. The writers use few, known colors, so the wanted result can be worked
 * out for each format. Photo also puts an orientation note into a JPEG, which DecodeUpright has to
 * obey. Further tests damage such files on purpose: a decoder must refuse them, or give black
 * where no color is defined.
 */
#include "engine/io/Photo.h"

#include <gtest/gtest.h>

#include <cstdio>  // for jpeglib.h

#include <jpeglib.h>
#include <png.h>

#define STBI_WRITE_NO_STDIO
#define STB_IMAGE_WRITE_STATIC
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image_write.h>

using namespace engine;

namespace {

/// A photo of 32 x 16 whose upper left quarter is white, with a note of how the camera was held.
Bytes Photo(uint8_t orientation, bool lowFirst) {
    // Starts all black; the next line whitens the left 16 pixels of the upper 8 rows.
    Bytes pixels(32 * 16 * 3), file;
    for (size_t y = 0; y < 8; ++y) std::fill_n(&pixels[y * 32 * 3], 16 * 3, uint8_t{255});
    auto add = [](void* to, void* bytes, int size) {
        auto* from = static_cast<const uint8_t*>(bytes);
        static_cast<Bytes*>(to)->insert(static_cast<Bytes*>(to)->end(), from, from + size);
    };
    stbi_write_jpg_to_func(add, &file, 32, 16, 3, pixels.data(), 95);
    // The length 34 counts its own 2 bytes, the 6 of the Exif mark and the 26 of either list
    // below. A list of another length needs another number here.
    Bytes notes{0xFF, 0xE1, 0, 34, 'E', 'x', 'i', 'f', 0, 0};
    // Both lists hold the same single entry, the tag 0x0112 for the orientation. MM puts the high
    // byte of each number first, II the low one.
    const Bytes high{'M', 'M', 0, 42, 0, 0, 0, 8, 0, 1, 1, 0x12, 0, 3, 0, 0, 0, 1, 0, orientation, 0, 0, 0, 0, 0, 0};
    const Bytes low{'I', 'I', 42, 0, 8, 0, 0, 0, 1, 0, 0x12, 1, 3, 0, 1, 0, 0, 0, orientation, 0, 0, 0, 0, 0, 0, 0};
    const Bytes& list = lowFirst ? low : high;
    notes.insert(notes.end(), list.begin(), list.end());
    // A JPEG must begin with its two-byte start mark, so the notes go right behind it.
    file.insert(file.begin() + 2, notes.begin(), notes.end());
    return file;
}

// Not a multiple of 8, so packed rows end inside a byte and JPEG blocks are cut at the edge.
constexpr int side = 9;

/// Four shades aslant. In color they come as so much red, the rest of green, no blue and, where there is one, an alpha
/// like the red.
int Shade(int x, int y) { return (x + 2 * y) % 4; }

Bytes Png(int color, int bits, int interlace, int paletteLength = 4) {
    Bytes file;
    png_structp png = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
    png_infop info = png_create_info_struct(png);
    auto write = [](png_structp to, png_bytep bytes, size_t size) {
        auto& all = *static_cast<Bytes*>(png_get_io_ptr(to));
        all.insert(all.end(), bytes, bytes + size);
    };
    png_set_write_fn(png, &file, write, nullptr);
    // Turns off libpng's check of the indices, because a short palette is meant to leave some of
    // them without a color.
    png_set_check_for_invalid_index(png, -1);
    png_set_IHDR(png, info, side, side, bits, color, interlace, 0, 0);
    if (color == PNG_COLOR_TYPE_PALETTE) {
        // The same colors and alphas that the other kinds get from their samples: shade 1 is 85
        // red, 170 green and alpha 85.
        const png_color colors[] = {{0, 255, 0}, {85, 170, 0}, {170, 85, 0}, {255, 0, 0}};
        const png_byte alpha[] = {0, 85, 170, 255};
        png_set_PLTE(png, info, colors, paletteLength);
        png_set_tRNS(png, info, alpha, paletteLength, nullptr);
    }
    png_write_info(png, info);
    // Rows are handed over with a byte for each pixel, and libpng packs them when there are fewer
    // than 8 bits.
    png_set_packing(png);
    // Adam7 takes seven passes, and libpng wants the whole picture again in each; without it there
    // is one.
    const int most = (1 << bits) - 1, passes = png_set_interlace_handling(png);
    for (int pass = 0; pass < passes; ++pass)
        for (int y = 0; y < side; ++y) {
            Bytes row;
            for (int x = 0; x < side; ++x) {
                // Spreads the four shades over the range of the samples: with 8 bits 0, 85, 170
                // and 255, but with 1 bit 0, 0, 0 and 1.
                const int shade = Shade(x, y), value = shade * most / 3;
                std::vector<int> samples{color == PNG_COLOR_TYPE_PALETTE ? shade : value};
                // A palette picture has the color bit set too, yet stores just one index for each
                // pixel, so it has to be kept out.
                if (color & PNG_COLOR_MASK_COLOR && color != PNG_COLOR_TYPE_PALETTE)
                    samples.insert(samples.end(), {most - value, 0});
                if (color & PNG_COLOR_MASK_ALPHA) samples.push_back(value);
                for (int sample : samples) {
                    // PNG stores the high byte of a 16-bit sample first.
                    if (bits == 16) row.push_back(static_cast<uint8_t>(sample >> 8));
                    row.push_back(static_cast<uint8_t>(sample));
                }
            }
            png_write_row(png, row.data());
        }
    png_write_end(png, info);
    png_destroy_write_struct(&png, &info);
    return file;
}

/// Red all over.
Bytes Jpeg(J_COLOR_SPACE color, bool progressive) {
    jpeg_compress_struct jpeg{};
    jpeg_error_mgr errors{};
    jpeg.err = jpeg_std_error(&errors);
    jpeg_create_compress(&jpeg);
    unsigned char* bytes = nullptr;
    unsigned long size = 0;
    // libjpeg allocates the buffer and sets both variables; the caller has to free it.
    jpeg_mem_dest(&jpeg, &bytes, &size);
    jpeg.image_width = jpeg.image_height = side;
    jpeg.input_components = 4;
    // Pictures for print say how much of each ink is missing.
    jpeg.in_color_space = color == JCS_CMYK || color == JCS_YCCK ? JCS_CMYK : JCS_EXT_RGBX;
    // The defaults depend on the input's color space, so that is set before, and the file's own
    // color space, which they would choose, after.
    jpeg_set_defaults(&jpeg);
    jpeg_set_colorspace(&jpeg, color);
    if (progressive) jpeg_simple_progression(&jpeg);
    jpeg_start_compress(&jpeg, TRUE);
    Bytes row;
    // Red in both readings. As RGB the fourth byte is padding; as inks no cyan and no black is
    // used, while magenta and yellow are full.
    for (int x = 0; x < side; ++x) row.insert(row.end(), {255, 0, 0, 255});
    for (JSAMPROW at = row.data(); jpeg.next_scanline < jpeg.image_height;) jpeg_write_scanlines(&jpeg, &at, 1);
    jpeg_finish_compress(&jpeg);
    jpeg_destroy_compress(&jpeg);
    Bytes file(bytes, bytes + size);
    // The buffer came from malloc and outlives the compressor, so it is freed here, after the
    // copy.
    std::free(bytes);
    return file;
}

bool IsWhite(const PngImage& image, int x, int y) {
    const int pixel = y * image.width + x;
    // One channel is enough for black and white, and the middle as the limit forgives the small
    // errors of JPEG.
    return image.pixels[4 * static_cast<size_t>(pixel)] > 128;
}

}  // namespace

TEST(PhotoTest, PhotosStandAsTheCameraWasHeld) {
    struct Case {
        uint8_t orientation;
        bool lies, right, below;  // where the white quarter is
    };
    // From 5 to 8 the sides change places, so 32 x 16 becomes 16 x 32. The value 9 has no meaning
    // and must leave the picture as it is.
    for (auto [orientation, lies, right, below] :
         {Case{1, false, false, false}, Case{2, false, true, false}, Case{3, false, true, true},
          Case{4, false, false, true}, Case{5, true, false, false}, Case{6, true, true, false},
          Case{7, true, true, true}, Case{8, true, false, true}, Case{9, false, false, false}}) {
        SCOPED_TRACE(int{orientation});
        // Odd values are written low byte first and even ones high byte first, so both orders are
        // read.
        auto image = DecodeUpright(Photo(orientation, orientation % 2));
        ASSERT_TRUE(image);
        EXPECT_EQ(image->width, lies ? 16 : 32);
        EXPECT_EQ(image->height, lies ? 32 : 16);
        // The middle of the upper left quarter; twice that added gives the others. Orientation 6
        // has its quarters around x = 4 and 12, y = 8 and 24, and the white one at (12, 8).
        const int x = image->width / 4, y = image->height / 4;
        for (int across : {0, 1})
            for (int down : {0, 1})
                EXPECT_EQ(IsWhite(*image, x + 2 * x * across, y + 2 * y * down), across == right && down == below);
    }
}

TEST(PhotoTest, EveryKindOfPngShowsItsPixels) {
    struct Case {
        int color, bits;
    };
    for (auto [color, bits] :
         {Case{PNG_COLOR_TYPE_GRAY, 1}, Case{PNG_COLOR_TYPE_GRAY, 2}, Case{PNG_COLOR_TYPE_GRAY, 8},
          Case{PNG_COLOR_TYPE_GRAY, 16}, Case{PNG_COLOR_TYPE_GRAY_ALPHA, 8}, Case{PNG_COLOR_TYPE_GRAY_ALPHA, 16},
          Case{PNG_COLOR_TYPE_RGB, 8}, Case{PNG_COLOR_TYPE_RGB, 16}, Case{PNG_COLOR_TYPE_RGB_ALPHA, 8},
          Case{PNG_COLOR_TYPE_RGB_ALPHA, 16}, Case{PNG_COLOR_TYPE_PALETTE, 2}, Case{PNG_COLOR_TYPE_PALETTE, 8}})
        for (int interlace : {PNG_INTERLACE_NONE, PNG_INTERLACE_ADAM7}) {
            SCOPED_TRACE("color " + std::to_string(color) + ", bits " + std::to_string(bits) + ", interlace " +
                         std::to_string(interlace));
            auto image = DecodePicture(Png(color, bits, interlace));
            ASSERT_TRUE(image);
            Bytes wanted;
            for (int y = 0; y < side; ++y)
                for (int x = 0; x < side; ++x) {
                    const int most = (1 << bits) - 1;
                    const bool isColor = color & PNG_COLOR_MASK_COLOR, isPalette = color == PNG_COLOR_TYPE_PALETTE;
                    const auto red =
                        static_cast<uint8_t>(isPalette ? Shade(x, y) * 85 : Shade(x, y) * most / 3 * 255 / most);
                    const auto green = static_cast<uint8_t>(isColor ? 255 - red : red);
                    // Kinds that carry no alpha must come out opaque.
                    const uint8_t alpha = isPalette || color & PNG_COLOR_MASK_ALPHA ? red : uint8_t{255};
                    wanted.insert(wanted.end(), {red, green, isColor ? uint8_t{0} : red, alpha});
                }
            EXPECT_EQ(image->pixels, wanted);
        }
}

TEST(PhotoTest, EveryKindOfJpegShowsItsPixels) {
    for (J_COLOR_SPACE color : {JCS_GRAYSCALE, JCS_RGB, JCS_YCbCr, JCS_CMYK, JCS_YCCK})
        for (bool progressive : {false, true}) {
            SCOPED_TRACE(std::to_string(color) + (progressive ? ", progressive" : ""));
            Bytes file = Jpeg(color, progressive);
            // Puts the zeros between the picture's data and the two-byte end mark.
            file.insert(file.end() - 2, {0, 0, 0, 0});  // as many cameras do
            auto image = DecodePicture(file);
            ASSERT_TRUE(image);
            // Red weighs 0.299 in the brightness, and 0.299 x 255 is about 76.
            const int grey = 76, red = color == JCS_GRAYSCALE ? grey : 255, rest = color == JCS_GRAYSCALE ? grey : 0;
            for (size_t at = 0; at < image->pixels.size(); at += 4) {
                EXPECT_NEAR(image->pixels[at], red, 2);
                EXPECT_NEAR(image->pixels[at + 1], rest, 2);
                EXPECT_NEAR(image->pixels[at + 2], rest, 2);
                EXPECT_EQ(image->pixels[at + 3], 255);
            }
        }
}

TEST(PhotoTest, NoPictureShowsWhatLayInMemory) {
    // A header that announces 64 x 64 pixels, followed at once by the end mark.
    const Bytes withoutPixels{0xFF, 0xD8, 0xFF, 0xC0, 0, 11, 8, 0, 64, 0, 64, 1, 1, 0x11, 0, 0xFF, 0xD9};
    EXPECT_FALSE(DecodePicture(withoutPixels));

    Bytes withoutTables = Jpeg(JCS_YCbCr, false);
    constexpr uint8_t tableMark[] = {0xFF, 0xDB};
    for (auto table = std::ranges::search(withoutTables, tableMark); !table.empty();
         table = std::ranges::search(withoutTables, tableMark))
        withoutTables.erase(table.begin(), table.begin() + 2 + table.begin()[3]);
    EXPECT_FALSE(DecodePicture(withoutTables));

    // With one color in the palette, the indices 1 to 3 point at nothing.
    auto image = DecodePicture(Png(PNG_COLOR_TYPE_PALETTE, 8, PNG_INTERLACE_NONE, 1));
    ASSERT_TRUE(image);
    for (size_t pixel = 0; pixel < side * side; ++pixel)
        if (Shade(static_cast<int>(pixel) % side, static_cast<int>(pixel) / side) > 0)
            EXPECT_EQ(Bytes(&image->pixels[4 * pixel], &image->pixels[4 * pixel] + 3), Bytes(3)) << "no color is black";
}

TEST(PhotoTest, DamagedNotesAndPicturesDoNoHarm) {
    const Bytes photo = Photo(6, false);
    for (size_t length = 0; length < 80; ++length) EXPECT_FALSE(DecodeUpright(ByteView(photo).first(length))) << length;
    // Bytes 2 to 37 are the notes. A wrong note may or may not change the result, so it is not
    // checked; the call just has to return.
    for (size_t at = 2; at < 38; ++at) {
        Bytes damaged = photo;
        damaged[at] = 0xFF;
        DecodeUpright(damaged);
    }
    Bytes crowded = photo;
    constexpr uint8_t tableMark[] = {0xFF, 0xC4};
    // Behind the mark come two bytes of length and one for the table's kind, then 16 counts of
    // codes by length. There are just two codes of one bit, so 255 cannot exist.
    std::fill_n(std::ranges::search(crowded, tableMark).begin() + 5, 16, uint8_t{255});  // codes of each length
    EXPECT_FALSE(DecodePicture(crowded));
}

TEST(PhotoTest, APartGetsAnotherSize) {
    const PngImage image = *DecodePicture(Photo(1, false));
    // Takes the right half, which holds none of the white quarter.
    const PngImage part = Resample(image, 16, 0, {16, 16}, {4, 2});
    EXPECT_EQ(part.pixels.size(), 4u * 4 * 2);
    EXPECT_FALSE(IsWhite(part, 0, 0));
    EXPECT_TRUE(IsWhite(Resample(image, 0, 0, {32, 8}, {3, 3}), 0, 0));
    // 17 + 16 is 33, one column more than the picture has.
    EXPECT_THROW(Resample(image, 17, 0, {16, 16}, {4, 4}), std::invalid_argument);
}
