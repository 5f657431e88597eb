#pragma once

#include <condition_variable>
#include <functional>
#include <mutex>
#include <optional>
#include <stop_token>
#include <string>
#include <thread>

#include "client/assets/update/ABPacket.h"
#include "client/assets/update/ABStateMgr.h"

namespace Orvex::inline AB {

/// Why a packet failed: `intParameter1` of GE_PACKET_DOWNLOAD.
enum class PacketFailure {
    Other = 0,
    Silence,      // the server was there no more: not a byte came, or none for too long
    WrongBundle,  // not what the bundle list says
    FullDisk,
};

/// One thread that fetches packets: continues a partial file, unpacks it, records the packet and tells the main thread
/// by GE_PACKET_DOWNLOAD. All operations may be called from any thread.
class ABHttpDownloader {
public:
    struct Places {
        std::string remoteUrl, rootDir, localListPath;
        ABStateMgr& states;
        float patience = 30;  // seconds in which no byte comes
    };
    /// Takes a packet back that was interrupted, or none: the worker is free.
    using FreeHandler = std::function<void(ABPacketDataPtr interrupted)>;

    ABHttpDownloader(Places places, bool isPause, FreeHandler onFree);
    /// Waits for the thread, which ends after its current step.
    ~ABHttpDownloader();

    void StartTask(ABPacketDataPtr packet);
    void SetPause(bool isPause);
    void SetExit();
    bool IsPause() const;
    bool IsProcess() const;
    /// What is being worked on; none when it is free.
    ABPacketDataPtr Packet() const;

private:
    void DownloadThread();
    /// Whether the packet is unpacked now; none when it was interrupted.
    std::optional<bool> Work(const ABPacketData& packet, const std::stop_token& stop);
    bool Download(const ABPacketData& packet, const std::stop_token& stop);
    PacketFailure CauseOf(const ABPacketData& packet, const std::exception& error) const;
    void OnFinish(const ABPacketDataPtr& packet, bool sucess);

    const Places m_places;
    const FreeHandler m_onFree;

    mutable std::mutex mLockObject;  // guards all below but the thread
    std::condition_variable m_changed;
    ABPacketDataPtr mPacket;
    bool mIsPause, mIsExit = false, mIsProcess = false;
    std::stop_source m_interrupt;                  // of the running download
    PacketFailure m_cause = PacketFailure::Other;  // of the last failure; the thread's own
    std::thread m_thread;
};

}  // namespace Orvex::inline AB
