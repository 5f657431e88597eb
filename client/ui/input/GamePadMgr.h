#pragma once

#include "client/core/GameEvent.h"
#include "engine/core/Callback.h"
#include "engine/render/Camera.h"

namespace Orvex {

class EventParameter;

/// The stick that steers the player: follows the finger that came down in the lower left of the screen, and tells which
/// way it pushes. Places are pixels from the screen's lower left corner.
class GamePadMgr final : public engine::Component {
public:
    using Vec2 = engine::Vec2;
    using JoystickMove = engine::Callback<void(engine::Vec3 dir)>;  // in the world, as the camera looks
    using JoystickStop = engine::Callback<void()>;
    using JoystickPosition = engine::Callback<void(Vec2 touchPos, Vec2 stickPos)>;

    void SetMoveCallbackFunc(JoystickMove callback) { moveCallback = std::move(callback); }
    void SetStopCallbackFunc(JoystickStop callback) { stopCallback = std::move(callback); }
    void SetPositionUpdateCallback(JoystickPosition callback) { positionCallback = std::move(callback); }

    /// The player may steer. Switched off, a finger that holds the stick keeps it.
    bool IsShow = false;
    bool IsTouch() const { return isTouching; }
    /// The one that holds it; -1 for none.
    int FingerID() const { return isTouching ? fingerID : -1; }

    /// By the panel that draws it.
    void Load();
    void Unload();
    void RestJoystick();

    /// What is tagged "UI" lets touches through.
    static bool IsPositionOverUI(Vec2 pos);
    /// The mouse is over something solid of the interface.
    bool IsMoveOverUI() const;
    bool IsPositinInTouchArea(Vec2 pos) const {
        return pos.x <= static_cast<float>(posXMax) && pos.y <= static_cast<float>(posYMax);
    }

    void OnStart() override;
    void FrameStep() override;
    void OnDisabled() override;
    static void Describe(engine::TypeBuilder<GamePadMgr>& type);

private:
    void OnJoystickState(GameEvent ge, EventParameter* parameter);
    /// Where the finger is that holds the stick, or takes it now.
    bool IsTouching(Vec2& touchPos);
    bool IsFingerDown() const;
    void ForgetFinger();
    void DoBeginTouch(Vec2 touchPos);
    void DoProcessTouch(Vec2 touchPos);
    void DoEndTouch();
    /// The player still goes where a finger pushed the stick that has left it since.
    static bool IsStillSteered();
    void UpdateMove();
    void TellPosition() const { positionCallback(thumbPos, stickCenterPos); }

    JoystickPosition positionCallback;
    JoystickMove moveCallback;
    JoystickStop stopCallback;
    bool isInit = false;
    int screenWidth = 0, screenHeight = 0;  // as its measures were taken
    int posXMax = 0, posYMax = 0;           // where a finger can take it
    Vec2 initPos{0};
    float thumbMaxOffDistance = 0;
    float thumbMaxMoveSpeed = 1200;  // pixels a second
    float thumbSize = 0;
    Vec2 stickCenterPos{0}, thumbPos{0}, thumbLastPos{0};
    uint32_t uiLayerMask = 0;
    engine::Ref<engine::Camera> uiCamera;
    int fingerID = -1;
    bool isTouching = false;
    bool m_isLetGo = false;  // the finger went up while the stick was off
};

}  // namespace Orvex
