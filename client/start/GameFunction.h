#pragma once

#include <chrono>

#include "client/core/EventMgr.h"
#include "engine/core/Component.h"

namespace Orvex {

class NetMgr;

/// The application's life on the phone: background and return, back key, log-out, quit.
class GameFunction final : public engine::Component {
public:
    engine::Ref<NetMgr> netMgr;
    bool needLoginFromThirdParty = false;
    float reconnectedTimeForPause = -1;
    std::chrono::system_clock::time_point beginDateTime;

    void OnBeginPause();
    /// Sends the player back to the login when the link was lost in the game meanwhile.
    void OnEndPause();

    void ConfirmLogout(GameEvent ge, EventParameter* parameter);
    void OnLeaveGame(GameEvent ge, EventParameter* parameter);
    void OnThirdPartyExit(GameEvent ge, EventParameter* parameter);
    void OnSettingsChange(GameEvent ge, EventParameter* parameter);

    void OnStart() override;
    void FrameStep() override;
    void OnPause(bool paused) override;
    void OnQuit() override;

private:
    void OnBeginPauseEvent(GameEvent, EventParameter*) { OnBeginPause(); }
    void OnEndPauseEvent(GameEvent, EventParameter*) { OnEndPause(); }
    /// Asks whether to leave the game.
    void ShowExitDialog(bool quits);
};

}  // namespace Orvex
