/*
 * Shows the state of the joystick and stops the automatic fight when the player uses it. OnShow
 * finds the parts, listens to the stick's events and gives it a callback for positions; OnHide
 * undoes the listening and the callback. Pressing swaps the resting picture for the moving parts,
 * which UpdateJoystick then places until the finger goes up.
 */
#include "client/ui/input/UIGamePad.h"

#include <cmath>

#include "client/actors/autofight/AutoFightAIMgr.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/ui/input/GamePadMgr.h"
#include "client/ui/widgets/ScreenHelpers.h"
#include "engine/core/Describe.h"

namespace Orvex {

void UIGamePad::Init() {
    if (init) return;
    auto part = [this](const char* name) { return GetNode().DeepFindChild(name)->AsRect(); };
    thumb = part("Thumb");
    backImg = part("Background");
    direction = part("Direction");
    staticRectTran = part("Static");
    // Half the mean of width and height: a ring of 200 by 200 has a radius of 100.
    backRadius = (backImg->Size().x + backImg->Size().y) * 0.25f;
    AniShowX = 100;
    AniHideX = -100;
    staticPos = {100, 130, 0};
    init = true;
}

void UIGamePad::OnShow() {
    // Must come first, as everything below uses the parts it finds.
    Init();
    ShowPressed(false);
    // A fight that waits goes on a moment later.
    if (auto fights = CoreEntry::gAutoAIMgr()) fights->SetIsSuspend(fights->IsSuspend());
    auto events = CoreEntry::gEventMgr();
    events->AddListener(GE_JOYSTICK_DOWN, EventFunction::Of<&UIGamePad::OnJoystick>(this), true);
    events->AddListener(GE_JOYSTICK_UP, EventFunction::Of<&UIGamePad::OnJoystick>(this), true);
    events->AddListener(GE_JOYSTICK_STATE, EventFunction::Of<&UIGamePad::OnJoystickState>(this), true);
    auto stick = CoreEntry::gJoystickMgr();
    stick->SetPositionUpdateCallback({this, [this](Vec2 at, Vec2 centre) { UpdateJoystick(at, centre); }});
    stick->Load();
    // A slide still under way would move the picture off the place set here.
    m_slide.Kill();
    staticPos.x = stick->IsShow ? AniShowX : AniHideX;
    staticRectTran->SetAnchoredPosition3D(staticPos);
}

void UIGamePad::OnHide() {
    if (auto events = CoreEntry::gEventMgr()) {
        events->RemoveListener(GE_JOYSTICK_DOWN, EventFunction::Of<&UIGamePad::OnJoystick>(this));
        events->RemoveListener(GE_JOYSTICK_UP, EventFunction::Of<&UIGamePad::OnJoystick>(this));
        events->RemoveListener(GE_JOYSTICK_STATE, EventFunction::Of<&UIGamePad::OnJoystickState>(this));
    }
    if (auto stick = CoreEntry::gJoystickMgr()) {
        // Emptied so that the stick no longer calls a hidden panel.
        stick->SetPositionUpdateCallback({});
        stick->Unload();
    }
}

// The resting picture and the three live parts are never switched on together.
void UIGamePad::ShowPressed(bool pressed) {
    isPress = pressed;
    staticRectTran->Owner().SetActive(!pressed);
    for (const auto& part : {thumb, direction, backImg}) part->Owner().SetActive(pressed);
}

void UIGamePad::OnJoystick(GameEvent ge, EventParameter*) {
    ShowPressed(ge == GE_JOYSTICK_DOWN);
    AutoFightAIMgr::Stop();
}

// A nonzero intParameter means off, and an intParameter1 of 1 asks for a slide instead of a jump.
// Without a parameter the picture jumps to its shown place.
void UIGamePad::OnJoystickState(GameEvent, EventParameter* parameter) {
    const bool isOff = parameter && parameter->intParameter != 0;
    // The finger may have gone up while the stick was off.
    if (isPress && !CoreEntry::gJoystickMgr()->IsTouch()) ShowPressed(false);
    staticPos.x = isOff ? AniHideX : AniShowX;
    m_slide.Kill();
    if (parameter && parameter->intParameter1 == 1)
        m_slide = engine::Tween::Anchored(*staticRectTran, Vec2(staticPos), AniDuration);
    else
        staticRectTran->SetAnchoredPosition3D(staticPos);
}

void UIGamePad::UpdateJoystick(Vec2 thumbPos, Vec2 stickCenterPos) {
    if (!isPress) return;
    AutoFightAIMgr::Stop();
    const ScreenInstance screen = ScreenInstance::Instance();
    // Turns screen pixels into the units in which the parts are placed.
    const Vec2 units(screen.RealDivSreenWidth, screen.RealDivSreenHeight);
    const Vec2 at = thumbPos * units, centre = stickCenterPos * units, push = at - centre;
    thumb->SetAnchoredPosition(at);
    backImg->SetAnchoredPosition(centre);
    // Pushed far, the arrow leaves the ring.
    const float square = glm::dot(push, push), far = 1200;
    // The arrow stays on the ring while the squared push is below 1200, about 35 units. A push of
    // 60 gives 3600, so it moves out by 2400 * 0.005 = 12.
    const float radius = backRadius + (square < far ? 0 : (square - far) * 0.005f);
    // A push of zero has no direction to normalize, so the arrow points right.
    const Vec2 way = push == Vec2(0) ? Vec2(1, 0) : engine::Normalized(push);
    direction->SetAnchoredPosition(centre + way * radius);
    // The angle counts from the right: a push straight up turns the arrow by 90 degrees.
    direction->SetLocalEuler({0, 0, glm::degrees(std::atan2(way.y, way.x))});
}

void UIGamePad::Describe(engine::TypeBuilder<UIGamePad>& type) {
    type.Base<PanelBase>().Method<&UIGamePad::UpdateJoystick>();
}

}  // namespace Orvex
