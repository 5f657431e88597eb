#include <algorithm>
#include <cmath>
#include <optional>

#include "client/core/ParseNumber.h"
#include "client/core/tools/UiUtil.h"
#include "client/ui/widgets/RichLable.h"
#include "engine/text/Format.h"
#include "engine/text/Split.h"
#include "engine/ui/Text.h"

/// The markup of a rich label. Each pass goes over its text once, whatever stands there.
namespace Orvex {

using engine::Utf16Length;

namespace {

/// Before every text. Underlines are drawn with the block in its middle.
constexpr std::string_view UnderLineChar = "<size=4>█</size>";
constexpr int prefixLength = 16;
constexpr float largestFactor = 10;

struct Match {
    std::string_view before, whole, value, content;
};

/// The next run `open value>content close`, which is then cut off the text.
std::optional<Match> TakeRun(std::string_view& text, std::string_view open, std::string_view close) {
    size_t begin = text.find(open);
    size_t value = begin == text.npos ? text.npos : begin + open.size();
    size_t valueEnd = value == text.npos ? text.npos : text.find('>', value);
    size_t end = valueEnd == text.npos ? text.npos : text.find(close, valueEnd + 1);
    if (end == text.npos) return std::nullopt;
    Match match{text.substr(0, begin), text.substr(begin, end + close.size() - begin),
                engine::Trimmed(text.substr(value, valueEnd - value)), text.substr(valueEnd + 1, end - valueEnd - 1)};
    text.remove_prefix(end + close.size());
    return match;
}

std::optional<Match> TakeImage(std::string_view& text) {
    constexpr std::string_view open = "<image name=", close = "/>";
    size_t begin = text.find(open);
    size_t end = begin == text.npos ? text.npos : text.find(close, begin + open.size() + 1);
    if (end == text.npos) return std::nullopt;
    Match match{text.substr(0, begin),
                text.substr(begin, end + close.size() - begin),
                engine::Trimmed(text.substr(begin + open.size(), end - begin - open.size())),
                {}};
    text.remove_prefix(end + close.size());
    return match;
}

/// What a pass took out of its text: of the units from `begin` to `end` it left `kept`, which began `opening` units
/// further on.
struct Cut {
    int begin, end, opening, kept;
    int earlier;  // units gone before it
};

/// A text that a pass writes, with its length.
struct Writer {
    std::string text;
    int length = 0;
    int read = 0;  // units of the pass's own text
    std::vector<Cut> cuts;

    void Add(std::string_view piece) {
        text += piece;
        length += Utf16Length(piece);
    }
    void Copy(std::string_view piece) {
        Add(piece);
        read += Utf16Length(piece);
    }
    /// Answers with where the new piece lies.
    RangeInfo Replace(std::string_view markup, int opening, std::string_view piece) {
        RangeInfo range{length, length + Utf16Length(piece)};
        int end = read + Utf16Length(markup);
        cuts.push_back({read, end, opening, range.EndIndex - range.StartIndex, read - length});
        Add(piece);
        read = end;
        return range;
    }

    /// The last cut that begins there or before.
    const Cut* CutBefore(int place) const {
        auto next =
            std::upper_bound(cuts.begin(), cuts.end(), place, [](int at, const Cut& cut) { return at < cut.begin; });
        return next == cuts.begin() ? nullptr : &*std::prev(next);
    }
    /// How many units less stand before a place of the pass's own text.
    int GoneBefore(int place) const {
        const Cut* cut = CutBefore(place);
        if (!cut) return 0;
        return cut->earlier + (place < cut->end ? cut->opening : cut->end - cut->begin - cut->kept);
    }
    /// Where it lies now; places within the markup itself are next to what it left.
    int Moved(int place) const {
        const Cut* cut = CutBefore(place);
        const int moved = place - GoneBefore(place);
        if (!cut || place >= cut->end) return moved;
        const int begin = cut->begin - cut->earlier;
        return std::clamp(moved, begin, begin + cut->kept);
    }
    void Move(auto& ranges) const {
        for (RangeInfo& range : ranges) range = {Moved(range.StartIndex), Moved(range.EndIndex)};
    }
};

/// A number of other players: none when it would spoil the text.
std::optional<float> ReadFactor(const std::vector<std::string_view>& fields, size_t index) {
    auto value = index < fields.size() ? ParseNumber<float>(fields[index]) : std::nullopt;
    return value && *value >= 0 && *value <= largestFactor ? value : std::nullopt;
}

std::string ReadPlaceholder(const std::vector<std::string_view>& fields) {
    std::u16string units = fields.size() > 2 ? engine::ToUtf16(fields[2].substr(0, 4)) : u"";
    bool isWhole = !units.empty() && (units[0] & 0xF800) != 0xD800;
    return isWhole ? engine::FromUtf16(units.substr(0, 1)) : "哈";
}

}  // namespace

std::string RichLable::ParseText() {
    std::string text = ParseImage(ParseHref(ParseColor(m_Text)));
    // Tags within tags can leave anything.
    const int length = Utf16Length(text);
    auto bound = [length](RangeInfo& range) {
        range.StartIndex = std::clamp(range.StartIndex, prefixLength, length);
        range.EndIndex = std::clamp(range.EndIndex, range.StartIndex, length);
    };
    std::for_each(m_ColorInfos.begin(), m_ColorInfos.end(), bound);
    std::for_each(m_HrefInfos.begin(), m_HrefInfos.end(), bound);

    std::string spaced;
    for (char c : text) c == ' ' ? spaced += NoBreakingSpace : spaced += c;
    return spaced;
}

std::string RichLable::ParseColor(std::string_view text) {
    m_ColorInfos.clear();
    const engine::Text* element = Element();
    Writer out;
    out.Add(UnderLineChar);
    while (auto run = TakeRun(text, "<color=#", "</color>")) {
        out.Add(run->before);
        ColorInfo& color = m_ColorInfos.emplace_back();
        color.StartIndex = out.length;
        out.Add(run->content);
        color.EndIndex = out.length;
        color.TextColor = UiUtil::ToColor(std::string(run->value), element ? element->color : engine::Color());
    }
    out.Add(text);
    return std::move(out.text);
}

std::string RichLable::ParseHref(std::string_view text) {
    m_HrefInfos.clear();
    Writer out;
    constexpr std::string_view close = "</href>";
    while (auto run = TakeRun(text, "<href param=", close)) {
        out.Copy(run->before);
        int opening = Utf16Length(run->whole.substr(0, run->whole.size() - close.size() - run->content.size()));
        m_HrefInfos.push_back({out.Replace(run->whole, opening, run->content), std::string(run->value), {}});
    }
    out.Copy(text);
    out.Move(m_ColorInfos);
    return std::move(out.text);
}

std::string RichLable::ParseImage(std::string_view text) {
    m_ImageInfos.clear();
    const engine::Text* element = Element();
    Writer out;
    while (auto tag = TakeImage(text)) {
        out.Copy(tag->before);
        auto fields = engine::Split(tag->value, ',');
        std::string opening, placeholder = ReadPlaceholder(fields);
        if (auto factor = ReadFactor(fields, 1); factor && element && std::abs(*factor - 1) >= 0.0001f)
            opening = engine::Format("<size={0}>", static_cast<int>(static_cast<float>(element->fontSize) * *factor));
        std::string piece = opening + placeholder + (opening.empty() ? "" : "</size>");
        ImageInfo& image = m_ImageInfos.emplace_back();
        image.StartIndex = out.Replace(tag->whole, 0, piece).StartIndex + Utf16Length(opening);
        image.EndIndex = image.StartIndex + 1;
        image.Name = fields[0];
        image.Scale = ReadFactor(fields, 3).value_or(1);
    }
    out.Copy(text);
    out.Move(m_ColorInfos);
    out.Move(m_HrefInfos);
    return std::move(out.text);
}

}  // namespace Orvex
