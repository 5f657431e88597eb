#pragma once

#include <string>

namespace Orvex {

/// This machine in place of a phone: what the device's own classes answer, and the publisher's service.
struct StandIns {
    /// With an account the service knows the player as that one. Where nobody sits it asks nothing.
    static void Install(const std::string& account, bool hasPlayer);
};

}  // namespace Orvex
