#pragma once

#include <condition_variable>
#include <memory>
#include <mutex>
#include <optional>
#include <thread>
#include <vector>

#include "client/assets/update/ABHttpDownloader.h"
#include "engine/core/World.h"

namespace Orvex::inline AB {

/// Hands the packets that wait to at most five workers. A packet is in one place at a time: it waits once, or one
/// worker has it. Its lock may be held while a worker's is taken, never the other way round.
class ABHttpMgr final : public engine::WorldModule {
public:
    static constexpr size_t maxThread = 5;

    explicit ABHttpMgr(engine::World&) : m_states(ABStateMgr::Instance()) {}
    ~ABHttpMgr() override { End(); }
    static ABHttpMgr& Instance() { return engine::World::Current().Module<ABHttpMgr>(); }

    /// Main thread: starts the threads, also after they have ended.
    void Start();

    // Any thread.

    /// The last of the list comes first, ahead of all that wait already.
    void AddTask(const std::vector<ABPacketDataPtr>& packets);
    void AddTask(const ABPacketDataPtr& packet) { AddTask(std::vector{packet}); }
    /// Interrupted downloads go on first when the pause ends.
    void SetPause(bool isPause);
    bool IsPause() const;
    /// All threads end after their current step.
    void SetExit();

private:
    void DoSchedule();
    /// False when nothing can be handed out now. Under the lock, as the next ones.
    bool HandOutOne();
    bool IsInWork(const ABPacketData& packet) const;
    ABHttpDownloader* GetFreeDownloader();
    void AddLocked(const std::vector<ABPacketDataPtr>& packets);
    void End();

    ABStateMgr& m_states;
    std::optional<ABHttpDownloader::Places> m_places;  // set by Start

    mutable std::mutex mLockObject;  // guards all below but the thread
    std::condition_variable m_changed;
    bool mIsExit = false, mIsPause = false;
    std::vector<ABPacketDataPtr> mWaitList;  // the last one is served first
    std::vector<std::unique_ptr<ABHttpDownloader>> mTask;
    std::thread m_scheduler;
};

}  // namespace Orvex::inline AB
