#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "client/assets/bundle/ABCommon.h"
#include "engine/io/Bytes.h"

/// Small files for those who work on the assets.
namespace Orvex::inline AB {

/// One record of "key=value" values between commas.
struct CSVTool {
    /// Empty for a missing file. Of two values with one key the last counts.
    static std::map<std::string, std::string> LoadCSVDict(const std::string& path);
    static std::map<std::string, std::string> LoadCSVDict(engine::ByteView data);
    /// Adds a value at the file's end. Throws std::runtime_error when it can't be written.
    static void SaveCSV(const std::string& path, const std::string& key, const std::string& value);
};

/// The bundle list as an XML document, without what the bundles need. A damaged document is replaced by an empty one.
struct XMLTool {
    static void CreateXMLRoot(const std::string& filePath);
    /// None for a missing file of those that ship with the application. Throws std::runtime_error for a row whose
    /// numbers are none.
    static std::optional<std::vector<AssetBundleConfig>> LoadAllABConfig(const std::string& filePath,
                                                                         bool isStreamPath);
    /// Replaces rows of the same path. Throws std::invalid_argument, and writes nothing, when a path is no XML name.
    static void SaveABConfig(const std::string& filePath, const std::vector<AssetBundleConfig>& list);
};

}  // namespace Orvex::inline AB
