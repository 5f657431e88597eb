#pragma once

#include "engine/math/Math.h"

namespace Orvex {

/// Between the server's plane and the client's world: positions in thousandths of a unit, headings in thousandths of a
/// radian.
struct CSConverter {
    static constexpr float ServerScale = 1000, ClientScale = 0.001f;

    static engine::Vec2 ConvertToServerPosition(engine::Vec3 position) {
        return engine::Vec2(position.x, position.z) * ServerScale;
    }
    /// The height is the caller's to fill in.
    static engine::Vec3 ConvertToClientPosition(engine::Vec2 position) {
        return {position.x * ClientScale, 0, position.y * ClientScale};
    }
    static engine::Vec2 ConvertToClientPositionVector2(engine::Vec2 position) { return position * ClientScale; }
    static float ConvertToServerRotation(engine::Quat rotation) {
        return ConvertToServerRotation(engine::ToEuler(rotation).y);
    }
    /// From degrees.
    static float ConvertToServerRotation(float yaw) {
        return static_cast<float>(yaw * 3.141592653589793 / 180 * ServerScale);
    }
    /// To radians.
    static float ConvertToClientRotation(float serverYaw) { return serverYaw * ClientScale; }
    /// The rotation with the server's heading.
    static engine::Quat ConvertToClientRotation(float serverYaw, engine::Quat rotation) {
        engine::Vec3 euler = engine::ToEuler(rotation);
        euler.y = ConvertToClientRotation(serverYaw) * engine::degreesPerRadian;
        return engine::FromEuler(euler);
    }
};

}  // namespace Orvex
