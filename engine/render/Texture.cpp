#include "engine/render/Texture.h"

#include <algorithm>
#include <cstring>
#include <stdexcept>

#include "engine/core/Describe.h"
#include "engine/io/Png.h"
#include "engine/render/Device.h"
#include "engine/render/Sprite.h"

#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_STATIC
#define STBI_ONLY_JPEG
#define STBI_NO_STDIO
#include <stb/stb_image.h>

namespace engine {

namespace {

constexpr int largestSide = 8192;

/// Image files begin with the top row.
std::vector<uint8_t> Flipped(const uint8_t* pixels, int width, int height) {
    size_t row = static_cast<size_t>(width) * 4, rows = static_cast<size_t>(height);
    std::vector<uint8_t> flipped(row * rows);
    for (size_t y = 0; y < rows; ++y) std::memcpy(&flipped[y * row], pixels + (rows - 1 - y) * row, row);
    return flipped;
}

}  // namespace

Texture::Texture(std::string name, int width, int height, Format format, bool target)
    : Asset(std::move(name)), m_width(width), m_height(height), m_format(format), m_target(target) {
    if (width < 1 || height < 1 || width > largestSide || height > largestSide)
        throw std::invalid_argument("The texture " + this->name + " can't be " + std::to_string(width) + " x " +
                                    std::to_string(height));
}

Texture::~Texture() { Device::Forget(*this); }

AssetPtr<Texture> Texture::FromPixels(std::string name, int width, int height, std::span<const uint8_t> pixels,
                                      Format format) {
    AssetPtr<Texture> texture(new Texture(std::move(name), width, height, format, false));
    size_t size = static_cast<size_t>(width) * static_cast<size_t>(height) * texture->BytesPerPixel();
    if (!pixels.empty() && pixels.size() != size)
        throw std::invalid_argument("The pixels of the texture " + texture->name + " don't fit its size");
    texture->m_pixels.assign(pixels.begin(), pixels.end());
    texture->m_pixels.resize(size);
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
    return AssetPtr<Texture>(new Texture(std::move(name), width, height, format, false));
}

AssetPtr<Texture> Texture::Enlarged(int width, int height) const {
    AssetPtr<Texture> larger = MakeSheet(name, width, height, m_format);
    if (!m_pixels.empty())
        larger->Update(0, 0, m_width, m_height, m_pixels);
    else if (m_texture && Device::Current())
        Device::Current()->Copy(*this, *larger);
    return larger;
}

AssetPtr<Texture> Texture::FromFile(std::string name, std::span<const uint8_t> bytes) {
    if (auto png = DecodePng(bytes))
        return FromPixels(std::move(name), png->width, png->height,
                          Flipped(png->pixels.data(), png->width, png->height));
    int width = 0, height = 0, channels = 0;
    std::unique_ptr<stbi_uc, void (*)(void*)> pixels(
        stbi_load_from_memory(bytes.data(), static_cast<int>(bytes.size()), &width, &height, &channels, 4),
        stbi_image_free);
    if (!pixels) throw std::runtime_error("it is no image");
    return FromPixels(std::move(name), width, height, Flipped(pixels.get(), width, height));
}

const AssetPtr<Texture>& Texture::White() {
    static const uint8_t pixel[] = {255, 255, 255, 255};
    static const auto texture = FromPixels("white", 1, 1, pixel);
    return texture;
}

void Texture::Update(int x, int y, int width, int height, std::span<const uint8_t> pixels) {
    size_t row = static_cast<size_t>(std::max(width, 0)) * BytesPerPixel();
    if (x < 0 || y < 0 || width < 0 || height < 0 || width > m_width - x || height > m_height - y ||
        pixels.size() != row * static_cast<size_t>(height))
        throw std::invalid_argument("A part of the texture " + name + " lies outside it or has other pixels");
    if (pixels.empty()) return;
    if (m_pixels.empty()) {
        if (Device::Current()) Device::Current()->Upload(*this, x, y, width, height, pixels.data());
        return;
    }
    m_uploadedRows = 0;
    m_smaller.clear();
    for (size_t i = 0; i < static_cast<size_t>(height); ++i) {
        size_t to =
            ((static_cast<size_t>(y) + i) * static_cast<size_t>(m_width) + static_cast<size_t>(x)) * BytesPerPixel();
        std::memcpy(&m_pixels[to], &pixels[i * row], row);
    }
}

void Texture::MakeMipmaps() {
    mipmaps = true;
    if (m_format != Format::Color || m_pixels.empty()) return;
    auto width = static_cast<size_t>(m_width), height = static_cast<size_t>(m_height);
    const std::vector<uint8_t>* from = &m_pixels;
    m_smaller.clear();
    m_smaller.reserve(16);
    while (width > 1 || height > 1) {
        size_t halfWidth = std::max<size_t>(width / 2, 1), halfHeight = std::max<size_t>(height / 2, 1);
        std::vector<uint8_t>& to = m_smaller.emplace_back(halfWidth * halfHeight * 4);
        size_t right = width > 1 ? 4 : 0, above = height > 1 ? width * 4 : 0;
        uint8_t* out = to.data();
        for (size_t y = 0; y < halfHeight; ++y) {
            const uint8_t* in = from->data() + y * 2 * above;
            for (size_t x = 0; x < halfWidth; ++x, in += 2 * right)
                for (size_t channel = 0; channel < 4; ++channel)
                    *out++ = static_cast<uint8_t>(
                        (in[channel] + in[channel + right] + in[channel + above] + in[channel + right + above] + 2) /
                        4);
        }
        width = halfWidth;
        height = halfHeight;
        from = &to;
    }
}

std::vector<uint8_t> Texture::Pixels() const {
    if (!m_pixels.empty()) return m_pixels;
    size_t count = static_cast<size_t>(m_width) * static_cast<size_t>(m_height);
    if (!Device::Current()) return std::vector<uint8_t>(count * BytesPerPixel());
    auto pixels = Device::Current()->ReadPixels(*this, 0, 0, m_width, m_height);
    if (m_format == Format::Color) return pixels;
    for (size_t i = 0; i < count; ++i) pixels[i] = pixels[i * 4];
    pixels.resize(count);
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
