#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/math/Math.h"
#include "engine/render/Picture.h"
#include "engine/ui/Font.h"

namespace engine {

/// What decides the look of a text, beside its colour and its rectangle.
struct TextSettings {
    /// UTF-8 with the tags <color=#RRGGBB> or <color=#RRGGBBAA>, <size=N> and their ends. A tag without its partner is
    /// text like any other.
    std::string text;
    AssetPtr<Font> font;  // none: the default
    int fontSize = 20;
    float lineSpacing = 1;
    /// Where the lines lie in the rectangle: (0, 0) is its lower left corner, (1, 1) its upper right one.
    Vec2 alignment{0, 1};
    /// Lines end at the rectangle's right side, else only where the text says so.
    bool wrap = true;
    /// What has no room in the rectangle is left out, and "…" tells of it.
    bool cut = false;
    bool markup = true;

    bool operator==(const TextSettings&) const = default;
};

/// A text broken into lines. Places are counted in UTF-16 units of the string, markup included.
class TextLayout {
public:
    /// Lines are at most that wide; 0 sets no bound.
    void Arrange(const TextSettings& settings, Color color, float width);
    /// Leaves out what reaches farther; one line always stays.
    void Cut(Vec2 room);

    Vec2 Size() const { return m_size; }
    /// Six vertices a unit: the two triangles of its glyph from the upper left corner clockwise. Units without a glyph
    /// have theirs in one point. Returns the font's drawing after which all glyphs can be seen.
    uint32_t AddTo(std::vector<UiVertex>& mesh, Rect rect, float pixelsPerUnit) const;

    /// Upper end and height of the line before that unit, in a rectangle.
    struct Caret {
        Vec2 top{0};
        float height = 0;
    };
    Caret CaretAt(int unit, Rect rect) const;
    /// What the units cover, line by line.
    std::vector<Rect> BoxesOf(int from, int to, Rect rect) const;
    /// The place between two units that is nearest to a point.
    int UnitAt(Vec2 point, Rect rect) const;

private:
    struct Unit {
        char32_t character = 0;  // 0: markup, or the second half of a pair
        float size = 0;
        uint32_t color = 0;
        float x = 0;  // from its line's start
        float advance = 0;
    };
    struct Line {
        int begin = 0, end = 0;
        float width = 0, height = 0, ascent = 0;
    };

    void ReadUnits(const TextSettings& settings, Color color);
    void BreakLines(const TextSettings& settings, float width);
    void EndLine(int begin, int end, const TextSettings& settings);
    /// What follows the line goes on in it as far as there is room.
    void Fill(Line& line, float width);
    /// Its last characters give way to "…".
    void Shorten(Line& line, float width);
    /// Upper left end of a line.
    Vec2 Start(const Line& line, Rect rect) const;

    AssetPtr<Font> m_font;
    Vec2 m_alignment{0, 1};
    float m_lineHeight = 0;  // of a line without any tags
    std::vector<Unit> m_units;
    std::vector<Line> m_lines;
    Vec2 m_size{0};
};

}  // namespace engine
