#pragma once

#include <string>

#include "engine/core/Component.h"

namespace engine {
template <class T>
class TypeBuilder;
}

/// What scripts and reports ask about the device and the connection.
namespace Orvex {

/// Answered by the device's own classes; an error there reaches the caller.
class PlatformAgent {
public:
    /// In percent.
    static int GetBatteryLevel();
    static std::string GetBrand();
    static std::string GetModel();
    static std::string GetSecureID();
    static std::string GetDeveiceId();
    static std::string GetMac();

    // What this kind of device doesn't tell.
    static std::string GetConfig(const std::string& /*key*/) { return {}; }
    static std::string GetDeveiceName() { return {}; }
    static std::string GetSystemVerison() { return {}; }
    static std::string GetSystemName() { return {}; }
    static std::string GetDeviceModel() { return {}; }
    static int GetDeveicType() { return 0; }

    static void Describe(engine::TypeBuilder<PlatformAgent>& type);
};

class PlatformTool {
public:
    enum NetState { Offline, Wifi, Carrier };

    static int GetBatteryLevel() { return PlatformAgent::GetBatteryLevel(); }
    static int GetNetState();
    /// The mean of the last heartbeats, in milliseconds; 0 without any.
    static int GetNetDelay();
    /// Of the application.
    static void Restart();
    /// What the application's package says under the key; empty when the device can't tell.
    static std::string GetConfig(const std::string& key);

    static void Describe(engine::TypeBuilder<PlatformTool>& type);
};

/// Where reports of crashes would go from.
class BuglyMgr final : public engine::Component {
public:
    void SetUserId(const std::string& /*id*/) {}
    void LogCallback(const std::string& /*condition*/, const std::string& /*stackTrace*/, int /*type*/) {}

    static void Describe(engine::TypeBuilder<BuglyMgr>& type);
};

/// Where the device would register for pushes.
class XGPush {
public:
    static XGPush& Instacen();
    void Init() {}
    void Register() {}
    void Bind(const std::string& /*account*/) {}
    void Append(const std::string& /*account*/) {}

    static void Describe(engine::TypeBuilder<XGPush>& type);
};

/// A role as analytics services know it.
struct DARole {
    DARole(std::string role, std::string server) : roleId(std::move(role)), gameServer(std::move(server)) {}
    std::string roleId, roleName, roleCareer, roleRace, gameServer;
    int roleLevel = 0;
};

/// What a service answers.
struct Response {
    std::string code, result;
};

}  // namespace Orvex
