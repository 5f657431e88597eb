#pragma once

#include "client/ui/panels/PanelBase.h"
#include "engine/core/Node.h"
#include "engine/tween/Tween.h"

namespace Orvex {

class EventParameter;

/// Draws the stick: at rest a picture of it, and while a finger holds it what that does. Its parts count from the lower
/// left corner.
class UIGamePad final : public PanelBase {
public:
    using Vec2 = engine::Vec2;

    /// In pixels, as the stick tells them.
    void UpdateJoystick(Vec2 thumbPos, Vec2 stickCenterPos);

    static void Describe(engine::TypeBuilder<UIGamePad>& type);

protected:
    void OnShow() override;
    void OnHide() override;

private:
    void Init();
    void ShowPressed(bool pressed);
    void OnJoystick(GameEvent ge, EventParameter* parameter);
    void OnJoystickState(GameEvent ge, EventParameter* parameter);

    engine::Ref<engine::RectNode> thumb, backImg, direction, staticRectTran;
    float AniShowX = 100, AniHideX = -200;
    float AniDuration = 0.5f;  // seconds
    float backRadius = 0;
    bool isPress = false;
    bool init = false;
    engine::Vec3 staticPos{0};
    engine::Tween m_slide;
};

}  // namespace Orvex
