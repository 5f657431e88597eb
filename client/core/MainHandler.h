#pragma once

#include <functional>
#include <mutex>
#include <vector>

#include "engine/core/Component.h"

namespace Orvex {

/// Work that other threads hand over; it runs in the next frame, in the order in which it came.
class MainHandler final : public engine::Component {
public:
    using Action = std::function<void()>;

    /// Any thread.
    void AddAction(Action action);
    void FrameStep() override;

    static void Describe(engine::TypeBuilder<MainHandler>& type);

private:
    std::mutex mLockObj;
    std::vector<Action> mActionList;  // guarded by mLockObj
    std::vector<Action> list;
};

}  // namespace Orvex
