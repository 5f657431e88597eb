#pragma once

#include "client/core/EventParameter.h"
#include "client/core/GameEvent.h"
#include "client/world/camera/ICameraBase.h"
#include "engine/pool/LifeRef.h"

/// What the main camera carries in place of CameraFollow while a boss enters and fights. The boss is the object tagged
/// "boss".
namespace Orvex {

/// Swaps the main camera's modes; for scripts. False without a main camera.
class CameraBossProcess {
public:
    static bool FollowToRotate();
    static bool FollowToFocus();
    static bool RotateToFocus();
    static bool FocusToFollow();
    static bool FollowToFocusPos(engine::Vec3 vCamera, engine::Vec3 vTarget);
    /// From whatever it carries, the height mode too, to a follow camera as the scene has it.
    static bool BackToFollow();

    static void Describe(engine::TypeBuilder<CameraBossProcess>& type);
};

/// Leaves the camera where it was put.
class CameraFocusPos final : public engine::Component {
public:
    void SetCameraLookatPos(engine::Vec3 vCamera, engine::Vec3 vTarget);
    static void Describe(engine::TypeBuilder<CameraFocusPos>& type);
};

/// Flies in towards the boss, swings around it, and gives way to CameraFocus. Its steps are the frames'.
class CameraRotate final : public engine::Component {
public:
    float m_height = 4.5f, HEIGHTSLOPE = 11;
    float m_initDistance = 40, m_dstDistance = 23;             // where the way in begins and ends
    float m_InitRotaionAngle = -100, AccmulatedRotation = 90;  // yaw at first, and how far it swings
    float m_distance = 0, m_rotationAngle = 0;                 // now

    engine::Node& UpdateMainCameraTransform();

    void OnCreated() override;
    void OnStart() override;
    void LateStep() override;
    void OnDestroyed() override;
    static void Describe(engine::TypeBuilder<CameraRotate>& type);

private:
    void OnEvent(GameEvent ge, EventParameter* parameter);

    engine::LifeRef<engine::Node> m_target;
    bool m_bActive = false;  // the height mode places the camera
};

/// Keeps the local player and the boss in view. Nothing may shake it.
class CameraFocus final : public ICameraBase {
public:
    using Vec3 = engine::Vec3;
    enum class ST { SmoothDamp, EnterMinDist, Circle, ResetSmoothDamp, CameraBossCorrect, BossToSky, BossToSkyEnd };

    float m_height = 13;            // in the world
    float distanceSnapTime = 0.3f;  // seconds that the camera lags behind
    float distwithplayer = 13;      // behind the player, seen from the boss
    float distwithcamera = 15;      // from boss to camera, on the ground
    float minDist = 3.2f;           // nearer to the boss the player isn't followed
    ST sta = ST::SmoothDamp;

    engine::Node& UpdateMainCameraTransform() override;
    bool IsDisableCameraShake() const override { return true; }
    /// Looser, and with its way to the player kept.
    void MonsterDeathProcedure();
    void NotFoundMonsterProcedure();

    void OnCreated() override;
    void OnStart() override;
    void LateStep() override;
    void OnDestroyed() override;
    static void Describe(engine::TypeBuilder<CameraFocus>& type);

private:
    void OnEvent(GameEvent ge, EventParameter* parameter);
    void Loosen(Vec3 boss);
    /// Towards the goal; one that is near its end doesn't change the height.
    void Approach(Vec3 goal, float seconds, bool heightToo = true);
    void Place(Vec3 view);

    engine::LifeRef<engine::Node> m_playertransform, m_monstertransform;
    bool m_bActive = false;  // the height mode places the camera
    Vec3 m_current{0}, m_velocity{0};
    // As the boss rose or died.
    Vec3 cmaera2player{0}, player2monster{0}, m_monsterOldPositon{0};
};

}  // namespace Orvex
