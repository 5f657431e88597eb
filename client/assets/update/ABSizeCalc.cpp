/*
 * Sorts packets into two phases and counts the number and bytes of the current one, in all and
 * done. SetCurrentType chooses the phase and resets the counters, so it has to come before
 * OnAssetDownLoad adds to them.
 */
#include "client/assets/update/ABSizeCalc.h"

#include <algorithm>

#include "engine/text/Format.h"

namespace Orvex::inline AB {

namespace {

std::string Megabytes(int64_t bytes) {
    // 1572864 bytes give "1.50", and 0 gives "0.01".
    float megabytes = static_cast<float>(bytes) / 1048576;
    return engine::Format("{0:0.00}", std::max(megabytes, 0.01f));
}

}  // namespace

void ABSizeCalc::AddPacket(ABPacketDataPtr packet) {
    // Base content above level 0 can wait: version 0, level 2 goes to the background, but version
    // 12, level 2 to the first phase.
    bool canWait = packet->Version == 0 && packet->Level > 0;
    packets[static_cast<size_t>(canWait ? DownLoadType::BACKGROUND_PHASE : DownLoadType::FIRST_PHASE)].push_back(
        std::move(packet));
}

bool ABSizeCalc::SetCurrentType(DownLoadType type) {
    CurrType = type;
    TotalDownloadNum = 0;
    TotalSize = TotalDownloadSize = 0;
    TotalNum = static_cast<int32_t>(GetCurrentList().size());
    for (const ABPacketDataPtr& packet : GetCurrentList()) TotalSize += packet->PacketSize;
    return TotalNum > 0;
}

void ABSizeCalc::OnAssetDownLoad(const ABPacketData& packet) {
    TotalDownloadSize += packet.PacketSize;
    ++TotalDownloadNum;
}

std::string ABSizeCalc::CurrentDownLoadFileSize() const { return Megabytes(TotalDownloadSize); }
std::string ABSizeCalc::AllFileSize() const { return Megabytes(TotalSize); }

}  // namespace Orvex::inline AB
