/*
 * Turns chat parameters and typed tags into markup for links, colours and images. Notices come in
 * through ParseNotice or ParseSpecialNotice, which cut out the parameters and let GetParamValue
 * find the words by config table, Lua script or link. Typed lines go through GetSendMessage, which
 * chains the emoji, item and position passes. Both ways use PlaceLink for places. A parameter that
 * lacks a needed field throws, while a typed tag that does not fit stays as typed.
 */
#include <algorithm>
#include <optional>
#include <stdexcept>

#include "client/config/CommonDataConfig.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/ItemDataConfig.h"
#include "client/config/MapDataConfig.h"
#include "client/config/ObjectDataConfig.h"
#include "client/config/RideDataConfig.h"
#include "client/config/SkillDataConfig.h"
#include "client/config/TableConfigs.h"
#include "client/core/ParseNumber.h"
#include "client/core/tools/UiUtil.h"
#include "client/features/items/BagDataLua.h"
#include "client/features/social/ChatData.h"
#include "client/net/records/Constants.h"
#include "client/world/MapMgr.h"
#include "engine/text/Format.h"

/// Parameters of notices and the tags that players type, as the markup that `RichLable` reads.
namespace Orvex {

using engine::Format;
using engine::lua::LuaFunction;
using std::string;
using std::string_view;

namespace {

// Keeps empty parts and gives at least one, so a first field exists even for an empty text: "a,,b"
// gives "a", "" and "b", and "a," gives "a" and "".
std::vector<string> Split(string_view text, char separator) {
    std::vector<string> parts;
    for (size_t start = 0; start <= text.size();) {
        const size_t end = std::min(text.find(separator, start), text.size());
        parts.emplace_back(text.substr(start, end - start));
        start = end + 1;
    }
    return parts;
}

/// The fields of a parameter, counted from 1.
class Fields {
public:
    // Keeps a reference to the parameter for its error texts, so the string must outlive the
    // object.
    explicit Fields(const string& param) : m_param(param), m_fields(Split(param, ',')) {}
    size_t Count() const { return m_fields.size(); }
    const string& Text(size_t number) const {
        if (number > m_fields.size()) throw std::invalid_argument("a chat parameter lacks fields: " + m_param);
        return m_fields[number - 1];
    }
    int Number(size_t number) const {
        if (auto value = ParseNumber<int>(Text(number))) return *value;
        throw std::invalid_argument("a chat parameter lacks a number: " + m_param);
    }

private:
    const string& m_param;
    std::vector<string> m_fields;
};

string Link(string_view param, string_view words) {
    return Format("<href param={1}><color=#00FF00>{0}</color></href>", words, param);
}

string NameOf(const ConfigRow& row) { return row.Get<string>("name"); }

string ItemName(const ConfigRow& item) {
    const string name = NameOf(item);
    return LuaFunction<string(string, int)>("Common.GetQualityColor", name)(name, item.Get<int>("quality"));
}

string ByScript(const string& param) { return LuaFunction<string(string)>("Common.GetChatParamValue", param)(param); }

/// `place`: type, line, map, x, z and one more field. Who follows the link sees how old it is.
string PlaceLink(string_view place, int map, int x, int z) {
    const string param = Format("{0},{1},0", place, UiUtil::GetNowTimeStamp());
    return Link(param, Format("{0}({1},{2})", ConfigDataMgr::Instance().Map().GetMapName(map), x, z));
}

// Goes on behind the inserted text, so a replacement that contains `what` is not replaced again
// and the loop ends. `what` must not be empty, since an empty text is found at every position.
void Replace(string& text, string_view what, string_view with) {
    for (size_t at = text.find(what); at != string::npos; at = text.find(what, at + with.size()))
        text.replace(at, what.size(), with);
}

/// What a player has chosen as a name stands in one line, and is no markup.
string Plain(string name) {
    Replace(name, "<", "‹");
    // Bytes of UTF-8 letters beyond ASCII are 128 and up; as signed chars they would be negative,
    // count as less than a space and be blanked.
    std::ranges::replace_if(name, [](unsigned char c) { return c < ' '; }, ' ');
    return name;
}

/// Copies a typed text and replaces tags in it.
class Scanner {
public:
    explicit Scanner(string_view input) : m_input(input) {}

    /// To the next such letter, behind which it stands then.
    bool Find(char c) {
        // Starts where the last attempt stopped: in "{ab{smile}" the word "ab" is taken, "}" is
        // missing, and the second "{" is found next. Without a match m_at wraps round to 0, so the
        // caller must stop scanning.
        m_tag = m_input.find(c, m_at);
        m_at = m_tag + 1;
        return m_tag != string_view::npos;
    }
    string_view TakeWord(char first, char last) {
        const size_t from = m_at;
        while (m_at < m_input.size() && m_input[m_at] >= first && m_input[m_at] <= last) ++m_at;
        return m_input.substr(from, m_at - from);
    }
    string_view TakeDigits() { return TakeWord('0', '9'); }
    bool Take(char c) {
        if (m_at >= m_input.size() || m_input[m_at] != c) return false;
        ++m_at;
        return true;
    }
    /// What was taken since `Find`.
    void ReplaceTag(string_view with) {
        // Copies the text since the last replaced tag, then the replacement. A tag that was passed
        // over needs no step of its own, as it lies within this stretch.
        m_output.append(m_input.substr(m_copied, m_tag - m_copied)).append(with);
        m_copied = m_at;
    }
    // Appends the rest to m_output itself, so it is to be called once, at the end.
    string Result() { return m_output.append(m_input.substr(m_copied)); }

private:
    string_view m_input;
    string m_output;
    size_t m_at = 0, m_tag = 0, m_copied = 0;
};

struct Place {
    string_view map, x, z;
};

/// Of "map,x,z", where only the map can be anything.
std::optional<Place> PlaceIn(string_view tag) {
    // Cuts a comma and the digits behind it off the end of the tag. Working from the end leaves
    // other commas to the map: "1,2,3,4" gives z "4", x "3" and map "1,2".
    auto takeNumber = [&tag] {
        const size_t comma = tag.find_last_not_of("0123456789");
        if (comma == string_view::npos || tag[comma] != ',') return string_view();
        const string_view digits = tag.substr(comma + 1);
        tag = tag.substr(0, comma);
        return digits;
    };
    const string_view z = takeNumber();
    if (z.empty()) return std::nullopt;
    const string_view x = takeNumber();
    if (x.empty()) return std::nullopt;
    return Place{tag, x, z};
}

}  // namespace

string ChatData::GetParamValue(const string& param) {
    const Fields fields(param);
    const auto type = ParseNumber<int>(fields.Text(1));
    // Without a second field or a number in front, the piece is plain text: "hello" stays "hello",
    // and an empty piece stays empty.
    if (fields.Count() < 2 || !type) return param;

    ConfigDataMgr& tables = ConfigDataMgr::Instance();
    switch (*type) {
        case ChatParamType::CHAT_PARAM_SENDER_NAME:
        case ChatParamType::CHAT_PARAM_ROLE_NAME:
        case ChatParamType::CHAT_PARAM_GUILD:
            return Plain(fields.Text(3));
        case ChatParamType::CHAT_PARAM_ITEM:
        case ChatParamType::CHAT_PARAM_EQUIP: {
            const int id = fields.Number(2);
            const ConfigRow item = tables.BagItem().GetItemConfig(id);
            if (!item) return std::to_string(id);
            return *type == ChatParamType::CHAT_PARAM_EQUIP
                       ? ItemName(item)
                       : Format("<href param={1}>{0}</href>", ItemName(item), param);
        }
        case ChatParamType::CHAT_PARAM_MAP_POS: {
            // Called only to throw if the line is not a number; map, x and z are checked when they
            // are read below.
            fields.Number(2);
            string place = fields.Text(1);
            // Takes six fields and leaves out what follows, because PlaceLink adds a time and a 0.
            // A parameter that ParsePosition has built has eight fields and would otherwise grow
            // to ten.
            for (size_t field = 2; field <= 6; ++field) place += "," + fields.Text(field);
            return PlaceLink(place, fields.Number(3), fields.Number(4), fields.Number(5));
        }
        case ChatParamType::CHAT_PARAM_VALUE:
            return fields.Text(2);
        case ChatParamType::CHAT_PARAM_MONSTER:
            return NameOf(tables.Actor().GetMonsterConfig(fields.Number(2)));
        case ChatParamType::CHAT_PARAM_WORLD_BOSS:
            return tables.Actor().GetWorldBossName(fields.Number(2));
        case ChatParamType::CHAT_PARAM_SHENBING:
            return NameOf(tables.BagItem().GetShenBingConfig(fields.Number(2)));
        case ChatParamType::CHAT_PARAM_HORSE:
            return tables.Ride().GetRideName(fields.Number(2));
        case ChatParamType::CHAT_PARAM_ACTIVITY:
            return tables.Common().GetActivityName(fields.Number(2));
        case ChatParamType::CHAT_PARAM_GUILD_POS:
            return tables.Guild().GetTitleName(fields.Number(2));
        case ChatParamType::CHAT_PARAM_MAP_ID:
            return tables.Map().GetMapName(fields.Number(2));
        case ChatParamType::CHAT_PARAM_NEW_GROUP: {
            const ConfigRow group = tables.BagItem().GetEquipGroupConfig(fields.Number(2));
            return group ? NameOf(group) : ByScript(param);
        }
        case ChatParamType::CHAT_PARAM_NEIGON:
            return tables.Skill().GetNeigongConfig(fields.Number(2)).Get<string>("Name");
        case ChatParamType::CHAT_PARAM_EQUIP_POS:
            return BagDataLua::Instance().GetEquipName(fields.Number(2));
        case ChatParamType::CHAT_PARAM_PIFENG:
            return NameOf(tables.BagItem().GetShieldConfig(fields.Number(2)));
        case ChatParamType::CHAT_PARAM_POS:
            return Link(param, Format("({0},{1})", fields.Text(2), fields.Text(3)));
        case ChatParamType::CHAT_PARAM_ROLE_REWAERDNAME:
            // The name is part of the parameter too, so both the link's parameter and its words go
            // through Plain.
            return Link(Plain(param), Plain(fields.Text(3)));
        default:
            return ByScript(param);
    }
}

string ChatData::ParseNotice(const ConfigRow& cfg, const string& param) {
    auto text = cfg.Get<string>("text");
    // Split gives one empty piece for an empty text, which would blank "{1}"; without parameters
    // the placeholders stay.
    if (!param.empty()) {
        int number = 0;
        // Pieces count from 1: "{1} beats {2}" with "Ann#Bob" becomes "Ann beats Bob". An empty
        // piece blanks its placeholder.
        for (const string& piece : Split(param, '#'))
            Replace(text, "{" + std::to_string(++number) + "}", GetParamValue(piece));
    }
    const auto link = cfg.Get<string>("link");
    // Wants at least one character before the "]": "[Go]" gives a link, an empty text or a lone
    // "]" none. Link and prefix are added after the replacements, so placeholders in them are not
    // filled.
    if (link.find(']', 1) != string::npos)
        text += Link(Format("{0},{1},{2}", ChatParamType::CHAT_PARAM_NOTICE, cfg.Get<string>("linkScript"),
                            cfg.Get<string>("linkParam")),
                     link);
    return cfg.Get<string>("prefix") + text;
}

string ChatData::ParseSpecialNotice(string_view text) {
    string shown;
    while (true) {
        const size_t open = text.find('{'), close = text.find('}', open);
        // Covers a "{" that is never closed as well: the rest is then shown as it is. Values
        // already in `shown` are not searched again.
        if (open == string_view::npos || close == string_view::npos) return shown.append(text);
        shown.append(text.substr(0, open)).append(GetParamValue(string(text.substr(open + 1, close - open - 1))));
        text.remove_prefix(close + 1);
    }
}

string ChatData::ParseEmoji(string_view input) {
    Scanner scanner(input);
    while (scanner.Find('{')) {
        const string key(scanner.TakeWord('a', 'z'));
        if (key.empty() || !scanner.Take('}')) continue;
        const string image = ConfigDataMgr::Instance().Common().GetEmoji(key);
        if (!image.empty()) scanner.ReplaceTag(Format("<image name={0},2.9/>", image));
    }
    return scanner.Result();
}

string ChatData::ParseItem(string_view input) {
    Scanner scanner(input);
    while (scanner.Find('<')) {
        const auto bag = ParseNumber<int>(scanner.TakeDigits());
        if (!scanner.Take('-')) continue;
        const auto slot = ParseNumber<int>(scanner.TakeDigits());
        // The numbers are tested last, since the Take calls must run in order to move the scanner.
        // "<3-12>" asks for bag 3 and slot 12.
        if (!scanner.Take('>') || !bag || !slot) continue;
        scanner.ReplaceTag(BagDataLua::Instance().GetChatDataItemInfoString(*bag, *slot));
    }
    return scanner.Result();
}

string ChatData::ParsePosition(string_view input) {
    string output;
    size_t copied = 0, open = input.find('(');
    // A tag reaches from the first bracket, whatever comes behind it, to the first one that closes a place.
    for (size_t close = input.find(')', open); close != string_view::npos;
         close = input.find(')', std::max(open, close + 1))) {
        // "(10,5,6)" is map 10, x 5, z 6. In "(a) (10,5,6)" the first ")" closes no place, so the
        // tag grows to the second; its map is then "a) (10", no number, and all of it stays as
        // typed.
        const auto place = PlaceIn(input.substr(open + 1, close - open - 1));
        if (!place) continue;
        const auto map = ParseNumber<int>(place->map), x = ParseNumber<int>(place->x), z = ParseNumber<int>(place->z);
        if (map && x && z) {
            const string param = Format("{0},{1},{2},{3},{4},0", ChatParamType::CHAT_PARAM_MAP_POS,
                                        MapMgr::Instance().Line, *map, *x, *z);
            output.append(input.substr(copied, open - copied)).append(PlaceLink(param, *map, *x, *z));
            copied = close + 1;
        }
        // If no "(" is left, open is npos, and std::max passes that on to the search for ")",
        // which fails and ends the loop.
        open = input.find('(', close);
    }
    return output.append(input.substr(copied));
}

// An "<image" from the first pass has no digit or "-" behind its "<", so ParseItem passes over it.
// Positions come last, so the brackets that PlaceLink writes are not searched again.
string ChatData::GetSendMessage(const string& input) { return ParsePosition(ParseItem(ParseEmoji(input))); }

}  // namespace Orvex
