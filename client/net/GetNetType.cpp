/*
 * Turns a server address into the address and family to connect with, by reading a text answer
 * that carries both. Each function passes the work down to the next: the callback form, the form
 * with out-parameters, getIPType, and last GetIPv6, which makes the answer.
 */
#include "client/net/GetNetType.h"

namespace Orvex {

void GetNetType::GetNetTypeByIOS(const std::string& serverIp, const std::string& serverPorts,
                                 const Callback& callback) {
    std::string address;
    AddressFamily family;
    GetIOSNetType(serverIp, serverPorts, address, family);
    callback(address, family);
}

void GetNetType::GetIOSNetType(const std::string& serverIp, const std::string& serverPorts, std::string& nServerIp,
                               AddressFamily& nIPType) {
    std::string address;
    getIPType(serverIp, serverPorts, address, nIPType);
    // An empty address falls back to the given one.
    nServerIp = address.empty() ? serverIp : address;
}

void GetNetType::getIPType(const std::string& serverIp, const std::string& serverPorts, std::string& newServerIp,
                           AddressFamily& mIPType) {
    const std::string answer = GetIPv6(serverIp, serverPorts);
    const size_t end = answer.find("&&");
    // For "host&&ipv4" end is 4 and the rest from 6 is "ipv4", so six is false. The npos test has
    // to come first, as npos + 2 would wrap round to 1.
    const bool six = end != std::string::npos && answer.substr(end + 2) == "ipv6";
    newServerIp = six ? answer.substr(0, end) : serverIp;
    mIPType = six ? AddressFamily::IPv6 : AddressFamily::IPv4;
}

std::string GetNetType::GetIPv6(const std::string& serverIp, const std::string&) { return serverIp + "&&ipv4"; }

}  // namespace Orvex
