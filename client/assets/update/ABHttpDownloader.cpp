#include "client/assets/update/ABHttpDownloader.h"

#include "client/assets/update/CompTools.h"
#include "client/assets/update/JsonTool.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/core/LogMgr.h"
#include "engine/io/Files.h"
#include "engine/io/Http.h"

namespace Orvex::inline AB {

namespace files = engine::files;

namespace {

struct DownloadError : std::runtime_error {
    DownloadError(PacketFailure cause, const std::string& text) : std::runtime_error(text), cause(cause) {}
    const PacketFailure cause;
};

}  // namespace

ABHttpDownloader::ABHttpDownloader(Places places, bool isPause, FreeHandler onFree)
    : m_places(std::move(places)), m_onFree(std::move(onFree)), mIsPause(isPause) {
    m_thread = std::thread([this] { DownloadThread(); });
}

ABHttpDownloader::~ABHttpDownloader() {
    SetExit();
    m_thread.join();
}

void ABHttpDownloader::StartTask(ABPacketDataPtr packet) {
    std::lock_guard guard(mLockObject);
    mPacket = std::move(packet);
    mIsProcess = true;
    m_changed.notify_one();
}

void ABHttpDownloader::SetPause(bool isPause) {
    std::lock_guard guard(mLockObject);
    mIsPause = isPause;
    if (isPause) m_interrupt.request_stop();
    m_changed.notify_one();
}

void ABHttpDownloader::SetExit() {
    std::lock_guard guard(mLockObject);
    mIsExit = true;
    m_interrupt.request_stop();
    m_changed.notify_one();
}

bool ABHttpDownloader::IsPause() const {
    std::lock_guard guard(mLockObject);
    return mIsPause;
}

bool ABHttpDownloader::IsProcess() const {
    std::lock_guard guard(mLockObject);
    return mIsProcess;
}

ABPacketDataPtr ABHttpDownloader::Packet() const {
    std::lock_guard guard(mLockObject);
    return mPacket;
}

void ABHttpDownloader::DownloadThread() {
    for (;;) {
        ABPacketDataPtr packet;
        std::stop_token stop;
        {
            std::unique_lock lock(mLockObject);
            m_changed.wait(lock, [this] { return mIsExit || (mIsProcess && !mIsPause); });
            if (mIsExit) return;
            m_interrupt = std::stop_source();
            stop = m_interrupt.get_token();
            packet = mPacket;
        }
        std::optional<bool> sucess = Work(*packet, stop);
        {
            std::lock_guard guard(mLockObject);
            mIsProcess = false;
            mPacket = nullptr;
        }
        // Not earlier: whoever hears of a failure may want the packet again, and one in work isn't handed out.
        if (sucess) OnFinish(packet, *sucess);
        m_onFree(sucess ? nullptr : packet);
    }
}

std::optional<bool> ABHttpDownloader::Work(const ABPacketData& packet, const std::stop_token& stop) {
    const std::string& name = packet.PacketName;
    const std::string file = m_places.rootDir + name;
    try {
        if (!Download(packet, stop)) return std::nullopt;
        ZipCompTool::UncompressToDirEx(m_places.rootDir, name, m_places.rootDir, m_places.states);
        files::Delete(file);
        JsonToolEx::SaveABConfig(m_places.localListPath, name, 1);
        m_places.states.SetState(name, FileState::DOWNLOADED);
        return true;
    } catch (const std::exception& e) {
        LogMgr::ErrorLog(name + " failed: " + e.what());
        m_cause = CauseOf(packet, e);
        // What can't be unpacked is fetched anew; a partial file is continued.
        if (dynamic_cast<const ZipException*>(&e)) files::Delete(file);
        return false;
    }
}

PacketFailure ABHttpDownloader::CauseOf(const ABPacketData& packet, const std::exception& error) const {
    if (auto* download = dynamic_cast<const DownloadError*>(&error)) return download->cause;
    auto* zip = dynamic_cast<const ZipException*>(&error);
    if (zip && zip->isWrongBundle) return PacketFailure::WrongBundle;
    return files::HasRoom(m_places.rootDir, packet.PacketSize) ? PacketFailure::Other : PacketFailure::FullDisk;
}

bool ABHttpDownloader::Download(const ABPacketData& packet, const std::stop_token& stop) {
    const std::string path = m_places.rootDir + packet.PacketName;
    files::Writer file(path);
    if (!file) throw std::runtime_error("its file can't be written");
    int64_t length = file.Size();
    if (length >= packet.PacketSize) return true;
    const int64_t start = length;
    bool written = true, isLarger = false;
    engine::HttpResult result = engine::FetchHttp(
        {.url = m_places.remoteUrl + packet.PacketName + ABCommon::GetRandomUrl(),
         .from = length,
         .stallTimeout = m_places.patience},
        [&](engine::ByteView piece) {
            const auto size = static_cast<int64_t>(piece.size());
            isLarger = size > packet.PacketSize - length;  // it might never end
            if (isLarger) return false;
            written = files::HasRoom(m_places.rootDir, size) && file.Write(length, piece);
            length += size;
            return written;
        },
        stop);
    if (stop.stop_requested()) return false;
    if (isLarger) {
        file.SetSize(0);
        throw DownloadError(PacketFailure::WrongBundle, "the server's file is larger than the list says");
    }
    if (!written) throw DownloadError(PacketFailure::FullDisk, "its file can't be written: is the disk full?");
    if (!result) {
        // The server's file ends before ours does: ours is another one.
        constexpr int firstError = 400, rangeNotSatisfiable = 416;
        if (result.status == rangeNotSatisfiable) file.SetSize(0);
        bool silent = result.stalled || (length == start && result.status < firstError);
        throw DownloadError(silent ? PacketFailure::Silence : PacketFailure::Other, result.error);
    }
    return true;
}

void ABHttpDownloader::OnFinish(const ABPacketDataPtr& packet, bool sucess) {
    engine::Post([packet, sucess, cause = m_cause] {
        auto parameter = EventParameter::Get(sucess ? 1 : 0);
        if (!sucess) parameter->intParameter1 = static_cast<int32_t>(cause);
        parameter->objParameter = packet;
        Raise(GE_PACKET_DOWNLOAD, parameter);
    });
}

}  // namespace Orvex::inline AB
