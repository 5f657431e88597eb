#pragma once

#include <cstdint>
#include <string>

#include "engine/core/Ref.h"
#include "engine/core/WorldValue.h"

namespace Orvex {

/// What the game does about its link. The link tells it what happens, and knows nothing else of the game.
class LinkKeeper : public engine::Object {
public:
    /// Of the last lost link: what the server gave, -1 for a lost heartbeat, -2 for a refused reconnect.
    inline static engine::WorldValue<int32_t> CloseReason = 0;

    /// Each tick of the link.
    virtual void Update() = 0;
    /// Somebody needs the link while it is down.
    virtual void OnLinkMissing() = 0;
    virtual void onConnectedClose() = 0;
    /// For the player to read.
    virtual void ShowTips(const std::string& text) = 0;
};

}  // namespace Orvex
