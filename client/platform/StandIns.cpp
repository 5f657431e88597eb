/*
 * Answers on this machine the calls that the game makes to a phone's own classes, and installs a
 * guest service in the publisher's place. Install registers handlers with PlatformBridge under a
 * class and a method name; a handler gets its arguments as a list of values and picks them by
 * position. Questions go on to Application and UpSetting, reports to Analytics. The outcome of a
 * permission request is no return value but reaches its receiver through PlatformBridge::Send.
 */
#include "client/platform/StandIns.h"

#include <nlohmann/json.hpp>

#include "client/assets/settings/UpSetting.h"
#include "client/platform/DeviceClasses.h"
#include "client/platform/PhotoAlbum.h"
#include "client/platform/ServicePageView.h"
#include "engine/device/Analytics.h"
#include "engine/device/Application.h"
#include "engine/device/GuestService.h"
#include "engine/device/PlatformBridge.h"
#include "engine/text/Split.h"

namespace Orvex {

using engine::Analytics, engine::Application, engine::PlatformBridge, engine::PlatformValue;
using Values = PlatformBridge::Values;
using std::string;

namespace {

// The caller must have passed a text at this position: std::get throws when the value holds
// another type.
string TextAt(const Values& values, size_t index) { return std::get<string>(values.at(index)); }

// Takes a plain function pointer, so the lambdas given here can't capture anything. The text is
// fetched anew at each call.
void AnswerText(const char* method, string (*text)()) {
    PlatformBridge::Answer(deviceClass, method, [text](const Values&) -> PlatformValue { return text(); });
}

/// The device's analytics class has the game's reports from its callers and hands them on.
template <class... A>
void PassOn(const char* method, void (Analytics::*report)(A...)) {
    PlatformBridge::Answer(analyticsClass, method, [report](const Values& values) -> PlatformValue {
        // Pairs each parameter of the report with the value at its position: a report of (const
        // string&, int) reads value 0 as string and value 1 as int. decay_t strips const and
        // reference, since std::get needs the stored type.
        [&]<size_t... Index>(std::index_sequence<Index...>) {
            (Analytics::Current().*report)(std::get<std::decay_t<A>>(values.at(Index))...);
        }(std::index_sequence_for<A...>());
        return {};
    });
}

/// Names of permissions are joined by "#".
PlatformValue MissingPermissions(const Values& values) {
    // Of "A#B#C" with only B granted this makes "A#C"; when all are granted the text stays empty.
    string missing;
    for (std::string_view name : engine::Split(std::get<string>(values.at(0)), '#'))
        if (!Application::HasPermission(string(name))) missing.append(missing.empty() ? "" : "#").append(name);
    return missing;
}

// Value 0 names the receiver, value 1 the permissions. Each permission is asked for and answered
// by itself, so "A#B" leads to two messages, such as {"per":"A","re":1}.
PlatformValue RequestPermissions(const Values& values) {
    auto& bridge = engine::World::Current().Module<PlatformBridge>();
    for (std::string_view part : engine::Split(std::get<string>(values.at(1)), '#')) {
        const string name(part);
        // The callback keeps its own copies of receiver and name, because it may run after this
        // function has returned.
        Application::RequestPermission(name, {&bridge, [receiver = TextAt(values, 0), name](bool granted) {
                                                  const nlohmann::json answer{{"re", granted ? 1 : 0}, {"per", name}};
                                                  PlatformBridge::Send(receiver, "PerCallback", answer.dump());
                                              }});
    }
    return {};
}

PlatformValue Restart(const Values&) {
    Application::Restart();
    return {};
}

// Class and method names are plain strings that the compiler can't check against the callers, so
// their spelling has to be kept as it is.
void AnswerForDevice() {
    PlatformBridge::Answer(deviceClass, "GetAndroidBatteryLevel",
                           [](const Values&) -> PlatformValue { return Application::BatteryPercent(); });
    AnswerText("GetBrand", [] { return string("Orvex"); });
    AnswerText("GetModel", [] { return string("Desktop"); });
    AnswerText("GetSecureID", [] { return Application::KeptId("device.secure"); });
    AnswerText("GetDeveiceId", [] { return Application::KeptId("device.id"); });
    AnswerText("GetMac", [] { return Application::KeptId("device.mac"); });
    PlatformBridge::Answer(restartClass, "init", [](const Values&) { return PlatformValue(); });
    PlatformBridge::Answer(restartClass, "restartApplication", Restart);
    // The key is the second value; the first isn't read.
    PlatformBridge::Answer(configClass, "GetMetaData", [](const Values& values) -> PlatformValue {
        return UpSetting::Instance().GetStringValue(TextAt(values, 1));
    });
    PlatformBridge::Answer(permissionClass, "CheckPermission", MissingPermissions);
    PlatformBridge::Answer(permissionClass, "RequestPermissions", RequestPermissions);
}

// PassOn deduces the expected values from the signature in Analytics. Changing a parameter there
// changes what the handler demands of its callers, with no error here.
void AnswerForAnalytics() {
    PassOn("doInit", &Analytics::Init);
    PassOn("doSignUp", &Analytics::SignUp);
    PassOn("doLogin", &Analytics::Login);
    PassOn("doCustomEvent", &Analytics::CustomEvent);
    PassOn("doTutorialBegin", &Analytics::TutorialBegin);
    PassOn("doTutorialComplete", &Analytics::TutorialComplete);
    PassOn("doLevelup", &Analytics::Levelup);
    PassOn("doPaySuccess", &Analytics::PaySuccess);
    PassOn("doPayTotal", &Analytics::PayTotal);
    PassOn("doSpend", &Analytics::Spend);
    PassOn("doPayFirst", &Analytics::PayFirst);
}

}  // namespace

void StandIns::Install(const string& account, bool hasPlayer) {
    AnswerForDevice();
    AnswerForAnalytics();
    PhotoAlbum::Install();
    auto service = std::make_unique<engine::GuestService>(account);
    // The service must be set up before it is moved into Use, as the pointer is empty afterwards.
    if (hasPlayer) service->player = ServicePageView::Show;
    engine::PlatformService::Use(std::move(service));
}

}  // namespace Orvex
