/*
 * Keeps small lists in two text formats: key=value pairs in one CSV record, and bundle rows as XML
 * elements under Root. The CSV side only ever appends and lets the last value of a key win on
 * loading. The XML side loads the document, changes it and writes it back whole, and replaces a
 * file it can't parse with an empty document.
 */
#include "client/assets/update/ListFiles.h"

#include <stdexcept>

#include "client/core/LogMgr.h"
#include "client/core/ParseNumber.h"
#include "engine/io/Csv.h"
#include "engine/io/Files.h"
#include "engine/io/Xml.h"

namespace Orvex::inline AB {

namespace files = engine::files;

namespace {

const std::string emptyDocument = "<?xml version=\"1.0\" encoding=\"utf-8\"?>\n<Root>\n</Root>";

template <class Whole>
Whole Parse(const std::string& text) {
    if (auto value = ParseNumber<Whole>(text)) return *value;
    throw std::runtime_error("\"" + text + "\" is no whole number");
}

// Stricter than XML itself: ASCII letters, underscores and bytes above 127 may start a name,
// digits, "-" and "." may only follow. So "ui.ab" passes, while "1.ab" and "ui/a.ab" don't.
bool IsXmlName(const std::string& name) {
    auto isLetter = [](char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_' || (c & 0x80); };
    if (name.empty() || !isLetter(name[0])) return false;
    for (char c : name)
        if (!isLetter(c) && !(c >= '0' && c <= '9') && c != '-' && c != '.') return false;
    return true;
}

// A file that is missing, damaged or without Root is overwritten with an empty document, so its
// rows are lost, and then read again. An error in that second reading goes to the caller.
engine::XmlDocument Load(const std::string& path) {
    auto parse = [&path] {
        auto document = engine::XmlDocument::Parse(files::ReadText(path).value_or(""));
        if (!document.Find("Root")) throw std::runtime_error("it has no Root");
        return document;
    };
    try {
        return parse();
    } catch (const std::exception&) {
        LogMgr::ErrorLog("Read xml error: recreate" + path);
        files::WriteText(path, emptyDocument);
        return parse();
    }
}

}  // namespace

std::map<std::string, std::string> CSVTool::LoadCSVDict(const std::string& path) {
    return LoadCSVDict(files::Read(path).value_or(engine::Bytes()));
}

// Only the first record is read. Each value is split at its first "=", so "a=b=c" gives a the
// value "b=c"; values without one are skipped.
std::map<std::string, std::string> CSVTool::LoadCSVDict(engine::ByteView data) {
    std::map<std::string, std::string> values;
    for (const std::string& value : engine::ReadCsvRecord(engine::AsText(data)))
        if (size_t equals = value.find('='); equals != std::string::npos)
            values[value.substr(0, equals)] = value.substr(equals + 1);
    return values;
}

// Adds to the end without reading the file, so an old value of the key stays in it and loses to
// the new one on loading. A missing file has a negative size: it gets no comma and is written from
// position 0. An empty file gets a leading comma, and the blank value before it is skipped on
// loading.
void CSVTool::SaveCSV(const std::string& path, const std::string& key, const std::string& value) {
    int64_t size = files::Size(path);
    std::string text = (size < 0 ? "" : ",") + engine::CsvValue(key + "=" + value);
    if (!files::WriteAt(path, std::max<int64_t>(size, 0), engine::AsBytes(text)))
        throw std::runtime_error(path + " can't be written");
}

void XMLTool::CreateXMLRoot(const std::string& filePath) {
    if (!files::Exists(filePath)) files::WriteText(filePath, emptyDocument);
}

// A missing file at a stream path gives no list at all, which differs from an empty one; elsewhere
// it is created and gives no rows. A number that doesn't parse throws and drops the rows read so
// far.
std::optional<std::vector<AssetBundleConfig>> XMLTool::LoadAllABConfig(const std::string& filePath, bool isStreamPath) {
    if (!isStreamPath)
        CreateXMLRoot(filePath);
    else if (!files::Exists(filePath))
        return std::nullopt;
    std::vector<AssetBundleConfig> rows;
    for (const engine::XmlNode& node : Load(filePath).Find("Root").Children())
        rows.push_back({.RelativePath = node.Attribute("RelativePath"),
                        .MD5Value = node.Attribute("MD5"),
                        .FileSize = Parse<int64_t>(node.Attribute("FileSize")),
                        .Build = Parse<int32_t>(node.Attribute("Build"))});
    return rows;
}

void XMLTool::SaveABConfig(const std::string& filePath, const std::vector<AssetBundleConfig>& list) {
    // All names are tested before the file is touched, so a bad one leaves it unchanged. They must
    // be XML names because each row's path serves as its element's name.
    for (const AssetBundleConfig& row : list)
        if (!IsXmlName(row.RelativePath)) throw std::invalid_argument(row.RelativePath + " is no XML name");
    CreateXMLRoot(filePath);
    engine::XmlDocument document = Load(filePath);
    engine::XmlNode root = document.Find("Root");
    for (const AssetBundleConfig& row : list) {
        // A row already in the file is updated in place of adding a second one, and elements that
        // the list doesn't mention stay.
        engine::XmlNode node = root.Find(row.RelativePath);
        if (!node) node = document.NewElement(row.RelativePath);
        node.SetAttribute("RelativePath", row.RelativePath);
        node.SetAttribute("MD5", row.MD5Value);
        node.SetAttribute("FileSize", std::to_string(row.FileSize));
        node.SetAttribute("Build", std::to_string(row.Build));
        root.Append(node);
    }
    // A failed write is only logged, so callers don't learn of it, unlike with SaveCSV.
    if (!files::WriteText(filePath, document.Text())) LogMgr::ErrorLog("save xml error: " + filePath);
}

}  // namespace Orvex::inline AB
