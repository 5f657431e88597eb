/*
 * Passes analytics events on to a device class through PlatformBridge. Each report is a single
 * call that picks the device method by a text name, so that name and the order of the arguments
 * have to match the device's side. Init guards itself with a flag, which the reports don't look
 * at. GetLoginTypeName stays off the bridge; the login report in GPSDKReports.cpp uses it.
 */
#include "client/platform/FirebaseEvent.h"

#include "client/platform/DeviceClasses.h"
#include "engine/device/PlatformBridge.h"

namespace Orvex {

using engine::PlatformBridge, engine::PlatformObject;

void FirebaseEvent::Init() {
    if (isInit) return;
    // Set before the call, so a second Init returns early whatever the device does.
    isInit = true;
    PlatformBridge::Call(analyticsClass, "doInit", PlatformObject::Activity, PlatformObject::Context);
}

void FirebaseEvent::SignUp(Text type) { PlatformBridge::Call(analyticsClass, "doSignUp", type); }
void FirebaseEvent::Login(Text type) { PlatformBridge::Call(analyticsClass, "doLogin", type); }
void FirebaseEvent::CustomEvent(Text eventName) { PlatformBridge::Call(analyticsClass, "doCustomEvent", eventName); }
void FirebaseEvent::TutorialBegin() { PlatformBridge::Call(analyticsClass, "doTutorialBegin"); }
void FirebaseEvent::TutorialComplete() { PlatformBridge::Call(analyticsClass, "doTutorialComplete"); }
void FirebaseEvent::Levelup(Text roleId, int level) {
    PlatformBridge::Call(analyticsClass, "doLevelup", roleId, level);
}
void FirebaseEvent::PaySuccess(float value, Text currencyName, Text currency) {
    PlatformBridge::Call(analyticsClass, "doPaySuccess", value, currencyName, currency);
}
void FirebaseEvent::PayTotal(Text eventName, float value, Text currencyName, Text currency) {
    PlatformBridge::Call(analyticsClass, "doPayTotal", eventName, value, currencyName, currency);
}
void FirebaseEvent::Spend(Text itemName, float value, Text currencyName, Text currency) {
    PlatformBridge::Call(analyticsClass, "doSpend", itemName, value, currencyName, currency);
}
void FirebaseEvent::PayFirst(Text eventName) { PlatformBridge::Call(analyticsClass, "doPayFirst", eventName); }

std::string FirebaseEvent::GetLoginTypeName(int curLoginType) {
    constexpr const char* names[] = {"", "google", "facebook", "naver", "guest", "apple"};
    // The lower bound is tested first, so a negative number never becomes an index: 5 gives
    // "apple", 6 equals the size and gives "".
    return curLoginType > 0 && curLoginType < static_cast<int>(std::size(names)) ? names[curLoginType] : "";
}

}  // namespace Orvex
