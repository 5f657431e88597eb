/*
 * Answers whether a target lies in a skill's area, what a ray meets on a named layer, and offers
 * small helpers for nodes and colours. The area tests compare x and z. The fan test uses the
 * circle test as its range check; the rectangle ahead of a source is cut into two triangles for
 * IsInTriangle, which in turn compares results of TriangleArea. Angles are passed in degrees and
 * turned into radians only around the trigonometric calls.
 */
#include "client/core/tools/BaseTool.h"

#include <algorithm>
#include <cmath>

#include "client/core/ParseNumber.h"
#include "engine/core/Layers.h"
#include "engine/core/SceneObject.h"
#include "engine/physics/Physics.h"
#include "engine/text/Split.h"

namespace Orvex {

using engine::degreesPerRadian;
using engine::Physics;
using engine::Vec3;

namespace {

// Left squared so that range checks can compare it with a squared reach and need no root.
float SquaredDistanceXZ(Vec3 a, Vec3 b) { return (a.x - b.x) * (a.x - b.x) + (a.z - b.z) * (a.z - b.z); }

// The source's forward axis after a further turn about the world's y.
Vec3 Direction(Vec3 eulerAngle, float turn) {
    return engine::FromEuler({eulerAngle.x, eulerAngle.y + turn, eulerAngle.z}) * engine::forwardAxis;
}

std::optional<engine::RayHit> Between(Vec3 from, Vec3 to, std::string_view layer) {
    return Physics::Raycast(from, to - from, glm::length(to - from), engine::LayerMask(layer));
}

}  // namespace

bool BaseTool::IsPointInCircleXZ(Vec3 srcPos, Vec3 dstPos, float radius, float bodyRadius) {
    float reach = radius + bodyRadius;
    // The target's body extends the reach, and the limit itself is outside: radius 3 and body 1
    // accept a distance of 3.9 but not 4.
    return SquaredDistanceXZ(srcPos, dstPos) < reach * reach;
}

bool BaseTool::PointInFunXZ(Vec3 srcPos, Vec3 srcEulerAngle, float angle, float radius, Vec3 dstPos, float bodyRadius) {
    if (!IsPointInCircleXZ(srcPos, dstPos, radius, bodyRadius)) return false;
    float distance = std::sqrt(SquaredDistanceXZ(srcPos, dstPos));
    // A source that stands inside the target's body hits it whichever way it faces.
    if (distance < bodyRadius) return true;
    // Seen from the source, the body covers twice asin(body / distance), which widens the fan.
    // Angle 60, body 1 and distance 2 give 2 * 30 + 60 = 120, so the target's centre may be up to
    // 60 degrees off. The distance check avoids 0 / 0 when both are zero.
    float opening =
        2 * std::asin(std::min(distance > 0 ? bodyRadius / distance : 1.0f, 1.0f)) * degreesPerRadian + angle;
    float half = opening > 360 ? 180 : opening * 0.5f;
    Vec3 facing = engine::Normalized(Direction(srcEulerAngle, 0));
    Vec3 way = engine::Normalized(Vec3(dstPos.x - srcPos.x, 0, dstPos.z - srcPos.z));
    // Rounding can push the dot product just past 1, where acos gives NaN and the comparison would
    // fail for a target straight ahead; the clamp prevents that.
    return std::acos(std::clamp(glm::dot(facing, way), -1.0f, 1.0f)) * degreesPerRadian < half;
}

bool BaseTool::IsPointInRectangleXZ(Vec3 srcPos, Vec3 srcEulerAngle, float srcLength, float srcWidth, Vec3 dstPos) {
    float half = srcWidth * 0.5f;
    // The far corners are reached by turning from the facing direction and going along the
    // diagonal. Length 4 and width 6 give half 3, diagonal 5 and a turn of about 36.9 degrees to
    // either side. The two triangles share the line from nearRight to farLeft.
    float diagonal = std::sqrt(srcLength * srcLength + half * half);
    float corner = std::atan2(half, srcLength) * degreesPerRadian;
    Vec3 nearLeft = srcPos + Direction(srcEulerAngle, -90) * half;
    Vec3 nearRight = srcPos + Direction(srcEulerAngle, 90) * half;
    Vec3 farLeft = srcPos + Direction(srcEulerAngle, -corner) * diagonal;
    Vec3 farRight = srcPos + Direction(srcEulerAngle, corner) * diagonal;
    return IsInTriangle(dstPos, nearLeft, nearRight, farLeft) || IsInTriangle(dstPos, farRight, nearRight, farLeft);
}

bool BaseTool::IsPointInRectangleXZ(Vec3 v, Vec3 v1, Vec3 v2, Vec3 v3, Vec3) {
    // With v2 as the origin, the point must project inside both sides that meet there. Comparing
    // with the side's squared length saves a division: side (4, 0) and point (1, 2) give 4, which
    // is between 0 and 16. Points on the border are outside.
    auto flat = [v2](Vec3 point) { return engine::Vec2(point.x - v2.x, point.z - v2.z); };
    auto within = [point = flat(v)](engine::Vec2 side) {
        float along = glm::dot(point, side);
        return along > 0 && along < glm::dot(side, side);
    };
    return within(flat(v1)) && within(flat(v3));
}

bool BaseTool::IsCircleInRectangleXZ(Vec3 srcPos, Vec3 srcDir, float length, float width, Vec3 dstPos,
                                     float dstRadius) {
    // The target is brought to the source's height, so only the plane counts. Cosine then gives
    // the way ahead and sine the way aside: distance 5 at about 36.9 degrees is 4 ahead and 3
    // aside. A centre level with the source or behind it is refused whatever its radius.
    Vec3 way = Vec3(dstPos.x, srcPos.y, dstPos.z) - srcPos;
    float angle = engine::Angle(srcDir, way);
    if (angle >= 90) return false;
    float distance = glm::length(way), radians = glm::radians(angle);
    if (distance * std::cos(radians) >= length + dstRadius) return false;
    return distance * std::sin(radians) < width * 0.5f + dstRadius;
}

bool BaseTool::IsInTriangle(Vec3 point, Vec3 v0, Vec3 v1, Vec3 v2) {
    auto area = [](Vec3 a, Vec3 b, Vec3 c) { return TriangleArea(a.x, a.z, b.x, b.z, c.x, c.z); };
    // Inside, the three parts add up to the whole; outside they exceed it. For (0, 0), (4, 0), (0,
    // 4) with area 8, the point (1, 1) gives 2 + 2 + 4 = 8, but (4, 4) gives 24. The tolerance
    // absorbs rounding and lets points on an edge count as inside.
    return std::abs(area(v0, v1, v2) - (area(v0, v1, point) + area(v0, point, v2) + area(point, v1, v2))) <= 0.01f;
}

float BaseTool::TriangleArea(float x0, float z0, float x1, float z1, float x2, float z2) {
    // The absolute value makes the order of the corners, clockwise or not, irrelevant.
    return std::abs((x0 * z1 + x1 * z2 + z0 * x2 - z0 * x1 - z1 * x2 - x0 * z2) * 0.5f);
}

float BaseTool::GetDistanceInXZ(Vec3 srcPos, Vec3 dstPos) { return std::sqrt(SquaredDistanceXZ(srcPos, dstPos)); }

Vec3 BaseTool::GetGroundPoint(Vec3 srcPos) {
    auto hit = Physics::RaycastDown(srcPos, 10, engine::unlimited, engine::LayerMask("ground"));
    return hit ? hit->point : Vec3(0);
}

bool BaseTool::IsGroundDown(Vec3 aimPos) {
    return Physics::RaycastDown(aimPos, 5, 5, engine::LayerMask("ground")).has_value();
}

bool BaseTool::IsAboveTheGround(Vec3 aimPos) {
    return Physics::RaycastDown(aimPos, 5, 30, engine::LayerMask("ground")).has_value();
}

bool BaseTool::IsWallPoint(Vec3 dir, Vec3 srcPos, float distance) {
    return Physics::Raycast(srcPos + Vec3(0, 0.2f, 0), dir, distance, engine::LayerMask("wall")).has_value();
}

engine::SceneObject* BaseTool::GetActorRaycast(Vec3 srcPos, Vec3 dstPos, ActorType aimActorType) {
    const char* layer = nullptr;
    switch (aimActorType) {
        case AT_LOCAL_PLAYER:
            layer = "mainplayer";
            break;
        case AT_MONSTER:
        case AT_MECHANICS:
            layer = "monster";
            break;
        case AT_BOSS:
            layer = "boss";
            break;
        // Other actor types have no layer here, so they get null without a ray being cast.
        default:
            return nullptr;
    }
    auto hit = Between(srcPos, dstPos, layer);
    return hit ? hit->object : nullptr;
}

void BaseTool::SetPosition(engine::Node& tr, Vec3 pos) { tr.SetPosition(pos); }
void BaseTool::SetLocalPosition(engine::Node& tr, Vec3 pos) { tr.SetLocalPosition(pos); }

void BaseTool::ResetTransform(engine::Node* tr) {
    if (tr) tr->ResetLocal();
}

void BaseTool::CopyTransform(engine::Node* tr, const engine::Node* target) {
    if (!tr || !target) return;
    // Local values are copied, so both nodes coincide in the scene only if their parents'
    // transforms agree.
    tr->SetLocalPosition(target->LocalPosition());
    tr->SetLocalRotation(target->LocalRotation());
    tr->SetLocalScale(target->LocalScale());
}

engine::Node* BaseTool::FindChildTransform(engine::SceneObject& aimObj, const std::string& transformName) {
    return aimObj.GetNode().DeepFindChild(transformName);
}

engine::Color BaseTool::FormatColor(const std::string& col) {
    auto parts = engine::Split(col, ',');
    // Padding adds empty parts, which parse as no number and become 255, and a fifth part or more
    // is cut off. "255,0" gives (1, 0, 1, 1).
    parts.resize(4);
    auto channel = [&](size_t index) { return FromatColorComponent(std::string(parts[index])); };
    return {channel(0), channel(1), channel(2), channel(3)};
}

float BaseTool::FromatColorComponent(const std::string& com) {
    // Only whole numbers parse, so "0.5" also falls back to 255 and gives 1. The range isn't
    // limited: "510" gives 2.
    return static_cast<float>(ParseNumber<int>(com).value_or(255)) / 255;
}

}  // namespace Orvex
