#pragma once

#include <cstdint>

namespace engine {
template <class T>
class TypeBuilder;
}

namespace Orvex {

/// The ids of all messages: C_ from the client, S_ from the server.
struct NetMsgDef {
#define MESSAGE_ID(name, value) static constexpr int16_t name = value;
#include "client/net/records/NetMsgDef.def"
#undef MESSAGE_ID

    static void Describe(engine::TypeBuilder<NetMsgDef>& type);
};

struct NetMsgLoginDef {
    static constexpr uint8_t LoginSystem = 0;
};

}  // namespace Orvex
