#pragma once

#include "client/core/EventParameter.h"
#include "client/core/GameEvent.h"
#include "engine/core/Component.h"
#include "engine/math/Math.h"

namespace Orvex {

/// Height and distance fog.
struct Fog {
    engine::Color heightFogColor;
    float top = 10, bottom = 0;
    engine::Color distanceFogColor;
    float near = 10, far = 100;  // where the distance fog starts and is full
};

/// The fog of a scene, told to all shaders each frame. Its object is tagged "fogManager".
class FogManager final : public engine::Component, public Fog {
public:
    bool bFog = true;

    void OnCreated() override;
    void FrameStep() override;
    void OnDestroyed() override;
    static void Describe(engine::TypeBuilder<FogManager>& type);
};

/// A gate between two fogs: each time that the local player enters the volume, the scene's fog blends to the gate's or
/// back.
class FogTriggerObject final : public engine::Component, public Fog {
public:
    float m_needTime = 2;  // seconds

    void OnCreated() override;
    void OnStart() override;
    void FrameStep() override;
    void OnTriggerEnter(engine::Collider& other) override;
    void OnDestroyed() override;
    static void Describe(engine::TypeBuilder<FogTriggerObject>& type);

private:
    void StartChange(bool isEnter);
    /// The map may be entered anew in this scene.
    void OnMapLeft(GameEvent, EventParameter*);

    engine::Ref<FogManager> m_fogManager;
    bool m_isEnter = false;      // where the player went last
    bool m_startChange = false;  // a blend runs
    bool m_curEnter = false;     // towards the gate's fog
    double m_startTime = 0;
    bool old_bFog = true;
    Fog old;
};

}  // namespace Orvex
