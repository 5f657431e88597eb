/*
 * Packs the shared writer's bytes with LZ4 and then Base64, since a chat line carries text, and
 * undoes both in reverse order for the shared reader.
 */
#include "client/features/items/EquipTipInfo.h"

#include "client/core/LogMgr.h"
#include "client/net/PacketUtil.h"
#include "engine/core/Describe.h"
#include "engine/io/Digest.h"

namespace Orvex {

std::string EquipTipInfo::ConvertWriterToString() {
    return engine::EncodeBase64(PacketUtil::compress_lz4(CacheWriter.Written()));
}

void EquipTipInfo::InitCacheReader(const std::string& data) {
    const auto packed = engine::DecodeBase64(data);
    if (!packed) LogMgr::ErrorLog("The link isn't Base64");
    // Text that can't be decoded gives length 0, so the reader is still reset and doesn't keep the
    // previous link's records.
    const int32_t length = packed ? PacketUtil::uncompress_lz4(*packed, CacheDst) : 0;
    CacheReader.InitWithBytes(CacheDst, 0, length);  // scripts may change the one and read the other
}

void EquipTipInfo::Describe(engine::TypeBuilder<EquipTipInfo>& type) {
    type.Property<&EquipTipInfo::CacheWriter>()
        .Property<&EquipTipInfo::CacheReader>()
        .Property<&EquipTipInfo::CacheDst>()
        .Method<&EquipTipInfo::ConvertWriterToString>()
        .Method<&EquipTipInfo::InitCacheReader>();
}

}  // namespace Orvex
