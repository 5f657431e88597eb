/*
 * Decodes PNG and JPEG files in memory to four bytes a pixel, turns photos upright and resamples
 * parts of pictures. The first byte of a file chooses between two readers of the same shape: the
 * constructor reads only the head and leaves the size at 0 on failure, and Read fills a buffer
 * that the caller has made to fit. DecodePicture therefore opens a file twice, first to judge its
 * size before any memory is taken, then for the pixels. The orientation is found apart from this,
 * by walking through the segments of a JPEG file.
 */
#include "engine/io/Photo.h"

#include <cstdio>  // for jpeglib.h

#include <jerror.h>
#include <jpeglib.h>
#include <png.h>

#include <algorithm>
#include <csetjmp>
#include <stdexcept>
#include <utility>

#define STB_IMAGE_RESIZE_STATIC
#define STB_IMAGE_RESIZE_IMPLEMENTATION
#include <stb/stb_image_resize.h>

namespace engine {

namespace {

constexpr int mostPixels = 16384;  // of a side: 1 GiB of pixels at most

// Widened before multiplying, as the product of two sides can exceed an int: 65500 times 65500 is
// over four billion. Neither side may be negative.
size_t Count(int width, int height) { return static_cast<size_t>(width) * static_cast<size_t>(height); }

/// A number of the notes that cameras leave in a file, in either order of bytes.
struct Notes {
    ByteView bytes;
    bool lowFirst = false;

    // Gives 0 for what lies outside the bytes, so that the walks below end at a torn file instead
    // of reading past it. The bytes 01 12 are 0x0112, or 0x1201 with `lowFirst`. The test
    // subtracts because `at + length` could wrap around.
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
    // These two bytes are equal, so they read the same before the order is known. Offsets in the
    // notes count from here, behind the name.
    notes.lowFirst = notes.Number(0, 2) == 0x4949;
    const size_t list = notes.Number(4, 4);
    for (size_t i = 0, count = notes.Number(list, 2); i < count; ++i) {
        // The list begins with a count of two bytes, followed by entries of 12 bytes: the kind
        // comes first, the value at byte 8. The count comes from the file, hence the test against
        // the end.
        const size_t entry = list + 2 + 12 * i;
        if (entry >= notes.bytes.size()) break;
        // The value may be anything from 0 to 65535; DecodeUpright sorts out those that mean no
        // turn.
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
        // A length below 2 couldn't even count itself. From 2 on, its two bytes were really there,
        // so the subtraction can't wrap around.
        if (length < 2 || length > file.size() - at - 2) break;
        if (segments.Number(at, 2) == 0xFFE1)
            if (const uint32_t found = OrientationIn(file.subspan(at + 4, length - 2)); found != 1) return found;
        // The length leaves out the two bytes of the mark: a segment at 2 with length 16 is
        // followed by one at 20.
        at += 2 + length;
    }
    return 1;
}

// The libraries leave a file that they can't read by a long jump: no object on its way may need a destructor.

class PngFile {
public:
    int width = 0, height = 0;  // stay so when it is none

    explicit PngFile(ByteView file) : m_left(file) {
        // The library keeps the address of m_left and moves it forward through this function, so
        // the object must stay where it is, and the file's bytes must outlive it.
        png_set_read_fn(m_reader, &m_left, [](png_structp reader, png_bytep to, size_t count) {
            auto& left = *static_cast<ByteView*>(png_get_io_ptr(reader));
            if (count > left.size()) png_error(reader, "It ends too early");
            std::copy_n(left.begin(), count, to);
            left = left.subspan(count);
        });
        // The notes beside the picture, each of which may unpack to megabytes.
        png_set_keep_unknown_chunks(m_reader, PNG_HANDLE_CHUNK_NEVER, nullptr, -1);
        // Errors in the calls below come back here, with the size still 0.
        if (setjmp(png_jmpbuf(m_reader))) return;
        png_read_info(m_reader, m_info);
        width = static_cast<int>(png_get_image_width(m_reader, m_info));
        height = static_cast<int>(png_get_image_height(m_reader, m_info));
    }
    PngFile(const PngFile&) = delete;
    ~PngFile() { png_destroy_read_struct(&m_reader, &m_info, nullptr); }

    /// The library's simple reader would be shorter, but it tears interlaced pictures of 16 bits a colour.
    bool Read(HeldBytes& pixels) {
        // Set anew, because a jump may only lead into a function that is still running, and the
        // constructor has returned.
        if (setjmp(png_jmpbuf(m_reader))) return false;
        // Together these calls bring every kind of PNG to 8 bits each of red, green, blue and
        // alpha: 16 bits are scaled down, palettes and small grays expanded, and 255 is added
        // where there is no alpha. They must come before png_read_update_info, which puts them
        // into effect.
        png_set_scale_16(m_reader);
        png_set_expand(m_reader);
        png_set_gray_to_rgb(m_reader);
        png_set_add_alpha(m_reader, 255, PNG_FILLER_AFTER);
        const int passes = png_set_interlace_handling(m_reader);
        png_read_update_info(m_reader, m_info);
        const size_t row = 4 * static_cast<size_t>(width);
        // An interlaced picture takes several passes over all rows, each adding pixels to those
        // already there, so the buffer must be kept between them. The rows fit only if it holds
        // exactly 4 * width * height bytes.
        for (int pass = 0; pass < passes; ++pass)
            for (size_t at = 0; at < pixels.size(); at += row) png_read_row(m_reader, pixels.data() + at, nullptr);
        return true;
    }

private:
    ByteView m_left;
    png_structp m_reader = png_create_read_struct(
        PNG_LIBPNG_VER_STRING, nullptr, [](png_structp reader, auto) { png_longjmp(reader, 1); }, [](auto, auto) {});
    // Declared after m_reader, from which it is made.
    png_infop m_info = png_create_info_struct(m_reader);
};

class JpegFile {
public:
    int width = 0, height = 0;  // stay so when it is none

    explicit JpegFile(ByteView file) {
        m_reader.err = jpeg_std_error(&m_errors);
        // Set before jpeg_create_decompress, which clears the rest of the structure but keeps
        // `err` and `client_data`; an error within it already needs both.
        m_reader.client_data = &m_failed;
        m_errors.error_exit = [](j_common_ptr reader) {
            std::longjmp(*static_cast<std::jmp_buf*>(reader->client_data), 1);
        };
        // Negative levels are warnings about damaged data, after which the library would go on
        // with made-up pixels. They count as errors here, so that a torn file fails.
        m_errors.emit_message = [](j_common_ptr reader, int level) {
            // Many cameras leave some bytes before a mark, which do no harm.
            if (level < 0 && reader->err->msg_code != JWRN_EXTRANEOUS_DATA) reader->err->error_exit(reader);
        };
        if (setjmp(m_failed)) return;
        jpeg_create_decompress(&m_reader);
        jpeg_mem_src(&m_reader, file.data(), file.size());
        jpeg_read_header(&m_reader, TRUE);
        width = static_cast<int>(m_reader.image_width);
        height = static_cast<int>(m_reader.image_height);
    }
    JpegFile(const JpegFile&) = delete;
    ~JpegFile() { jpeg_destroy_decompress(&m_reader); }

    bool Read(HeldBytes& pixels) {
        if (setjmp(m_failed)) return false;
        // A picture comes in ten layers or so. Each of them costs as much as the whole, however few bytes it has.
        m_progress.progress_monitor = [](j_common_ptr reader) {
            if (reinterpret_cast<j_decompress_ptr>(reader)->input_scan_number > 100) reader->err->error_exit(reader);
        };
        // Needed before jpeg_start_decompress, which already reads all layers of a picture that
        // has several.
        m_reader.progress = &m_progress;
        const bool isForPrint = m_reader.num_components == 4;
        m_reader.out_color_space = isForPrint ? JCS_CMYK : JCS_EXT_RGBA;
        jpeg_start_decompress(&m_reader);
        while (m_reader.output_scanline < m_reader.output_height) {
            uint8_t* row = pixels.data() + 4 * Count(width, static_cast<int>(m_reader.output_scanline));
            jpeg_read_scanlines(&m_reader, &row, 1);
        }
        for (uint8_t* pixel = pixels.begin(); isForPrint && pixel != pixels.end(); pixel += 4) {
            // The colours are stored as light rather than ink, 255 being none, so black is a
            // factor: 200 with a black of 128 becomes 200 * 128 / 255 = 100. The fourth byte is
            // then free to become alpha.
            for (int color = 0; color < 3; ++color) pixel[color] = static_cast<uint8_t>(pixel[color] * pixel[3] / 255);
            pixel[3] = 255;
        }
        return true;
    }

private:
    jpeg_decompress_struct m_reader{};
    jpeg_error_mgr m_errors{};
    jpeg_progress_mgr m_progress{};
    std::jmp_buf m_failed{};
};

// Only a choice between the readers: whatever isn't a picture is refused by the one that gets it.
bool IsPng(ByteView file) { return !file.empty() && file[0] == 0x89; }

template <class File>
std::optional<PictureSize> SizeOf(const File& file) {
    if (file.width < 1 || file.height < 1) return std::nullopt;
    return PictureSize{file.width, file.height};
}

// Goes over the new pixels and fetches each from its old place. From 5 on the axes are swapped:
// with orientation 6 a picture of 4 by 3 becomes 3 by 4, and its top left pixel comes from x 0, y
// 2, the old bottom left, which is a quarter turn clockwise.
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
    return IsPng(file) ? SizeOf(PngFile(file)) : SizeOf(JpegFile(file));
}

HeldBytes DecodePicture(ByteView file, int& width, int& height) {
    // Judged before the buffer is made, so that a tiny file can't claim a gigabyte. At one bit a
    // pixel, 16384 by 16384 are 33554432 bytes, which takes a file of at least 32514 bytes at 1032
    // to 1.
    auto size = SizeOfPicture(file);
    // No packing saves more than this.
    if (!size || size->width > mostPixels || size->height > mostPixels ||
        Count(size->width, size->height) / 8 > file.size() * 1032)
        return {};
    HeldBytes pixels(4 * Count(size->width, size->height));
    // A failure jumps back into Read and no further, so `pixels` is freed as usual. `width` and
    // `height` change only on success.
    if (!(IsPng(file) ? PngFile(file).Read(pixels) : JpegFile(file).Read(pixels))) return {};
    width = size->width;
    height = size->height;
    return pixels;
}

std::optional<PngImage> DecodePicture(ByteView file) {
    PngImage image;
    const HeldBytes pixels = DecodePicture(file, image.width, image.height);
    if (pixels.empty()) return std::nullopt;
    image.pixels.assign(pixels.begin(), pixels.end());
    return image;
}

// PNG files have orientation 1 here, as they don't begin like a JPEG; they and values beyond 8
// leave the picture as decoded.
std::optional<PngImage> DecodeUpright(ByteView file) {
    auto image = DecodePicture(file);
    const uint32_t orientation = OrientationOf(file);
    if (image && orientation >= 2 && orientation <= 8) return Turned(*image, orientation);
    return image;
}

// The part is compared with what remains beyond x and y, since adding large numbers could
// overflow.
PngImage Resample(const PngImage& image, int x, int y, PictureSize part, PictureSize size) {
    if (x < 0 || y < 0 || part.width < 1 || part.height < 1 || part.width > image.width - x ||
        part.height > image.height - y || size.width < 1 || size.height < 1)
        throw std::invalid_argument("The part lies outside the picture, or the new size is none");
    PngImage made{size.width, size.height, Bytes(4 * Count(size.width, size.height))};
    // For a part at 10, 5 in a picture 100 wide this is byte 4 * (500 + 10) = 2040. The rows of
    // the part lie a whole picture's row apart, hence the step of image.width * 4 below; the 0
    // stands for new rows without gaps.
    const uint8_t* corner = &image.pixels[4 * (Count(image.width, y) + static_cast<size_t>(x))];
    if (!stbir_resize_uint8(corner, part.width, part.height, image.width * 4, made.pixels.data(), size.width,
                            size.height, 0, 4))
        throw std::runtime_error("The picture can't be brought to another size");
    return made;
}

}  // namespace engine
