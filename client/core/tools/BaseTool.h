#pragma once

#include <memory>
#include <string>

#include "client/core/ActorType.h"
#include "engine/core/Component.h"
#include "engine/math/Math.h"

namespace engine {
class SceneObject;
}

namespace Orvex {

/// Hands out local entity ids and answers where things are: hit areas of skills, ground, walls and actors. Areas lie in
/// the ground plane (x and z) unless told otherwise.
class BaseTool final : public engine::Component {
public:
    using Vec3 = engine::Vec3;

    /// The live one; none before the fight managers are made.
    static engine::Ref<BaseTool> instance() { return m_Instance; }

    /// 1, 2, 3 ... for the run.
    int GetIntQueueValue() { return m_intQueueValue++; }

    static bool IsPointInCircleXZ(Vec3 srcPos, Vec3 dstPos, float radius, float bodyRadius);
    /// A fan of that full opening ahead of the source, widened by the target's body.
    static bool PointInFunXZ(Vec3 srcPos, Vec3 srcEulerAngle, float angle, float radius, Vec3 dstPos, float bodyRadius);
    /// A rectangle that starts at the source and reaches ahead.
    static bool IsPointInRectangleXZ(Vec3 srcPos, Vec3 srcEulerAngle, float srcLength, float srcWidth, Vec3 dstPos);
    /// The rectangle with these neighbouring corners, `v2` in the middle.
    static bool IsPointInRectangleXZ(Vec3 v, Vec3 v1, Vec3 v2, Vec3 v3, Vec3 v4);
    static bool IsCircleInRectangleXZ(Vec3 srcPos, Vec3 srcDir, float length, float width, Vec3 dstPos,
                                      float dstRadius);
    static bool IsInTriangle(Vec3 point, Vec3 v0, Vec3 v1, Vec3 v2);
    static float TriangleArea(float x0, float z0, float x1, float z1, float x2, float z2);
    static float GetDistanceInXZ(Vec3 srcPos, Vec3 dstPos);
    static bool CheckValid(float v, float min, float max) { return v >= min && v <= max; }
    static bool CheckValid(int v, int min, int max) { return v >= min && v <= max; }

    /// (0, 0, 0) when there is no ground, which callers test for.
    static Vec3 GetGroundPoint(Vec3 srcPos);
    static bool IsGroundDown(Vec3 aimPos);
    static bool IsAboveTheGround(Vec3 aimPos);
    static bool IsWallPoint(Vec3 dir, Vec3 srcPos, float distance);
    /// Where the first monster on the straight way stands; `dstPos` without one.
    static Vec3 GetMonsterHitPoint(Vec3 srcPos, Vec3 dstPos);
    static engine::SceneObject* GetActorRaycast(Vec3 srcPos, Vec3 dstPos, ActorType aimActorType);

    // By the map's walkability grid.

    /// How far one gets on the straight way.
    static Vec3 GetLineReachablePos(Vec3 srcPos, Vec3 dstPos);
    static Vec3 GetWallHitPoint(Vec3 srcPos, Vec3 dstPos) { return GetLineReachablePos(srcPos, dstPos); }
    static bool CanMoveToPos(Vec3 curPos, Vec3 nextPos, float curRadius);

    static void SetPosition(engine::Node& tr, Vec3 pos);
    static void SetLocalPosition(engine::Node& tr, Vec3 pos);
    static void ResetTransform(engine::Node* tr);
    static void CopyTransform(engine::Node* tr, const engine::Node* target);
    static engine::Node* FindChildTransform(engine::SceneObject& aimObj, const std::string& transformName);
    /// "255,0,0,128"; what is missing or no number counts as 255.
    static engine::Color FormatColor(const std::string& col);
    static float FromatColorComponent(const std::string& com);

    /// Of the same type, with fields of its own; what they refer to is shared.
    template <class T>
    static std::unique_ptr<T> DeepCopy(const T* src) {
        return src ? std::make_unique<T>(*src) : nullptr;
    }

    void OnCreated() override { m_Instance = this; }

private:
    inline static engine::Ref<BaseTool> m_Instance;
    int m_intQueueValue = 1;
};

}  // namespace Orvex
