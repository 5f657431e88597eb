#pragma once

#include <cstdint>
#include <string>

#include "engine/core/World.h"

namespace Orvex {

/// What the players say to one another.
class ChatData final : public engine::WorldModule {
public:
    static ChatData& Instance() { return engine::World::Current().Module<ChatData>(); }

    explicit ChatData(engine::World&) {}
    ChatData(const ChatData&) = delete;

    /// On one of the ChatChannel; `toid` is the role that a whisper is for.
    void SendChatMessageRequest(int32_t channel, int64_t toid, const std::string& msg);

    static void Describe(engine::TypeBuilder<ChatData>& type);
};

}  // namespace Orvex
