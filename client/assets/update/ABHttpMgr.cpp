/*
 * Keeps a stack of waiting packets and one scheduler thread that hands them to download workers.
 * AddTask, SetPause and a worker that becomes free change the shared state under mLockObject and
 * wake the scheduler, which then hands out packets until it can't go on. An interrupted packet
 * comes back through the worker's handler to the top of the stack. End stops the threads, and
 * Start can then begin anew with what still waits.
 */
#include "client/assets/update/ABHttpMgr.h"

#include <algorithm>
#include <unordered_set>

namespace Orvex::inline AB {

// Must run without mLockObject: the scheduler needs it to leave its loop, and a worker needs it to
// report through its handler while clear waits for the worker's thread.
void ABHttpMgr::End() {
    SetExit();
    if (m_scheduler.joinable()) m_scheduler.join();
    mTask.clear();
}

void ABHttpMgr::Start() {
    {
        std::lock_guard guard(mLockObject);
        if (m_scheduler.joinable() && !mIsExit) return;
    }
    End();
    m_places.emplace(ABCommon::RemoteUrl(), ABCommon::RootDir(), ABCommon::LocalListPath(), m_states);
    mIsExit = false;
    m_scheduler = std::thread([this] { DoSchedule(); });
}

void ABHttpMgr::AddTask(const std::vector<ABPacketDataPtr>& packets) {
    std::lock_guard guard(mLockObject);
    AddLocked(packets);
    m_changed.notify_one();
}

// Removes older entries of the same names first, so a packet moves up instead of waiting twice:
// with B, A, C waiting, adding A gives B, C, A, and A is served next.
void ABHttpMgr::AddLocked(const std::vector<ABPacketDataPtr>& packets) {
    std::unordered_set<std::string> names;
    for (const ABPacketDataPtr& packet : packets) names.insert(packet->PacketName);
    std::erase_if(mWaitList, [&](const ABPacketDataPtr& waiting) { return names.contains(waiting->PacketName); });
    mWaitList.insert(mWaitList.end(), packets.begin(), packets.end());
}

void ABHttpMgr::SetPause(bool isPause) {
    std::lock_guard guard(mLockObject);
    if (isPause == mIsPause) return;
    mIsPause = isPause;
    for (auto& worker : mTask) worker->SetPause(isPause);
    m_changed.notify_one();
}

bool ABHttpMgr::IsPause() const {
    std::lock_guard guard(mLockObject);
    return mIsPause;
}

void ABHttpMgr::SetExit() {
    std::lock_guard guard(mLockObject);
    mIsExit = true;
    for (auto& worker : mTask) worker->SetExit();
    m_changed.notify_one();
}

void ABHttpMgr::DoSchedule() {
    std::unique_lock lock(mLockObject);
    while (!mIsExit)
        if (mIsPause || !HandOutOne()) m_changed.wait(lock);
}

bool ABHttpMgr::HandOutOne() {
    if (mWaitList.empty()) return false;
    ABPacketDataPtr packet = mWaitList.back();
    // A packet that is downloaded or in work is dropped without a worker. That still returns true,
    // so DoSchedule goes straight on to the next one.
    if (m_states.GetState(packet->PacketName) != FileState::DOWNLOADED && !IsInWork(*packet)) {
        ABHttpDownloader* worker = GetFreeDownloader();
        if (!worker) return false;
        worker->StartTask(packet);
    }
    mWaitList.pop_back();
    return true;
}

bool ABHttpMgr::IsInWork(const ABPacketData& packet) const {
    return std::any_of(mTask.begin(), mTask.end(), [&](const auto& worker) {
        ABPacketDataPtr other = worker->Packet();
        return other && other->PacketName == packet.PacketName;
    });
}

ABHttpDownloader* ABHttpMgr::GetFreeDownloader() {
    if (mTask.size() < maxThread) {
        auto onFree = [this](const ABPacketDataPtr& interrupted) {
            std::lock_guard guard(mLockObject);
            if (interrupted) AddLocked({interrupted});
            m_changed.notify_one();
        };
        mTask.push_back(std::make_unique<ABHttpDownloader>(*m_places, mIsPause, onFree));
        return mTask.back().get();
    }
    auto free = std::find_if(mTask.begin(), mTask.end(), [](const auto& worker) { return !worker->IsProcess(); });
    return free == mTask.end() ? nullptr : free->get();
}

}  // namespace Orvex::inline AB
