#pragma once

#define GLM_FORCE_XYZW_ONLY
#include <glm/glm.hpp>
#include <glm/gtc/quaternion.hpp>

#include <cstdint>

/// Axes: +x right, +y up, +z forward; a positive yaw turns +z towards +x. Angles of the public functions are degrees.
namespace engine {

using Vec2 = glm::vec2;
using Vec3 = glm::vec3;
using Vec4 = glm::vec4;
using Mat4 = glm::mat4;
using Quat = glm::quat;

inline constexpr Vec3 forwardAxis{0, 0, 1};
inline constexpr Vec3 upAxis{0, 1, 0};
inline constexpr Vec3 rightAxis{1, 0, 0};
inline constexpr Quat noRotation{1, 0, 0, 0};
inline constexpr float degreesPerRadian = 57.29578f;

/// Channels from 0 to 1.
struct Color {
    float r = 1, g = 1, b = 1, a = 1;

    bool operator==(const Color&) const = default;
    /// Packed as 0xRRGGBBAA.
    static Color FromPacked(uint32_t value);
    uint32_t Packed() const;
};

/// Lower left corner and size, in pixels or UI units.
struct Rect {
    float x = 0, y = 0, width = 0, height = 0;

    bool operator==(const Rect&) const = default;
    bool Contains(Vec2 point) const {
        return point.x >= x && point.y >= y && point.x < x + width && point.y < y + height;
    }
};

/// Spreads what differs in a few bits over all of them.
constexpr uint64_t Mixed(uint64_t value) {
    value += 0x9E3779B97F4A7C15;
    value = (value ^ value >> 30) * 0xBF58476D1CE4E5B9;
    value = (value ^ value >> 27) * 0x94D049BB133111EB;
    return value ^ value >> 31;
}

/// a * b for matrices that only turn, stretch and move: in half the time.
inline Mat4 Combined(const Mat4& a, const Mat4& b) {
    auto column = [&](const Vec4& v) { return a[0] * v.x + a[1] * v.y + a[2] * v.z; };
    return {column(b[0]), column(b[1]), column(b[2]), column(b[3]) + a[3]};
}

/// Zero for a vector too short to have a direction.
Vec3 Normalized(Vec3 v);
Vec2 Normalized(Vec2 v);
/// Degrees from 0 to 180; 90 when either vector is zero.
float Angle(Vec3 from, Vec3 to);
float Angle(Vec2 from, Vec2 to);
bool Approximately(float a, float b);
/// Equal up to a distance of 0.00001.
bool Approximately(Vec3 a, Vec3 b);
/// t is held between 0 and 1.
float Lerp(float a, float b, float t);
Vec3 Lerp(Vec3 a, Vec3 b, float t);
Color Lerp(Color a, Color b, float t);

/// Rolls about z, then pitches about x, then yaws about y.
Quat FromEuler(Vec3 degrees);
/// Each angle from 0 to 360.
Vec3 ToEuler(Quat rotation);
/// The rotation that turns forward to the direction; no rotation for a zero direction.
Quat LookRotation(Vec3 direction, Vec3 up = upAxis);
/// Unit length; (0, 0, 0, 0) counts as no rotation.
Quat Normalized(Quat rotation);
Quat AngleAxis(float degrees, Vec3 axis);
/// Degrees between two rotations.
float Angle(Quat from, Quat to);
Quat RotateTowards(Quat from, Quat to, float maxDegrees);
Quat Slerp(Quat a, Quat b, float t);

/// Drops the fraction; values outside the range of an int saturate, NaN gives 0.
int32_t ToInt(double value);
int64_t ToLong(double value);
/// Halves go to the even neighbour.
int32_t RoundToInt(double value);

}  // namespace engine
