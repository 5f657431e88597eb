#pragma once

#include <functional>

#include "engine/core/Component.h"
#include "engine/core/Inbox.h"

namespace Orvex {

/// Work that other threads hand over; it runs in the next frame, in the order in which it came.
class MainHandler final : public engine::Component {
public:
    using Action = std::function<void()>;

    /// Any thread.
    void AddAction(Action action) { mActionList.Put(std::move(action)); }
    void FrameStep() override;

private:
    engine::Inbox<Action> mActionList;
};

}  // namespace Orvex
