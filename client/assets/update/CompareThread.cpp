/*
 * Decides for each packet whether its record and its files on disk both say it is unpacked, and
 * adds the others to the download sizes. The constructor starts the work at once; results go into
 * the shared states and sizes, while progress and the end are posted as callbacks.
 */
#include "client/assets/update/CompareThread.h"

#include "client/assets/settings/UpSetting.h"
#include "client/assets/update/JsonTool.h"
#include "client/core/LogMgr.h"
#include "engine/io/Files.h"

namespace Orvex::inline AB {

CompareThread::CompareThread(ProgressCallback progressCallback, FinishCallback finishCallback)
    : progressCallback(std::move(progressCallback)),
      finishCallback(std::move(finishCallback)),
      m_checkBundles(UpSetting::Instance().BoolOr("CheckBundles", true)) {
    // Cleared before the thread starts, so that it adds to empty totals.
    m_sizes.Clear();
    m_thread = std::thread([this] { DoCompare(); });
}

void CompareThread::DoCompare() {
    bool success = true;
    try {
        Compare();
    } catch (const std::exception& e) {
        LogMgr::ErrorLog("The packets can't be compared: " + std::string(e.what()));
        success = false;
    }
    // The posted function owns a copy of the callback, so it doesn't depend on this object still
    // being there.
    engine::Post([finish = finishCallback, success] { finish(success); });
}

void CompareThread::Compare() {
    engine::files::DeleteLeftovers(rootDir);
    ABPacket list(rootDir);
    list.LoadDataFromBytes();
    m_states.SetBundleList(m_checkBundles ? JsonTool::LoadAllABConfig<AssetBundleConfig>(m_bundleList)
                                          : std::vector<AssetBundleConfig>());
    std::unordered_map<std::string, int32_t> local;
    for (const ABConfigSimple& row : JsonToolEx::LoadAllABConfig(localCfgPath)) local[row.FileName] = row.state;

    // From the base content to the newest version.
    const std::vector<ABPacketDataPtr>& packets = list.GetPacketData();
    // A loop of its own, so that all packets are entered before the first is tested for
    // completeness.
    for (size_t i = packets.size(); i-- > 0;) m_states.AddConfig(packets[i]);
    for (size_t i = packets.size(); i-- > 0;) {
        const ABPacketDataPtr& packet = packets[i];
        // Four packets report 0.25, 0.5, 0.75 and 1.
        float progress = static_cast<float>(packets.size() - i) / static_cast<float>(packets.size());
        engine::Post([report = progressCallback, progress] { report(progress); });
        // A packet without a row gets state 0 here and counts as missing. The record alone isn't
        // enough, since files may have gone since.
        bool unpacked = local[packet->PacketName] == 1 && m_states.IsComplete(*packet, rootDir);
        m_states.SetState(packet->PacketName, unpacked ? FileState::DOWNLOADED : FileState::NONE);
        if (!unpacked) m_sizes.AddPacket(packet);
    }
}

}  // namespace Orvex::inline AB
