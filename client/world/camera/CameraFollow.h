#pragma once

#include <map>
#include <string>
#include <vector>

#include "client/core/EventParameter.h"
#include "client/core/GameEvent.h"
#include "client/world/camera/ICameraBase.h"
#include "engine/core/WorldValue.h"
#include "engine/math/Curve.h"
#include "engine/pool/LifeRef.h"
#include "engine/render/Renderer.h"

namespace Orvex {

/// How a follow camera looks at its target.
struct FollowView {
    float SRideDistance = 2;      // how much farther away while riding
    float m_RideChangeSpeed = 4;  // of that, a second
    float m_initDistance = 5;     // how it begins; pinching goes no farther
    float m_distance = 5, m_minDistance = 5;
    float m_height = 10;  // times the distance, over HEIGHTSLOPE
    float HEIGHTSLOPE = 11;
    float m_rotationAngle = 50, m_rotationAngleX = 0;  // yaw and pitch, degrees
    /// Looks straight ahead, from a height that doesn't grow with the distance.
    bool m_horizontal = false;
    bool IgnoreTimeScale = false;  // for the way to another target
    engine::AssetPtr<engine::Material> TransparentMaterial;
};

/// Shows the local player during normal play: behind and above it, at a yaw, distance and height that others change.
/// The scene's camera carries it, with the values of that scene.
class CameraFollow final : public ICameraBase, public FollowView {
public:
    using Node = engine::Node;
    using Vec2 = engine::Vec2;
    using Vec3 = engine::Vec3;

    engine::LifeRef<Node> m_target;  // none: the last point stays in view
    Vec3 mLastCameraPosition{0};     // the point it looks at

    /// As the last follow camera began: where scripted ways back lead.
    inline static engine::WorldValue<float> CurRotationAngle = 0, CurHeight = 0;

    void SetHeight(float height) { m_height = height; }
    void SetDistance(float distance) { m_distance = distance; }
    void SetRotationY(float degrees) { m_rotationAngle = degrees; }

    Node& UpdateMainCameraTransform() override;
    void CameraUpdate();
    Vec3 getTargetPosition() const;
    /// From the point in view.
    float getDistance(const Node& target) const;
    void jumpToTarget(Node* target);
    void moveToTarget(Node* target, float time);
    /// Gives the seconds that the way takes.
    float moveToTargetBySpeed(Node* target, float speed);
    static engine::Curve CreateMoveCuve(float time);
    static engine::Curve CreateMoveCuveSlow(float time);

    // What stands between camera and player fades: ObstacleFading.cpp.

    void CheckObstacle();
    /// Swaps the material of the one thing that the camera looks at. For scripts.
    void CheckModelTran();

    // Zooming by two fingers on the right half of the screen. For scripts.

    /// Positive while the fingers spread, negative while they close.
    float QueryInputChangeScale();
    void UpdateInputCameraDistance();
    static bool IsPointInAvailableArea(Vec2 pos);

    /// Down, and up again.
    void testUpDown() { StartRoutine(Bounce()); }

    void OnCreated() override;
    void OnEnabled() override;
    void OnStart() override;
    void LateStep() override { CameraUpdate(); }
    void OnDisabled() override;
    void OnDestroyed() override;
    static void Describe(engine::TypeBuilder<CameraFollow>& type);

private:
    void OnEvent(GameEvent ge, EventParameter* parameter);
    void OnRideStateChange(GameEvent ge, EventParameter* parameter);
    /// Nothing is drawn behind a panel that covers the whole screen.
    void OnUIChange(GameEvent ge, EventParameter* parameter);
    engine::Routine Bounce();
    /// Shows all again but these.
    void RestoreObstacles(const std::vector<engine::Renderer*>& hidden = {});

    static constexpr float CheckObstacleGap = 0.5f;  // seconds

    float m_RideDistance = 0;
    int m_RideState = 0;     // 0 is on foot
    bool m_bActive = false;  // the height mode places the camera
    float m_CheckObstacleCount = 0;
    struct Obstacle {
        engine::Ref<engine::Renderer> renderer;
        std::string shader;  // that it had at first
        bool isHidden = false;
    };
    std::vector<Obstacle> rendererDict;  // all that have ever stood in the way
    engine::Ref<engine::SceneObject> m_audioListerObj;
    std::map<int, Vec2> m_lastFingerInfoDict;

    // The way to another target, in seconds and along a curve from 0 to 1.
    engine::Curve mMoveCuve;
    float m_cuveCountTime = 0, m_cuveCurTime = 0;
    Vec3 m_beginMovePos{0};

    engine::Ref<engine::SceneObject> m_GameObj;  // of CheckModelTran, with the material that it had
    engine::AssetPtr<engine::Material> ResaveMaterial;
};

}  // namespace Orvex
