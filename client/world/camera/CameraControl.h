#pragma once

#include "client/core/EventParameter.h"
#include "client/core/GameEvent.h"
#include "client/world/camera/CameraFollow.h"
#include "engine/ui/Pointer.h"

namespace engine {
struct Touch;
}

namespace Orvex {

/// Whether and how far the player may turn and zoom the view of the current map.
class FreeCameraMgr final : public engine::WorldModule {
public:
    static FreeCameraMgr& Instance() { return engine::World::Current().Module<FreeCameraMgr>(); }
    explicit FreeCameraMgr(engine::World&) {}

    /// Once; further calls do nothing.
    void Init();
    void OnSceneLoaded(GameEvent ge, EventParameter* parameter);
    /// As the map was entered.
    void ResetCamera();

    bool IsHorizontalOn = false, IsVerticalOn = false, IsScaleOn = false;
    float InitHeigh = 0, InitDistance = 0, InitAngle = 0;  // of the follow camera, as the map was entered
    FollowView InitView;                                   // all of it
    float MinDistance = 0, MaxDistance = 0, MinHeight = 0, MaxHeight = 0;  // -1 without a limit

    static void Describe(engine::TypeBuilder<FreeCameraMgr>& type);

private:
    bool mIsInit = false;
};

/// The part of the screen where a finger turns the view, two zoom it, and a tap is meant for the world.
class CameraControl final : public engine::Component, public engine::PointerListener {
public:
    using Vec2 = engine::Vec2;

    uint32_t TakenEvents() const override { return Down | Drag; }
    void OnPointDown(const engine::PointerEvent& data);
    void OnDrag(const engine::PointerEvent& data) override;
    void OnPointUp(const engine::PointerEvent& data);
    void OnPointerDown(const engine::PointerEvent& data) override { OnPointDown(data); }
    void OnPointerUp(const engine::PointerEvent& data) override { OnPointUp(data); }

    void Click(float x, float y);
    void Rotate(float dx, float dy);
    /// By that many pixels farther apart.
    void Scale(float d);

    void FrameStep() override;
    void OnDisabled() override { m_fingers.clear(); }
    static void Describe(engine::TypeBuilder<CameraControl>& type);

private:
    void OneTouch(const engine::Touch& touch);
    void TwoTouches(const engine::Touch& first, const engine::Touch& second);

    static constexpr float RotateRatio = 0.25f;       // degrees a pixel
    static constexpr float ScaleRatio = 0.05f;        // distance a pixel
    static constexpr float CancelClickDistance = 25;  // pixels

    float m_OldDistance = 0;     // between two fingers; 0 while there was none
    std::vector<int> m_fingers;  // that came down here: others hold panels and buttons
    bool m_CheckClick = false;   // may still be a tap
    int m_tapFinger = 0;         // whose press that is
    bool m_turns = false;        // it wasn't in the last frame either
    Vec2 m_TouchPosition{0};     // where it began
};

}  // namespace Orvex
