#pragma once

#include <optional>

#include "engine/io/Bytes.h"

/// The frames of the link as the game server sees them.
namespace demo {

struct Request {
    int16_t id = 0;
    int16_t index = 0;
    engine::Bytes body;
};

/// A whole frame to the client; long bodies are compressed.
engine::Bytes MakeFrame(int16_t id, engine::ByteView body);
/// Several messages in one, for Batch.
void AppendToBatch(engine::Bytes& batch, int16_t id, engine::ByteView body);

/// The first frame of what a client has sent, which it takes out of the bytes; none while there is no whole one.
/// Throws std::runtime_error when its sign or checksum is wrong.
std::optional<Request> TakeRequest(engine::Bytes& stream);

}  // namespace demo
