#pragma once

#include <cstdint>
#include <mutex>
#include <string>
#include <string_view>
#include <vector>

#include "client/assets/bundle/ABCommon.h"
#include "engine/core/WorldValue.h"

namespace Orvex::inline AB {

/// One row of the list of packets that this device has unpacked.
struct ABConfigSimple {
    std::string FileName;
    int32_t state = 0;  // 1: unpacked
};

/// Lists of rows as JSON text, {"Items": [...]}. Rows are AssetBundleConfig and ABConfigSimple.
struct JsonHelper {
    /// Throws std::runtime_error for what is no such list.
    template <class Row>
    static std::vector<Row> FromJson(std::string_view text);
    template <class Row>
    static std::string ToJson(const std::vector<Row>& array, bool indented = false);
};

struct JsonTool {
    /// Empty for a missing file; throws for a damaged one.
    template <class Row>
    static std::vector<Row> LoadAllABConfig(const std::string& path);
    /// Throws when the file can't be written. `flush` as in files::Write.
    template <class Row>
    static void SaveABConfig(const std::string& path, const std::vector<Row>& list, bool indented, bool flush = true);
};

/// The list of unpacked packets, kept in memory and written whole after each. Any thread.
class JsonToolEx {
public:
    /// A damaged file counts as empty: its packets are fetched again.
    static std::vector<ABConfigSimple> LoadAllABConfig(const std::string& path);
    /// Throws when the file can't be written; the packet is not recorded then.
    static void SaveABConfig(const std::string& path, const std::string& name, int32_t state);

private:
    inline static std::mutex mShareLockObject;
    inline static engine::WorldValue<std::vector<ABConfigSimple>> mDataList;  // guarded by mShareLockObject
};

}  // namespace Orvex::inline AB
