#pragma once

#include <string>

#include "client/net/NetReadBuffer.h"
#include "client/net/NetWriteBuffer.h"
#include "engine/core/WorldValue.h"

namespace Orvex {

/// Turns records into the text of a link in a chat line, and back: ItemInfo, EquipAttInfo and EquipPosInfo. One link at
/// a time, main thread only.
class EquipTipInfo {
public:
    inline static NetWriteBuffer CacheWriter;  // reset it, and pack the records into it
    inline static NetReadBuffer CacheReader;   // the records of the last link that was read
    inline static engine::WorldValue<engine::Bytes> CacheDst = engine::Bytes(2048);  // the most that a link can hold

    /// Of what was written.
    static std::string ConvertWriterToString();
    /// There is nothing to read, and a line in the log, when the text is no link.
    static void InitCacheReader(const std::string& data);

    static void Describe(engine::TypeBuilder<EquipTipInfo>& type);
};

}  // namespace Orvex
