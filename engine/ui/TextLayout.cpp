/*
 * Turns a string with tags into placed glyphs. Arrange gives each UTF-16 unit of the string one
 * entry with size, colour and advance, then breaks the entries into lines, which are ranges of
 * them; Cut may afterwards drop lines and put in the ellipsis. Since entries and string share
 * their indices, carets, boxes and hits can be asked for by place in the string. Lines run
 * downwards from the upper edge with y pointing up, and an entry's x counts from its line's start.
 * Cut overwrites characters, so more room later needs another Arrange.
 */
#include "engine/ui/TextLayout.h"

#include <algorithm>
#include <cmath>

#include "engine/text/Format.h"

namespace engine {

namespace {

struct Tag {
    size_t begin = 0, end = 0;
    bool opens = false;
    bool isColor = false;
    uint32_t value = 0;  // colour or size
    bool paired = false;
};

// Far beyond any screen, and far from what arithmetic could break on.
constexpr uint32_t largestSize = 1000;
// The longest colour tag has 17 characters. The bound also keeps the search for '>' short at each
// '<'.
constexpr size_t longestTag = 20;

bool ReadHex(std::u16string_view digits, uint32_t& value) {
    if (digits.size() != 6 && digits.size() != 8) return false;
    value = 0;
    for (char16_t c : digits) {
        uint32_t digit = c >= '0' && c <= '9' ? c - '0' : c >= 'a' && c <= 'f' ? c - 'a' + 10 : c - 'A' + 10;
        // The characters from ':' to '@' would come out as 3 to 9, so they need their own
        // condition; those below '0' wrap round to a huge value.
        if (digit > 15 || (c > '9' && c < 'A')) return false;
        value = value << 4 | digit;
    }
    if (digits.size() == 6) value = value << 8 | 0xFF;
    return true;
}

bool ReadSize(std::u16string_view digits, uint32_t& value) {
    if (digits.empty()) return false;
    value = 0;
    for (char16_t c : digits) {
        if (c < '0' || c > '9') return false;
        // Capping after each digit keeps long numbers from overflowing: 12345 goes 1, 12, 123,
        // 1000, 1000.
        value = std::min(value * 10 + (c - '0'), largestSize);
    }
    return true;
}

bool ReadTag(std::u16string_view text, size_t at, Tag& tag) {
    std::u16string_view rest = text.substr(at, longestTag);
    size_t close = rest.find(u'>');
    if (close == std::u16string_view::npos) return false;
    std::u16string_view body = rest.substr(1, close - 1);
    tag = {at, at + close + 1};
    tag.isColor = body == u"/color" || body.starts_with(u"color=#");
    tag.opens = !body.starts_with(u'/');
    if (!tag.opens) return tag.isColor || body == u"/size";
    if (tag.isColor) return ReadHex(body.substr(7), tag.value);
    return body.starts_with(u"size=") && ReadSize(body.substr(5), tag.value);
}

std::vector<Tag> FindTags(std::u16string_view text) {
    std::vector<Tag> tags;
    // A stack for each kind lets colours and sizes overlap without being nested. An end takes the
    // latest open tag of its own kind.
    std::vector<size_t> open[2];
    for (size_t at = text.find(u'<'); at != std::u16string_view::npos; at = text.find(u'<', at + 1)) {
        Tag tag;
        if (!ReadTag(text, at, tag)) continue;
        auto& waiting = open[tag.isColor];
        if (tag.opens) {
            waiting.push_back(tags.size());
        } else if (!waiting.empty()) {
            tags[waiting.back()].paired = tag.paired = true;
            waiting.pop_back();
        }
        tags.push_back(tag);
    }
    std::erase_if(tags, [](const Tag& tag) { return !tag.paired; });
    return tags;
}

// A text fades with all its colours.
uint32_t Faded(uint32_t color, float alpha) {
    return (color & ~0xFFu) | static_cast<uint32_t>(std::lround(static_cast<float>(color & 0xFF) * alpha));
}

bool IsSpace(char32_t c) { return c == ' ' || c == '\t' || c == 0x3000; }

// Scripts without spaces between their words; Korean has them.
bool BreaksAnywhere(char32_t c) { return (c >= 0x2E80 && c <= 0xA4CF) || (c >= 0xF900 && c <= 0xFFEF) || c >= 0x20000; }

bool EndsPhrase(char32_t c) {
    return std::u32string_view(U",.!?:;)]}%，。、！？：；）】》」』”’…").find(c) != std::u32string_view::npos;
}
bool BeginsPhrase(char32_t c) { return std::u32string_view(U"([{（【《「『“‘").find(c) != std::u32string_view::npos; }

// A break goes after spaces, not before them, so "ab cd" can part only before the c.
bool MayBreakBetween(char32_t before, char32_t after) {
    if (IsSpace(after) || EndsPhrase(after) || BeginsPhrase(before)) return false;
    return IsSpace(before) || BreaksAnywhere(before) || BreaksAnywhere(after);
}

}  // namespace

void TextLayout::Arrange(const TextSettings& settings, Color color, float width) {
    m_font = settings.font ? settings.font : Fonts::Current().Default();
    m_alignment = settings.alignment;
    m_lineHeight = static_cast<float>(settings.fontSize) * m_font->LineHeight() * settings.lineSpacing;
    ReadUnits(settings, color);
    BreakLines(settings, width);
}

void TextLayout::ReadUnits(const TextSettings& settings, Color color) {
    std::u16string text = ToUtf16(settings.text);
    std::vector<Tag> tags;
    if (settings.markup && text.find(u'<') != std::u16string::npos) tags = FindTags(text);
    std::vector<uint32_t> colors{color.Packed()};
    std::vector<float> sizes{static_cast<float>(std::clamp<int>(settings.fontSize, 0, largestSize))};

    // Units of tags stay empty, with no character and no width, but keep their place so that
    // indices match the string.
    m_units.assign(text.size(), {});
    auto tag = tags.begin();
    for (size_t i = 0; i < text.size(); ++i) {
        if (tag != tags.end() && tag->begin == i) {
            // Only paired tags are left, so each end finds its own entry to take off, and the base
            // colour and size stay at the bottom.
            if (!tag->opens)
                tag->isColor ? colors.pop_back() : sizes.pop_back();
            else if (tag->isColor)
                colors.push_back(Faded(tag->value, color.a));
            else
                sizes.push_back(static_cast<float>(tag->value));
            i = tag++->end - 1;
            continue;
        }
        Unit& unit = m_units[i];
        unit.character = CharacterAt(text, i);
        unit.size = sizes.back();
        unit.color = colors.back();
        if (unit.character) unit.advance = m_font->Advance(unit.character) * unit.size;
    }
}

void TextLayout::BreakLines(const TextSettings& settings, float width) {
    m_lines.clear();
    m_size = Vec2(0);
    float x = 0;
    int begin = 0, best = 0;  // where the line began, and where it may end
    char32_t before = 0;
    int count = static_cast<int>(m_units.size());
    for (int i = 0; i < count; ++i) {
        Unit& unit = m_units[static_cast<size_t>(i)];
        if (unit.character) {
            if (before && MayBreakBetween(before, unit.character)) best = i;
            before = unit.character;
        }
        // The small allowance lets a text fit a width measured from itself. Spaces may hang over,
        // and x > 0 leaves each line at least something, even a character wider than the line.
        if (width > 0 && x + unit.advance > width + 0.01f && x > 0 && !IsSpace(unit.character)) {
            // At width 50 with characters of 10, "abc def" overflows at e: the line ends before d,
            // whose 40 becomes the shift, so d moves to 0 and e to 10. Without a place to break,
            // the word itself is split before i.
            int end = best > begin ? best : i;
            EndLine(begin, end, settings);
            // What is carried over starts the next line.
            float shift = end < i ? m_units[static_cast<size_t>(end)].x : x;
            for (int k = end; k < i; ++k) m_units[static_cast<size_t>(k)].x -= shift;
            x -= shift;
            begin = best = end;
        }
        unit.x = x;
        x += unit.advance;
        if (unit.character == '\n') {
            EndLine(begin, i + 1, settings);
            begin = best = i + 1;
            before = 0;
            x = 0;
        }
    }
    // After a final line break begin equals count, which gives an empty last line for the caret.
    // An empty text has no lines.
    if (count > 0) EndLine(begin, count, settings);
}

void TextLayout::EndLine(int begin, int end, const TextSettings& settings) {
    Line line{begin, end};
    float size = 0;
    for (int i = begin; i < end; ++i) {
        const Unit& unit = m_units[static_cast<size_t>(i)];
        if (unit.character) size = std::max(size, unit.size);
        // Spaces at the end don't count, so right-aligned lines end at their last visible
        // character.
        if (unit.character > ' ' && !IsSpace(unit.character)) line.width = unit.x + unit.advance;
    }
    // A line without characters, or with all of them at size 0, takes the height of the untagged
    // size.
    if (size == 0) size = static_cast<float>(std::clamp<int>(settings.fontSize, 0, largestSize));
    line.height = size * m_font->LineHeight() * settings.lineSpacing;
    line.ascent = size * m_font->Ascent();
    m_size = {std::max(m_size.x, line.width), m_size.y + line.height};
    m_lines.push_back(line);
}

void TextLayout::Cut(Vec2 room) {
    constexpr float rounding = 0.5f;
    const size_t lines = m_lines.size();
    while (m_lines.size() > 1 && m_size.y > room.y + rounding) {
        m_size.y -= m_lines.back().height;
        m_lines.pop_back();
    }
    m_size.x = 0;
    for (Line& line : m_lines) {
        const bool lacksMore = m_lines.size() < lines && &line == &m_lines.back();
        // Fill comes first so that the ellipsis stands as far right as there is room, not where
        // the last word wrapped.
        if (lacksMore) Fill(line, room.x);
        if (lacksMore || line.width > room.x + rounding) Shorten(line, room.x);
        m_size.x = std::max(m_size.x, line.width);
    }
}

void TextLayout::Fill(Line& line, float width) {
    const Unit* last = line.end > line.begin ? &m_units[static_cast<size_t>(line.end - 1)] : nullptr;
    // The check is made before a unit is added, so the last one may reach past the width; Shorten
    // deals with it afterwards.
    for (float x = last ? last->x + last->advance : 0; line.end < static_cast<int>(m_units.size()) && x <= width;) {
        if (last && last->character == '\n') return;
        Unit& unit = m_units[static_cast<size_t>(line.end++)];
        unit.x = x;
        x += unit.advance;
        last = &unit;
    }
}

void TextLayout::Shorten(Line& line, float width) {
    constexpr char32_t sign = U'…';
    for (int i = line.end - 1; i >= line.begin; --i) {
        Unit& unit = m_units[static_cast<size_t>(i)];
        if (!unit.character) continue;
        const float advance = m_font->Advance(sign) * unit.size;
        const bool fits = unit.x + advance <= width && !IsSpace(unit.character);
        // Six characters of 10 in a width of 50 become four and the sign. The line's first unit
        // takes the sign even where it doesn't fit, so something still tells of the cut.
        unit.character = fits || i == line.begin ? sign : 0;
        if (!unit.character) continue;
        unit.advance = advance;
        line.width = unit.x + advance;
        return;
    }
}

Vec2 TextLayout::Start(const Line& line, Rect rect) const {
    // A text 40 high in the middle of a rectangle 100 high starts at 50 + 20 = 70 above its lower
    // side. The walk below stops at the line's address, so the argument has to be an element of
    // m_lines, not a copy.
    float top = rect.y + rect.height * m_alignment.y + m_size.y * (1 - m_alignment.y);
    for (const Line* above = m_lines.data(); above != &line; ++above) top -= above->height;
    return {rect.x + (rect.width - line.width) * m_alignment.x, top};
}

uint32_t TextLayout::AddTo(std::vector<UiVertex>& mesh, Rect rect, float pixelsPerUnit) const {
    uint32_t drawing = 0;
    size_t first = mesh.size();
    // Lines adjoin from unit 0 on, so a unit's vertices begin at six times its index. Units of
    // lines cut away keep the vertices that resize made.
    mesh.resize(first + m_units.size() * 6);
    UiVertex* out = mesh.data() + first;
    // On whole pixels glyphs stay sharp.
    auto snap = [&](float v) { return std::round(v * pixelsPerUnit) / pixelsPerUnit; };
    Vec2 start = m_lines.empty() ? Vec2(0) : Start(m_lines.front(), rect);
    for (const Line& line : m_lines) {
        start.x = rect.x + (rect.width - line.width) * m_alignment.x;
        float baseline = snap(start.y - line.ascent);
        for (int i = line.begin; i < line.end; ++i, out += 6) {
            const Unit& unit = m_units[static_cast<size_t>(i)];
            Vec2 pen(snap(start.x + unit.x), baseline), min = pen, max = pen, uvMin(0), uvMax(0);
            if (unit.character) {
                int pixels = Font::DrawnSize(unit.size * pixelsPerUnit);
                const Font::Glyph& glyph = m_font->Find(unit.character, pixels);
                // A size that was drawn as it is needs no scaling but that of the canvas.
                float exact = unit.size * pixelsPerUnit;
                // With 20 units at 1.5 pixels each, exact is 30: a glyph drawn at 30 is scaled by
                // 1 / 1.5, one drawn at 24 by 20 / 24.
                float scale = std::abs(exact - static_cast<float>(pixels)) <= 0.5f
                                  ? 1 / pixelsPerUnit
                                  : unit.size / static_cast<float>(pixels);
                min = pen + glyph.min * scale;
                max = pen + glyph.max * scale;
                drawing = std::max(drawing, glyph.drawing);
                uvMin = glyph.uvMin;
                uvMax = glyph.uvMax;
            }
            out[0] = {{min.x, max.y, 0}, {uvMin.x, uvMax.y}, unit.color};
            out[1] = {{max.x, max.y, 0}, {uvMax.x, uvMax.y}, unit.color};
            out[2] = {{max.x, min.y, 0}, {uvMax.x, uvMin.y}, unit.color};
            out[4] = {{min.x, min.y, 0}, {uvMin.x, uvMin.y}, unit.color};
            out[3] = out[2];
            out[5] = out[0];
        }
        start.y -= line.height;
    }
    return drawing;
}

TextLayout::Caret TextLayout::CaretAt(int unit, Rect rect) const {
    if (m_lines.empty()) {
        Vec2 place = Vec2(rect.x, rect.y) + Vec2(rect.width, rect.height) * m_alignment;
        return {place + Vec2(0, m_lineHeight * (1 - m_alignment.y)), m_lineHeight};
    }
    const Line* line = &m_lines.front();
    // The last line that begins at or before the unit wins, so at a break the caret stands at the
    // start of the next line, not at the end of the one before.
    for (const Line& next : m_lines)
        if (next.begin <= unit) line = &next;
    Vec2 start = Start(*line, rect);
    if (unit < line->end)
        start.x += m_units[static_cast<size_t>(unit)].x;
    else if (line->end > line->begin)
        start.x += m_units[static_cast<size_t>(line->end - 1)].x + m_units[static_cast<size_t>(line->end - 1)].advance;
    return {start, line->height};
}

std::vector<Rect> TextLayout::BoxesOf(int from, int to, Rect rect) const {
    std::vector<Rect> boxes;
    for (const Line& line : m_lines) {
        // Both ranges exclude their end, so a line that the asked range only touches gives no box.
        int begin = std::max(from, line.begin), end = std::min(to, line.end);
        if (begin >= end) continue;
        const Unit &first = m_units[static_cast<size_t>(begin)], &last = m_units[static_cast<size_t>(end - 1)];
        Vec2 start = Start(line, rect);
        boxes.push_back({start.x + first.x, start.y - line.height, last.x + last.advance - first.x, line.height});
    }
    return boxes;
}

int TextLayout::UnitAt(Vec2 point, Rect rect) const {
    if (m_lines.empty()) return 0;
    const Line* line = &m_lines.back();
    for (const Line& next : m_lines) {
        // The first line whose lower edge isn't above the point is taken, so points above the text
        // fall to the first line and those below it to the last.
        if (point.y < Start(next, rect).y - next.height) continue;
        line = &next;
        break;
    }
    float x = point.x - Start(*line, rect).x;
    for (int i = line->begin; i < line->end; ++i) {
        const Unit& unit = m_units[static_cast<size_t>(i)];
        if (unit.character == '\n') return i;
        // For a unit at 20 that is 10 wide, 24 gives the place before it and 26 goes on to the
        // next.
        if (unit.character && x < unit.x + unit.advance / 2) return i;
    }
    if (line == &m_lines.back()) return line->end;
    // The end of a broken line is the begin of the next: the last place that lies in it is before its last character.
    int last = line->end - 1;
    while (last > line->begin && !m_units[static_cast<size_t>(last)].character) --last;
    return last;
}

}  // namespace engine
