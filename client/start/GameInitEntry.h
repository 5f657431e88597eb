#pragma once

#include "client/core/EventMgr.h"
#include "client/core/SingletonComponent.h"

namespace Orvex {

/// The first component of the game, in its first scene: creates CoreEntry and the platform service, then leaves for the
/// update of the assets.
class GameInitEntry final : public SingletonComponent<GameInitEntry> {
public:
    /// Carries the platform-service components through the whole run.
    inline static engine::Ref<engine::SceneObject> ThirdPartyObj;

    void OnThirdPartyInit(GameEvent ge, EventParameter* paramter);
    /// Starts the update as the platform service's own event does.
    void SimulatedEvent();
    void OnInitCallback(bool sucess, const std::string& content);
    engine::Routine DelayEnterDownload();
    /// In test mode the initial scene. Else the opening movie, where somebody is there to see it, and then the screen
    /// that looks for new code and goes on to the update of the assets.
    void EnterDownload();

    void OnCreated() override;
    void OnStart() override;
    void OnDestroyed() override;

private:
    void InitSys();
    void InitMgr();
    void InitSDK();
};

}  // namespace Orvex
