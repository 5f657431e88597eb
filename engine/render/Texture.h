#pragma once

#include <algorithm>
#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "engine/io/Bytes.h"
#include "engine/math/Math.h"
#include "engine/resource/Asset.h"

namespace engine {

template <class T>
class TypeBuilder;

/// An image for the graphics card. Pixel rows run from the lowest up, and the texture coordinate (0, 0) is the lower
/// left corner: everywhere the same, also for what cameras draw into.
class Texture : public Asset {
public:
    /// Four bytes a pixel (red, green, blue, alpha), or one for white with that alpha, as glyphs need.
    enum class Format { Color, Alpha };
    enum class Filter { Nearest, Linear };
    enum class Wrap { Clamp, Repeat };

    /// No pixels: all zero. Throws std::invalid_argument when their number doesn't fit the size.
    static AssetPtr<Texture> FromPixels(std::string name, int width, int height, std::span<const uint8_t> pixels = {},
                                        Format format = Format::Color);
    /// One that `Update` fills piece by piece. Where it hasn't yet, pixels are anything.
    static AssetPtr<Texture> MakeSheet(std::string name, int width, int height, Format format = Format::Color);
    /// A larger sheet with these pixels in its lower left corner.
    AssetPtr<Texture> Enlarged(int width, int height) const;
    /// One that cameras and `Picture::Blit` draw into.
    static AssetPtr<Texture> MakeTarget(std::string name, int width, int height, bool withDepth = true);
    /// PNG, JPEG and the like; throws std::runtime_error for what is none of them.
    static AssetPtr<Texture> FromFile(std::string name, std::span<const uint8_t> bytes);
    /// The longest side that the graphics card takes. Larger textures are made smaller for it alone.
    static int LongestSide();
    /// One white pixel.
    static const AssetPtr<Texture>& White();

    ~Texture() override;

    int Width() const { return m_width; }
    int Height() const { return m_height; }
    Vec2 Size() const { return {m_width, m_height}; }
    Format GetFormat() const { return m_format; }
    bool IsTarget() const { return m_target; }
    bool HasDepth() const { return m_withDepth; }

    /// Replaces the pixels of a part, whose lower left corner is (x, y). What lies outside the texture throws.
    void Update(int x, int y, int width, int height, std::span<const uint8_t> pixels);
    /// Makes the smaller versions now, on any thread, so that the graphics card needn't. For colours, before the first
    /// use.
    void MakeMipmaps();
    /// All pixels as they are now; four bytes each for a target. Waits for the graphics card.
    std::vector<uint8_t> Pixels() const;

    // May be changed at any time.
    Filter filter = Filter::Linear;
    Wrap wrap = Wrap::Clamp;
    /// Smaller versions for textures that are seen from afar; made when the texture is first drawn.
    bool mipmaps = false;

    static void Describe(TypeBuilder<Texture>& type);

private:
    friend class Device;

    Texture(std::string name, int width, int height, Format format, bool target);
    Texture(std::string name, int width, int height, HeldBytes pixels);
    size_t BytesPerPixel() const { return m_format == Format::Color ? 4 : 1; }
    /// Half as wide and high, each pixel out of four.
    std::vector<uint8_t> Half(const uint8_t* pixels, int width, int height) const;
    // On the card.
    int CardWidth() const { return std::max(m_width >> m_halvings, 1); }
    int CardHeight() const { return std::max(m_height >> m_halvings, 1); }
    bool HasToUpload() const { return !m_pixels.empty() || !m_smaller.empty(); }

    int m_width, m_height;
    Format m_format;
    bool m_target;
    bool m_withDepth = false;
    mutable HeldBytes m_pixels;                           // until the card has them
    mutable std::vector<std::vector<uint8_t>> m_smaller;  // likewise; each half as wide and high as the one before
    mutable size_t m_uploadedLevels = 0;                  // of both
    mutable int m_uploadedRows = 0;                       // of the next level
    mutable int m_halvings = 0;                           // for a card that doesn't take its size
    // Names on the card; 0 before the first use.
    mutable uint32_t m_texture = 0, m_framebuffer = 0, m_depth = 0;
    mutable int m_applied = -1;  // filter and wrap as the card has them
    mutable bool m_hasMipmaps = false;
};

}  // namespace engine
