/*
 * Keeps the player's three push choices and passes them on. After a login InitPush replays the
 * stored choices through SetPushState, which saves each and tells the service, or cancels planned
 * local pushes. Results reach the client as GE_THIRDPARTY_PUSH with a number for the kind.
 */
#include <utility>

#include "client/platform/GPSDK.h"
#include "engine/io/Settings.h"

namespace Orvex {

using engine::PlatformService, engine::Settings;

namespace {

constexpr int fromServer = 1, atNight = 2, local = 3;
// The three numbers above are its indices, hence the unused first entry.
constexpr const char* kept[] = {"", "serverPush", "nightPush", "localPush"};  // where the settings keep each

/// The service's own kinds go on with 3 for advertisements and 4 for all.
void TellPush(int kind) { Raise(GE_THIRDPARTY_PUSH, EventParameter::Get(kind)); }

}  // namespace

void GPSDK::InitPush() {
    // A choice never made counts as on, and is stored as such by this call.
    for (int type : {fromServer, atNight, local}) SetPushState(type, Settings::Current().GetInt(kept[type], 1) == 1);
}

void GPSDK::SetPushState(int type, bool state) {
    if (type == local) return SetLocalPushState(state);
    // Keeps other numbers from indexing kept.
    if (type != fromServer && type != atNight) return;
    Settings::Current().SetInt(kept[type], state);
    if (type == fromServer)
        PlatformService::Current().setPushStatus(state);
    else
        PlatformService::Current().setPushNightStatus(state);
}

void GPSDK::SetLocalPushState(bool state) {
    constexpr int localDone = 5;
    // The list is emptied as it is taken over. Switching on cancels the planned pushes too.
    for (const std::string& id : std::exchange(localPushIds, {})) PlatformService::Current().cancelLocalPush(id);
    Settings::Current().SetInt(kept[local], state);
    // No callback follows for local pushes, so the event is raised here, with 5 because 3 already
    // means advertisements.
    TellPush(localDone);
}

bool GPSDK::GetPushState(int type) const {
    switch (type) {
        case fromServer:
            // The first two kinds are answered from the service's status, the local one from the
            // settings.
            return PlatformService::Current().getPushStatus().enable;
        case atNight:
            return PlatformService::Current().getPushStatus().night;
        case local:
            return Settings::Current().GetInt(kept[local], 1) == 1;
        default:
            return false;
    }
}

void GPSDK::onPushSuccess() { TellPush(1); }
void GPSDK::onPushNightSuccess() { TellPush(2); }
void GPSDK::onPushAdSuccess() { TellPush(3); }
void GPSDK::onPushStatusSuccess() { TellPush(4); }
void GPSDK::onPushFailure(const Error& error) { ShowError("Push", error); }
void GPSDK::onPushNightFailure(const Error& error) { ShowError("Push Night", error); }
void GPSDK::onPushAdFailure(const Error& error) { ShowError("Push AD", error); }
void GPSDK::onPushStatusFailure(const Error& error) { ShowError("Push Status", error); }

}  // namespace Orvex
