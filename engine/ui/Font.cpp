#include "engine/ui/Font.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_ADVANCES_H

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/io/Files.h"
#include "engine/text/Format.h"

namespace engine {

namespace {

constexpr int smallestTexture = 1024, largestTexture = 4096;
constexpr int largestGlyph = 128;

FT_Library Library() {
    static FT_Library library = [] {
        FT_Library made = nullptr;
        if (FT_Init_FreeType(&made)) log::Error("FreeType can't be started");
        return made;
    }();
    return library;
}

// Spaces of all kinds, and marks that only steer others.
bool IsBlank(char32_t c) {
    return c <= ' ' || (c >= 0x7F && c <= 0xA0) || (c >= 0x2000 && c <= 0x200F) || (c >= 0x2028 && c <= 0x202F) ||
           c == 0x3000 || (c >= 0xFE00 && c <= 0xFE0F) || c == 0xFEFF;
}

bool IsWide(char32_t c) { return c >= 0x1100; }

}  // namespace

char32_t CharacterAt(std::u16string_view text, size_t index) {
    char32_t c = text[index];
    if (c >= 0xDC00 && c <= 0xDFFF) return 0;
    if (c < 0xD800 || c > 0xDBFF || index + 1 >= text.size()) return c;
    return 0x10000 + ((c - 0xD800) << 10) + (text[index + 1] - 0xDC00);
}

struct Font::Face {
    File file;
    FT_Face face = nullptr;
    int pixels = 0;  // size that is set

    explicit Face(File bytes) : file(std::move(bytes)) {
        if (!Library() || FT_New_Memory_Face(Library(), file->data(), static_cast<FT_Long>(file->size()), 0, &face))
            throw std::runtime_error("there is no typeface in it");
        if (!FT_IS_SCALABLE(face)) {
            FT_Done_Face(face);
            throw std::runtime_error("its typeface has fixed sizes");
        }
    }
    ~Face() { FT_Done_Face(face); }
};

Font::Font(std::string name, File file) : Asset(std::move(name)) {
    if (!file) return;
    m_face = std::make_unique<Face>(std::move(file));
    FT_Face face = m_face->face;
    auto unit = static_cast<float>(face->units_per_EM);
    m_ascent = static_cast<float>(face->ascender) / unit;
    m_lineHeight = static_cast<float>(std::max<int>(face->height, face->ascender - face->descender)) / unit;
}

Font::~Font() = default;

int Font::DrawnSize(float pixels) { return std::clamp(static_cast<int>(std::lround(pixels)), 1, largestGlyph); }

const Font::Character& Font::Look(char32_t character) {
    if (auto found = m_characters.find(character); found != m_characters.end()) return found->second;
    Character made;
    if (!m_face) {
        made.advance = character < ' ' ? 0 : IsWide(character) ? 1 : 0.5f;
    } else if (character == '\t') {
        made.advance = 4 * Advance(' ');
    } else if (character >= ' ') {
        FT_Face face = m_face->face;
        FT_UInt glyph = FT_Get_Char_Index(face, character == 0xA0 ? ' ' : character);
        if (!glyph && !IsBlank(character)) {
            char code[16];
            std::snprintf(code, sizeof code, "U+%04X", static_cast<unsigned>(character));
            log::Warning("The font " + name + " has no glyph for " + code);
        }
        FT_Fixed advance = 0;
        if ((glyph || !IsBlank(character)) && !FT_Get_Advance(face, glyph, FT_LOAD_NO_SCALE, &advance))
            made.advance = static_cast<float>(advance) / static_cast<float>(face->units_per_EM);
        made.glyph = IsBlank(character) ? 0 : glyph;
    }
    return m_characters[character] = made;
}

const Font::Glyph& Font::Find(char32_t character, int pixels) {
    static const Glyph none;
    if (!m_face || IsBlank(character)) return none;
    uint32_t glyph = Look(character).glyph;
    uint64_t key = uint64_t{glyph} << 16 | static_cast<uint64_t>(pixels);
    if (auto found = m_glyphs.find(key); found != m_glyphs.end()) return found->second;
    Glyph drawn = Draw(glyph, pixels);
    return m_glyphs[key] = drawn;
}

Font::Glyph Font::Draw(uint32_t glyph, int pixels) {
    FT_Face face = m_face->face;
    if (m_face->pixels != pixels) FT_Set_Pixel_Sizes(face, 0, static_cast<FT_UInt>(pixels));
    m_face->pixels = pixels;
    if (FT_Load_Glyph(face, glyph, FT_LOAD_RENDER | FT_LOAD_NO_BITMAP | FT_LOAD_TARGET_LIGHT)) return {};
    const FT_Bitmap& bitmap = face->glyph->bitmap;
    int width = static_cast<int>(bitmap.width), height = static_cast<int>(bitmap.rows);
    if (width == 0 || height == 0 || bitmap.pixel_mode != FT_PIXEL_MODE_GRAY) return {};
    int x = 0, y = 0;
    if (!Reserve(width, height, x, y)) {
        Restart();
        if (!Reserve(width, height, x, y)) return {};
    }
    std::vector<uint8_t> rows(static_cast<size_t>(width * height));
    for (int row = 0; row < height; ++row)
        std::copy_n(bitmap.buffer + row * bitmap.pitch, width, rows.begin() + (height - 1 - row) * width);
    m_texture->Update(x, y, width, height, rows);

    Glyph drawn;
    drawn.min = Vec2(face->glyph->bitmap_left, face->glyph->bitmap_top - height);
    drawn.max = drawn.min + Vec2(width, height);
    drawn.uvMin = Vec2(x, y) / static_cast<float>(m_side);
    drawn.uvMax = Vec2(x + width, y + height) / static_cast<float>(m_side);
    return drawn;
}

bool Font::Reserve(int width, int height, int& x, int& y) {
    // A free pixel around each glyph keeps its neighbours out of smoothed edges.
    if (m_x + width + 1 > m_side) {
        m_x = 1;
        m_y += m_rowHeight + 1;
        m_rowHeight = 0;
    }
    if (m_x + width + 1 > m_side || m_y + height + 1 > m_side) return false;
    x = m_x;
    y = m_y;
    m_x += width + 1;
    m_rowHeight = std::max(m_rowHeight, height);
    return true;
}

void Font::Restart() {
    bool first = m_side == 0;
    m_side = first ? smallestTexture : std::min(m_side * 2, largestTexture);
    m_texture = Texture::FromPixels(name, m_side, m_side, {}, Texture::Format::Alpha);
    m_glyphs.clear();
    m_x = m_y = 1;
    m_rowHeight = 0;
    if (first) return;
    ++m_rebuilds;
    Fonts::Current().NoteRebuild(weak_from_this());
}

void Font::RequestCharacters(std::string_view text, int pixels) {
    std::u16string units = ToUtf16(text);
    for (size_t i = 0; i < units.size(); ++i)
        if (char32_t c = CharacterAt(units, i)) Find(c, DrawnSize(static_cast<float>(pixels)));
    Fonts::Current().TellRebuilds();
}

void Font::Describe(TypeBuilder<Font>& type) {
    type.Name("Font").Method<&Font::RequestCharacters>("RequestCharacters");
}

const AssetPtr<Font>& Fonts::Default() {
    if (!m_default) m_default = MakeDefault("default font");
    return m_default;
}

AssetPtr<Font> Fonts::MakeDefault(std::string name) {
    if (!m_fileRead) {
        m_fileRead = true;
        if (auto bytes = files::Read(defaultFile))
            m_file = std::make_shared<const std::vector<uint8_t>>(std::move(*bytes));
        else
            log::Error("There is no font " + defaultFile + ": texts are not drawn");
    }
    try {
        return std::make_shared<Font>(name, m_file);
    } catch (const std::exception& e) {
        log::Error("The font " + defaultFile + " can't be used: " + e.what());
        m_file = nullptr;
        return std::make_shared<Font>(name, m_file);
    }
}

void Fonts::TellRebuilds() {
    for (auto& font : std::exchange(m_rebuilt, {}))
        if (AssetPtr<Font> rebuilt = font.lock()) textureRebuilt(rebuilt);
}

}  // namespace engine
