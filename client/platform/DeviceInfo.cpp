/*
 * Answers questions about the device and the connection, mostly by calling a static method of a
 * Java class by name through PlatformBridge. The network's state comes from the engine instead,
 * and the delay from the heartbeats that NetMgr keeps. The Describe methods at the end list what
 * scripts can call.
 */
#include "client/platform/DeviceInfo.h"

#include <numeric>

#include "client/core/CoreEntry.h"
#include "client/net/NetMgr.h"
#include "client/platform/DeviceClasses.h"
#include "engine/core/Describe.h"
#include "engine/device/Application.h"
#include "engine/device/PlatformBridge.h"

namespace Orvex {

using engine::PlatformBridge;
using std::string;

namespace {

// Passed along to those device methods that take the Android activity as their first argument.
constexpr auto activity = engine::PlatformObject::Activity;

}  // namespace

int PlatformAgent::GetBatteryLevel() {
    return PlatformBridge::Call<int>(deviceClass, "GetAndroidBatteryLevel", activity);
}
string PlatformAgent::GetBrand() { return PlatformBridge::Call<string>(deviceClass, "GetBrand"); }
string PlatformAgent::GetModel() { return PlatformBridge::Call<string>(deviceClass, "GetModel"); }
string PlatformAgent::GetSecureID() { return PlatformBridge::Call<string>(deviceClass, "GetSecureID", activity); }
string PlatformAgent::GetDeveiceId() { return PlatformBridge::Call<string>(deviceClass, "GetDeveiceId", activity); }
string PlatformAgent::GetMac() { return PlatformBridge::Call<string>(deviceClass, "GetMac"); }

// Anything but Wifi or Carrier counts as Offline, so callers see just the three values of
// NetState.
int PlatformTool::GetNetState() {
    switch (engine::Application::Network()) {
        case engine::Reachability::Wifi:
            return Wifi;
        case engine::Reachability::Carrier:
            return Carrier;
        default:
            return Offline;
    }
}

int PlatformTool::GetNetDelay() {
    const std::vector<int32_t> delays = CoreEntry::netMgr()->HearBeatDelay();
    // Without this, the division below would be by zero.
    if (delays.empty()) return 0;
    // The sum is 64 bits wide so that many delays can't overflow it, and the size is made signed
    // to keep the division signed. The fraction is dropped: 30 and 35 give 32.
    return static_cast<int>(std::accumulate(delays.begin(), delays.end(), int64_t{0}) /
                            static_cast<int64_t>(delays.size()));
}

// The activity is handed over by init, which has to come first because restartApplication is
// called without one.
void PlatformTool::Restart() {
    PlatformBridge::Call(restartClass, "init", activity);
    PlatformBridge::Call(restartClass, "restartApplication");
}

// Unlike the calls in PlatformAgent, a failure stays here, so a caller can't tell it from a key
// with an empty value.
string PlatformTool::GetConfig(const string& key) {
    try {
        return PlatformBridge::Call<string>(configClass, "GetMetaData", activity, key);
    } catch (const std::exception&) {
        return {};
    }
}

// Made at the first call and kept until the program ends, so the reference can be held.
XGPush& XGPush::Instacen() {
    static XGPush push;
    return push;
}

// The later names, from GetConfig on, lead to the fixed empty answers in the header, so scripts
// can call them without reaching the device.
void PlatformAgent::Describe(engine::TypeBuilder<PlatformAgent>& type) {
    type.Method<&PlatformAgent::GetBatteryLevel>()
        .Method<&PlatformAgent::GetBrand>()
        .Method<&PlatformAgent::GetModel>()
        .Method<&PlatformAgent::GetSecureID>()
        .Method<&PlatformAgent::GetDeveiceId>()
        .Method<&PlatformAgent::GetMac>()
        .Method<&PlatformAgent::GetConfig>()
        .Method<&PlatformAgent::GetDeveiceName>()
        .Method<&PlatformAgent::GetSystemVerison>()
        .Method<&PlatformAgent::GetSystemName>()
        .Method<&PlatformAgent::GetDeviceModel>()
        .Method<&PlatformAgent::GetDeveicType>();
}

void PlatformTool::Describe(engine::TypeBuilder<PlatformTool>& type) {
    type.Method<&PlatformTool::GetBatteryLevel>()
        .Method<&PlatformTool::GetNetState>()
        .Method<&PlatformTool::GetNetDelay>()
        .Method<&PlatformTool::Restart>()
        .Method<&PlatformTool::GetConfig>();
}

void BuglyMgr::Describe(engine::TypeBuilder<BuglyMgr>& type) {
    type.Method<&BuglyMgr::SetUserId>().Method<&BuglyMgr::LogCallback>();
}

void XGPush::Describe(engine::TypeBuilder<XGPush>& type) {
    // Instacen is offered as a property, so a script reads it as a value to get the one object.
    type.Property<&XGPush::Instacen>()
        .Method<&XGPush::Init>()
        .Method<&XGPush::Register>()
        .Method<&XGPush::Bind>()
        .Method<&XGPush::Append>();
}

}  // namespace Orvex
