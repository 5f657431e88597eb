#pragma once

#include <functional>
#include <string>

namespace Orvex {

/// In the platforms' own numbering.
enum class AddressFamily { IPv4 = 2, IPv6 = 23 };

/// Networks that know IPv6 alone need another address for a server: this asks the platform for it. No platform here has
/// one, so the given address comes back.
struct GetNetType {
    using Callback = std::function<void(const std::string& address, AddressFamily family)>;

    /// Calls back at once.
    static void GetNetTypeByIOS(const std::string& serverIp, const std::string& serverPorts, const Callback& callback);
    static void GetIOSNetType(const std::string& serverIp, const std::string& serverPorts, std::string& nServerIp,
                              AddressFamily& nIPType);
    static void getIPType(const std::string& serverIp, const std::string& serverPorts, std::string& newServerIp,
                          AddressFamily& mIPType);
    /// The address, "&&" and "ipv4" or "ipv6".
    static std::string GetIPv6(const std::string& serverIp, const std::string& serverPorts);
};

}  // namespace Orvex
