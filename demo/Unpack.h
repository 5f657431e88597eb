#pragma once

#include "client/net/NetReadBuffer.h"
#include "demo/GameFrames.h"

namespace demo {

/// The record that a client has sent.
template <class Record>
Record Unpacked(const Request& request) {
    Orvex::NetReadBuffer buffer;
    buffer.Init(request.body, 0, static_cast<int32_t>(request.body.size()));
    Record record;
    record.unpack(buffer);
    return record;
}

}  // namespace demo
