/*
 * Keeps an image's pixels in memory until the graphics card has them, and lets them be changed,
 * enlarged and read before and after that. They wait in m_pixels, from where Device, a friend,
 * takes them. When m_pixels is empty or the texture was halved for the card, Update, Enlarged and
 * Pixels turn to the device instead. The smaller versions in m_smaller are made from the pixels,
 * so Update drops them.
 */
#include "engine/render/Texture.h"

#include <algorithm>
#include <cstring>
#include <stdexcept>

#include "engine/core/Describe.h"
#include "engine/io/Photo.h"
#include "engine/render/Device.h"
#include "engine/render/Sprite.h"

namespace engine {

namespace {

constexpr int largestSide = 8192;

/// Image files begin with the top row.
void TurnOver(HeldBytes& pixels, int width, int height) {
    // Swaps the outermost rows first and moves inwards: of 5 rows, 0 and 4, then 1 and 3 change
    // places, and row 2 stays. Needs at least one row, or high would start before the buffer.
    const size_t row = static_cast<size_t>(width) * 4;
    uint8_t *low = pixels.begin(), *high = pixels.end() - row;
    for (int rows = height / 2; rows > 0; --rows, low += row, high -= row) std::swap_ranges(low, low + row, high);
}

}  // namespace

Texture::Texture(std::string name, int width, int height, Format format, bool target)
    : Asset(std::move(name)), m_width(width), m_height(height), m_format(format), m_target(target) {
    if (width < 1 || height < 1 || width > largestSide || height > largestSide)
        throw std::invalid_argument("The texture " + this->name + " can't be " + std::to_string(width) + " x " +
                                    std::to_string(height));
}

Texture::Texture(std::string name, int width, int height, HeldBytes pixels)
    : Texture(std::move(name), width, height, Format::Color, false) {
    // The constructor called above has already refused sizes below 1, which TurnOver couldn't
    // take.
    TurnOver(pixels, width, height);
    m_pixels = std::move(pixels);
}

Texture::~Texture() { Device::Forget(*this); }

int Texture::LongestSide() {
    const Device* device = Device::Current();
    return device ? std::min(device->longestSide, largestSide) : largestSide;
}

AssetPtr<Texture> Texture::FromPixels(std::string name, int width, int height, std::span<const uint8_t> pixels,
                                      Format format) {
    // Comes before the size is computed: the constructor throws for negative sides, which would
    // turn into huge numbers as size_t.
    AssetPtr<Texture> texture(new Texture(std::move(name), width, height, format, false));
    size_t size = static_cast<size_t>(width) * static_cast<size_t>(height) * texture->BytesPerPixel();
    if (!pixels.empty() && pixels.size() != size)
        throw std::invalid_argument("The pixels of the texture " + texture->name + " don't fit its size");
    texture->m_pixels = HeldBytes(size);
    std::copy(pixels.begin(), pixels.end(), texture->m_pixels.begin());
    return texture;
}

AssetPtr<Texture> Texture::MakeTarget(std::string name, int width, int height, bool withDepth) {
    AssetPtr<Texture> texture(new Texture(std::move(name), width, height, Format::Color, true));
    texture->m_withDepth = withDepth;
    return texture;
}

AssetPtr<Texture> Texture::MakeSheet(std::string name, int width, int height, Format format) {
    // The card has room for it without being sent any pixels.
    if (!Device::Current()) return FromPixels(std::move(name), width, height, {}, format);
    // m_pixels stays empty here, which makes Update send its parts straight to the device. Without
    // a device they need the memory that FromPixels gives.
    return AssetPtr<Texture>(new Texture(std::move(name), width, height, format, false));
}

AssetPtr<Texture> Texture::Enlarged(int width, int height) const {
    AssetPtr<Texture> larger = MakeSheet(name, width, height, m_format);
    // Full-size pixels in memory go through Update, which throws if the new size is smaller than
    // this one. Otherwise the card's copy is used; with neither, the larger sheet stays unfilled.
    // Filter, wrap and mipmaps aren't taken over.
    if (!m_pixels.empty() && !m_halvings)
        larger->Update(0, 0, m_width, m_height, {m_pixels.data(), m_pixels.size()});
    else if (m_texture && Device::Current())
        Device::Current()->Copy(*this, *larger);
    return larger;
}

AssetPtr<Texture> Texture::FromFile(std::string name, std::span<const uint8_t> bytes) {
    int width = 0, height = 0;
    HeldBytes pixels = DecodePicture(bytes, width, height);
    if (pixels.empty()) throw std::runtime_error("it is no image");
    return AssetPtr<Texture>(new Texture(std::move(name), width, height, std::move(pixels)));
}

const AssetPtr<Texture>& Texture::White() {
    static const uint8_t pixel[] = {255, 255, 255, 255};
    static const auto texture = FromPixels("white", 1, 1, pixel);
    return texture;
}

void Texture::Update(int x, int y, int width, int height, std::span<const uint8_t> pixels) {
    size_t row = static_cast<size_t>(std::max(width, 0)) * BytesPerPixel();
    // Subtracting x can't overflow, as adding it to width could. With m_width 64 and x 60, a width
    // of 4 fits and 8 throws.
    if (x < 0 || y < 0 || width < 0 || height < 0 || width > m_width - x || height > m_height - y ||
        pixels.size() != row * static_cast<size_t>(height))
        throw std::invalid_argument("A part of the texture " + name + " lies outside it or has other pixels");
    if (pixels.empty()) return;
    // Memory doesn't hold the full-size pixels, so the part goes to the device at once.
    if (m_pixels.empty() || m_halvings) {
        m_smaller.clear();
        if (Device::Current()) Device::Current()->Upload(*this, x, y, width, height, pixels.data());
        return;
    }
    // The changed rows may be among those already sent, so the upload starts again from the first
    // level.
    m_uploadedLevels = 0;
    m_uploadedRows = 0;
    m_smaller.clear();
    for (size_t i = 0; i < static_cast<size_t>(height); ++i) {
        size_t to =
            ((static_cast<size_t>(y) + i) * static_cast<size_t>(m_width) + static_cast<size_t>(x)) * BytesPerPixel();
        std::memcpy(m_pixels.data() + to, &pixels[i * row], row);
    }
}

std::vector<uint8_t> Texture::Half(const uint8_t* in, int fromWidth, int fromHeight) const {
    const auto width = static_cast<size_t>(fromWidth), height = static_cast<size_t>(fromHeight);
    // An odd side loses its last column or row: 5 wide gives 2, made of columns 0 to 3. A side of
    // 1 stays 1, and its offset of 0 below reads the same pixel twice instead of one past the end.
    const size_t halfWidth = std::max<size_t>(width / 2, 1), halfHeight = std::max<size_t>(height / 2, 1);
    const size_t channels = BytesPerPixel(), right = width > 1 ? channels : 0,
                 above = height > 1 ? width * channels : 0;
    std::vector<uint8_t> half(halfWidth * halfHeight * channels);
    uint8_t* out = half.data();
    for (size_t y = 0; y < halfHeight; ++y) {
        const uint8_t* from = in + y * 2 * above;
        // Adding 2 before the division rounds to the nearest: 1, 2, 2 and 2 give 9 / 4 = 2, where
        // 7 / 4 would give 1.
        for (size_t x = 0; x < halfWidth; ++x, from += 2 * right)
            for (size_t channel = 0; channel < channels; ++channel)
                *out++ = static_cast<uint8_t>((from[channel] + from[channel + right] + from[channel + above] +
                                               from[channel + right + above] + 2) /
                                              4);
    }
    return half;
}

void Texture::MakeMipmaps() {
    mipmaps = true;
    if (m_format != Format::Color || m_pixels.empty()) return;
    m_smaller.clear();
    const uint8_t* from = m_pixels.data();
    // Each level is made from the one before, down to 1 x 1: 8 x 2 gives 4 x 1, 2 x 1 and 1 x 1.
    for (int width = m_width, height = m_height; width > 1 || height > 1;) {
        m_smaller.push_back(Half(from, width, height));
        from = m_smaller.back().data();
        width = std::max(width / 2, 1);
        height = std::max(height / 2, 1);
    }
}

std::vector<uint8_t> Texture::Pixels() const {
    if (!m_pixels.empty() && !m_halvings) return {m_pixels.begin(), m_pixels.end()};
    const auto width = static_cast<size_t>(m_width), height = static_cast<size_t>(m_height), bytes = BytesPerPixel();
    std::vector<uint8_t> pixels(width * height * bytes);
    if (!Device::Current()) return pixels;
    auto read = Device::Current()->ReadPixels(*this, 0, 0, CardWidth(), CardHeight());
    if (m_format == Format::Color && !m_halvings) return read;
    const auto cardWidth = static_cast<size_t>(CardWidth()), cardHeight = static_cast<size_t>(CardHeight());
    uint8_t* out = pixels.data();
    // Takes the nearest lower pixel of the card's version: with 8192 columns here and 4096 there,
    // x 5 reads column 5 * 4096 / 8192 = 2. The row is cut to a whole number before it is
    // multiplied by cardWidth. One-byte formats keep the first of the four bytes.
    for (size_t y = 0; y < height; ++y)
        for (size_t x = 0; x < width; ++x, out += bytes)
            std::memcpy(out, &read[(y * cardHeight / height * cardWidth + x * cardWidth / width) * 4], bytes);
    return pixels;
}

AssetPtr<Sprite> Sprite::FromTexture(const AssetPtr<Texture>& texture) {
    return std::make_shared<Sprite>(texture->name, texture, Rect{0, 0, texture->Size().x, texture->Size().y});
}

AssetPtr<Sprite> SpriteAtlas::Find(const std::string& sprite) const {
    auto found = sprites.find(sprite);
    return found == sprites.end() ? nullptr : found->second;
}

void Texture::Describe(TypeBuilder<Texture>& type) {
    type.Property<&Texture::Width>("width").Property<&Texture::Height>("height");
}

void Sprite::Describe(TypeBuilder<Sprite>& type) { type.Name("Sprite"); }

}  // namespace engine
