#pragma once

namespace Orvex {

// Which messages each kind of server may send as records; for NetMgr's connect. Everything else goes to the scripts.
struct registerMsgType_game {
    static void init();
};
struct registerMsgType_actor {
    static void init() {}
};
struct registerMsgType_login {
    static void init() {}
};

}  // namespace Orvex
