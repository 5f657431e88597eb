/*
 * Turns lists of rows into JSON text and back, and reads and writes them as files. Each row type
 * has a FromRow and a ToRow, which the templates pick by overload. JsonToolEx keeps the list of
 * packets in memory on top of this: loading fills it, and each save adds a row and writes the
 * whole list. Loading has to come first, or the first save replaces the file with the new row
 * alone.
 */
#include "client/assets/update/JsonTool.h"

#include <nlohmann/json.hpp>
#include <stdexcept>

#include "client/core/LogMgr.h"
#include "engine/io/Files.h"

namespace Orvex::inline AB {

namespace files = engine::files;
using Json = nlohmann::ordered_json;

namespace {

// A member that is absent leaves the value as it was, so the row's default holds. One that is
// present must be an integer: 5 is taken, 5.0 and "5" throw.
template <class Whole>
void Read(const Json& row, const char* member, Whole& value) {
    auto found = row.find(member);
    if (found == row.end()) return;
    // A fraction or a text here means that the list is no such list.
    if (!found->is_number_integer()) throw std::runtime_error(std::string(member) + " is no whole number");
    value = found->get<Whole>();
}

// RelativePath is required; the other members may be missing. The path comes from a file and must
// stay inside the content folder, so one that leads out rejects the whole list.
void FromRow(const Json& row, AssetBundleConfig& config) {
    config.RelativePath = row.at("RelativePath").get<std::string>();
    if (!files::IsInside(config.RelativePath)) throw std::runtime_error(config.RelativePath + " lies elsewhere");
    config.MD5Value = row.value("MD5Value", "");
    Read(row, "FileSize", config.FileSize);
    Read(row, "Build", config.Build);
    config.Depends = row.value("Depends", std::vector<std::string>());
}

Json ToRow(const AssetBundleConfig& config) {
    return {{"RelativePath", config.RelativePath},
            {"MD5Value", config.MD5Value},
            {"FileSize", config.FileSize},
            {"Build", config.Build},
            {"Depends", config.Depends}};
}

void FromRow(const Json& row, ABConfigSimple& config) {
    config.FileName = row.at("FileName").get<std::string>();
    Read(row, "state", config.state);
}

Json ToRow(const ABConfigSimple& config) { return {{"FileName", config.FileName}, {"state", config.state}}; }

}  // namespace

// The library's exceptions don't derive from std::runtime_error, so they are converted to what
// callers are promised. Errors thrown by FromRow itself pass through. One bad row fails the whole
// list.
template <class Row>
std::vector<Row> JsonHelper::FromJson(std::string_view text) {
    std::vector<Row> rows;
    try {
        const Json list = Json::parse(text);
        for (const Json& row : list.at("Items")) FromRow(row, rows.emplace_back());
    } catch (const nlohmann::json::exception& e) {
        throw std::runtime_error(e.what());
    }
    return rows;
}

template <class Row>
std::string JsonHelper::ToJson(const std::vector<Row>& array, bool indented) {
    Json items = Json::array();
    for (const Row& row : array) items.push_back(ToRow(row));
    // The doubled braces make an object with the single member Items. An indent of -1 puts
    // everything on one line.
    return Json{{"Items", std::move(items)}}.dump(indented ? 4 : -1);
}

template <class Row>
std::vector<Row> JsonTool::LoadAllABConfig(const std::string& path) {
    if (!files::Exists(path)) return {};
    auto text = files::ReadText(path);
    if (!text) throw std::runtime_error(path + " can't be read");
    return JsonHelper::FromJson<Row>(*text);
}

template <class Row>
void JsonTool::SaveABConfig(const std::string& path, const std::vector<Row>& list, bool indented, bool flush) {
    if (!files::Write(path, engine::AsBytes(JsonHelper::ToJson(list, indented)), flush))
        throw std::runtime_error(path + " can't be written");
}

// The template bodies are in this source file, so each row type must be instantiated here to link
// elsewhere. A new type needs its FromRow, its ToRow and a LIST_OF line.
#define LIST_OF(Row)                                                         \
    template std::vector<Row> JsonHelper::FromJson(std::string_view);        \
    template std::string JsonHelper::ToJson(const std::vector<Row>&, bool);  \
    template std::vector<Row> JsonTool::LoadAllABConfig(const std::string&); \
    template void JsonTool::SaveABConfig(const std::string&, const std::vector<Row>&, bool, bool);
LIST_OF(AssetBundleConfig)
LIST_OF(ABConfigSimple)
#undef LIST_OF

std::vector<ABConfigSimple> JsonToolEx::LoadAllABConfig(const std::string& path) {
    // The lock covers reading the file as well, so a save from another thread can't fall between
    // the reading and the new list.
    std::lock_guard guard(mShareLockObject);
    mDataList.clear();
    try {
        mDataList = JsonTool::LoadAllABConfig<ABConfigSimple>(path);
    } catch (const std::exception& e) {
        LogMgr::WarningLog("The list of packets is damaged: " + std::string(e.what()));
    }
    return mDataList;
}

void JsonToolEx::SaveABConfig(const std::string& path, const std::string& name, int32_t state) {
    std::lock_guard guard(mShareLockObject);
    // A name saved twice gets two rows. CompareThread enters the rows in order, so the later state
    // wins.
    mDataList.push_back({name, state});
    try {
        JsonTool::SaveABConfig(path, mDataList, false, false);
    } catch (...) {
        // Takes the row back, so that memory doesn't claim a packet the file lacks and the next
        // save doesn't write it.
        mDataList.pop_back();
        throw;
    }
}

}  // namespace Orvex::inline AB
