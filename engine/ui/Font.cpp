/*
 * Measures characters and packs drawn glyphs into a texture that grows when it is full. Look keeps
 * a character's width and glyph, Find a glyph's place for one pixel size, and Place reserves that
 * place at once, while the pixels may follow later. If drawing isn't allowed at the moment, orders
 * wait until Work hands them to another thread and, on a later call, puts the results into the
 * texture. When the texture is enlarged or started anew, texture coordinates given out before no
 * longer hold, and Fonts tells its listeners through TellRebuilds.
 */
#include "engine/ui/Font.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_ADVANCES_H
#include FT_OUTLINE_H

#include <algorithm>
#include <chrono>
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

// How far hinting may move a glyph's edges, in pixels.
constexpr int above = 2, around = 1;

// Spaces of all kinds, and marks that only steer others.
bool IsBlank(char32_t c) {
    return c <= ' ' || (c >= 0x7F && c <= 0xA0) || (c >= 0x2000 && c <= 0x200F) || (c >= 0x2028 && c <= 0x202F) ||
           c == 0x3000 || (c >= 0xFE00 && c <= 0xFE0F) || c == 0xFEFF;
}

bool IsWide(char32_t c) { return c >= 0x1100; }

}  // namespace

// The second half of a pair gives 0, so that a loop over all units can skip it. The first gives
// the whole character: D83D and DE00 make 0x10000 + 0xF400 + 0x200 = 0x1F600.
char32_t CharacterAt(std::u16string_view text, size_t index) {
    char32_t c = text[index];
    if (c >= 0xDC00 && c <= 0xDFFF) return 0;
    if (c < 0xD800 || c > 0xDBFF || index + 1 >= text.size()) return c;
    return 0x10000 + ((c - 0xD800) << 10) + (text[index + 1] - 0xDC00);
}

/// For one thread at a time.
struct Font::Face {
    File file;
    FT_Library library = nullptr;
    FT_Face face = nullptr;
    int pixels = 0;  // size that is set

    explicit Face(File bytes) : file(std::move(bytes)) {
        const char* fault = FT_Init_FreeType(&library) ? "FreeType can't be started"
                            : FT_New_Memory_Face(library, file->data(), static_cast<FT_Long>(file->size()), 0, &face)
                                ? "there is no typeface in it"
                            : !FT_IS_SCALABLE(face) ? "its typeface has fixed sizes"
                                                    : nullptr;
        if (!fault) return;
        // A constructor that throws gets no destructor call, so the library is given back here; an
        // opened face goes with it.
        FT_Done_FreeType(library);
        throw std::runtime_error(fault);
    }
    ~Face() { FT_Done_FreeType(library); }

    void SetSize(int wanted) {
        if (pixels != wanted) FT_Set_Pixel_Sizes(face, 0, static_cast<FT_UInt>(wanted));
        pixels = wanted;
    }
};

Font::Font(std::string name, File file) : Asset(std::move(name)) {
    if (!file) return;
    m_face = std::make_unique<Face>(std::move(file));
    FT_Face face = m_face->face;
    auto unit = static_cast<float>(face->units_per_EM);
    m_ascent = static_cast<float>(face->ascender) / unit;
    // Descenders are negative, so the difference is the full extent: 1900, -500 and a height of
    // 2200 at 2048 units give 2400 / 2048, about 1.17 of the font size.
    m_lineHeight = static_cast<float>(std::max<int>(face->height, face->ascender - face->descender)) / unit;
}

Font::~Font() = default;

int Font::DrawnSize(float pixels) { return std::clamp(static_cast<int>(std::lround(pixels)), 1, largestGlyph); }

// Widths are for a font size of 1. Without a typeface texts still get them: 1 for wide characters,
// half for others. Each result is kept, so a missing glyph is logged once; it stands as glyph 0.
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
    // By glyph, not by character: all that the typeface lacks share the image of glyph 0. The size
    // must fit into the lower 16 bits.
    uint64_t key = uint64_t{glyph} << 16 | static_cast<uint64_t>(pixels);
    if (auto found = m_glyphs.find(key); found != m_glyphs.end()) return found->second;
    Glyph placed = Place(glyph, pixels);
    return m_glyphs[key] = placed;
}

Font::Glyph Font::Place(uint32_t glyph, int pixels) {
    FT_Face face = m_face->face;
    m_face->SetSize(pixels);
    // Without hinting, which takes most of the time.
    if (FT_Load_Glyph(face, glyph, FT_LOAD_NO_BITMAP | FT_LOAD_NO_HINTING)) return {};
    FT_BBox box;
    FT_Outline_Get_CBox(&face->glyph->outline, &box);
    if (box.xMin >= box.xMax || box.yMin >= box.yMax) return {};
    // FreeType counts in 64ths of a pixel; edges are rounded outwards and then widened: 70 to 500
    // becomes 1 - 1 = 0 on the left and 8 + 1 = 9 on the right.
    Order order{glyph, pixels, static_cast<int>(box.xMin >> 6) - around, static_cast<int>(box.yMin >> 6) - around};
    order.width = static_cast<int>((box.xMax + 63) >> 6) + around - order.left;
    order.height = static_cast<int>((box.yMax + 63) >> 6) + above - order.bottom;
    if (!Reserve(order.width, order.height, order.x, order.y)) {
        MakeRoom();
        if (!Reserve(order.width, order.height, order.x, order.y)) return {};
    }
    Glyph placed;
    placed.min = Vec2(order.left, order.bottom);
    placed.max = placed.min + Vec2(order.width, order.height);
    placed.uvMin = Vec2(order.x, order.y) / m_texture->Size();
    placed.uvMax = Vec2(order.x + order.width, order.y + order.height) / m_texture->Size();
    if (Fonts::Current().MayDraw()) {
        Draw(*m_face, order);
        Take(order);
    } else {
        if (m_orders.empty() && !m_work.valid()) Fonts::Current().NoteOrders(shared_from_this());
        m_orders.push_back(std::move(order));
        // The number of the finished batch that will bring the pixels: orders made while one is
        // being drawn go into the one after it.
        placed.drawing = m_drawn + (m_work.valid() ? 2 : 1);
    }
    return placed;
}

void Font::Draw(Face& face, Order& order) {
    face.SetSize(order.pixels);
    const int rowSize = order.width + 2;
    order.rows.assign(static_cast<size_t>(rowSize) * static_cast<size_t>(order.height + 2), 0);
    FT_GlyphSlot slot = face.face->glyph;
    if (FT_Load_Glyph(face.face, order.glyph, FT_LOAD_RENDER | FT_LOAD_NO_BITMAP | FT_LOAD_TARGET_LIGHT)) return;
    const FT_Bitmap& bitmap = slot->bitmap;
    if (bitmap.pixel_mode != FT_PIXEL_MODE_GRAY) return;
    int left = slot->bitmap_left - order.left, top = slot->bitmap_top - order.bottom - 1;
    for (int row = 0; row < static_cast<int>(bitmap.rows); ++row)
        for (int column = 0; column < static_cast<int>(bitmap.width); ++column) {
            // The bitmap's rows go downwards, those of the order upwards. Pixels that hinting
            // pushes past the reserved box are dropped, or they would spoil the empty border.
            int x = left + column, y = top - row;
            if (x >= 0 && x < order.width && y >= 0 && y < order.height) {
                const int at = (y + 1) * rowSize + x + 1;
                order.rows[static_cast<size_t>(at)] = bitmap.buffer[row * bitmap.pitch + column];
            }
        }
}

void Font::Take(const Order& order) {
    m_texture->Update(order.x - 1, order.y - 1, order.width + 2, order.height + 2, order.rows);
}

bool Font::Work() {
    if (m_work.valid()) {
        if (m_work.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return true;
        std::vector<Order> done = m_work.get();
        // Counted even if the results are dropped, as Glyph::drawing waits for a number of
        // batches. After a restart the old places may belong to other glyphs, so nothing is taken
        // over.
        ++m_drawn;
        if (m_workRestarts == m_restarts)
            for (const Order& order : done) Take(order);
    }
    if (m_orders.empty()) return false;
    // The thread has a face and a library of its own, as two threads can't use one face at once;
    // only the file's bytes are shared.
    if (!m_workersFace) m_workersFace = std::make_unique<Face>(m_face->file);
    m_workRestarts = m_restarts;
    m_work =
        std::async(std::launch::async, [face = m_workersFace.get(), orders = std::exchange(m_orders, {})]() mutable {
            for (Order& order : orders) Draw(*face, order);
            return std::move(orders);
        });
    return true;
}

bool Font::Reserve(int width, int height, int& x, int& y) {
    // A free pixel around each glyph keeps its neighbours out of smoothed edges.
    if (m_x + width + 1 > m_width) {
        m_x = m_rowsLeft + 1;
        m_y += m_rowHeight + 1;
        m_rowHeight = 0;
    }
    if (m_x + width + 1 > m_width || m_y + height + 1 > m_height) return false;
    x = m_x;
    y = m_y;
    m_x += width + 1;
    m_rowHeight = std::max(m_rowHeight, height);
    return true;
}

void Font::MakeRoom() {
    const bool isFirst = m_width == 0;
    m_rowsLeft = 0;
    m_y = 1;
    // Width doubles first, then height: 1024 by 1024, 2048 by 1024, 2048 by 2048. Only the new
    // half is filled, from m_rowsLeft = 1024 or from m_y = 1025. At the greatest height all places
    // are forgotten and an empty sheet of the same size begins.
    if (isFirst || m_height >= std::min(largestTexture, Texture::LongestSide())) {
        if (isFirst) m_width = m_height = smallestTexture;
        m_texture = Texture::MakeSheet(name, m_width, m_height, Texture::Format::Alpha);
        m_glyphs.clear();
        m_orders.clear();
        ++m_restarts;
    } else {
        // In turn to the right and upwards: a frame has no time for a texture four times as large.
        const bool isWider = m_width == m_height;
        if (isWider)
            m_rowsLeft = std::exchange(m_width, 2 * m_width);
        else
            m_y += std::exchange(m_height, 2 * m_height);
        m_texture = m_texture->Enlarged(m_width, m_height);
        const Vec2 scale = isWider ? Vec2(0.5f, 1) : Vec2(1, 0.5f);
        // Glyphs stay at their pixels while one side doubles, so that coordinate is halved. Orders
        // hold pixels and remain good, which is why m_restarts doesn't change here.
        for (auto& [key, glyph] : m_glyphs) glyph.uvMin *= scale, glyph.uvMax *= scale;
    }
    m_x = m_rowsLeft + 1;
    m_rowHeight = 0;
    if (isFirst) return;
    ++m_rebuilds;
    Fonts::Current().NoteRebuild(weak_from_this());
}

void Font::RequestCharacters(std::string_view text, int pixels) {
    std::u16string units = ToUtf16(text);
    for (size_t i = 0; i < units.size(); ++i)
        if (char32_t c = CharacterAt(units, i)) Find(c, DrawnSize(static_cast<float>(pixels)));
    Fonts::Current().TellRebuilds();
}

void Font::Describe(TypeBuilder<Font>& type) { type.Method<&Font::RequestCharacters>(); }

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
        // Without the file the constructor has nothing to open and later fonts don't try it again;
        // such a font has widths but draws nothing.
        m_file = nullptr;
        return std::make_shared<Font>(name, m_file);
    }
}

void Fonts::Work() {
    std::erase_if(m_working, [](const AssetPtr<Font>& font) { return !font->Work(); });
}

void Fonts::TellRebuilds() {
    // The list is taken out first, so a listener that causes another rebuild adds to a new one
    // instead of the one being walked.
    for (auto& font : std::exchange(m_rebuilt, {}))
        if (AssetPtr<Font> rebuilt = font.lock()) textureRebuilt(rebuilt);
}

}  // namespace engine
