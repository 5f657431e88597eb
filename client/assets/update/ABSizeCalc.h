#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "client/assets/update/ABPacket.h"
#include "engine/core/World.h"

namespace Orvex::inline AB {

enum class DownLoadType {
    FIRST_PHASE = 0,       // needed before play
    BACKGROUND_PHASE = 1,  // fetched while playing
};

/// What is still to be fetched, by phase, and how much of the current phase is done. The comparison fills it before the
/// main thread reads it.
class ABSizeCalc final : public engine::WorldModule {
public:
    explicit ABSizeCalc(engine::World&) {}
    static ABSizeCalc& Instance() { return engine::World::Current().Module<ABSizeCalc>(); }

    /// Forgets the packets of an earlier comparison.
    void Clear() { packets = {}; }
    void AddPacket(ABPacketDataPtr packet);
    /// Starts to count anew; true when the phase has packets.
    bool SetCurrentType(DownLoadType type);
    std::vector<ABPacketDataPtr>& GetCurrentList() { return packets[static_cast<size_t>(CurrType)]; }
    void OnAssetDownLoad(const ABPacketData& packet);

    /// In megabytes, "0.01" at least.
    std::string CurrentDownLoadFileSize() const;
    std::string AllFileSize() const;

    DownLoadType CurrType = DownLoadType::FIRST_PHASE;
    int32_t TotalNum = 0, TotalDownloadNum = 0;
    int64_t TotalSize = 0, TotalDownloadSize = 0;  // bytes

private:
    std::array<std::vector<ABPacketDataPtr>, 2> packets;
};

}  // namespace Orvex::inline AB
