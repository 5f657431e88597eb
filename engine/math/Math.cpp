/*
 * Implements the vector, colour, angle and rotation helpers, with defined results where plain
 * formulas would divide by zero or yield NaN. Rotations pass through Normalized before they are
 * compared, blended or split into angles, so callers may hand in quaternions that have drifted
 * from unit length. Degrees are turned into radians, and back, only around the trigonometric
 * calls. FromEuler and ToEuler share one order of turns and must change together.
 */
#include "engine/math/Math.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace engine {

namespace {

constexpr float shortest = 1e-5f;

template <class Integer>
Integer Saturated(double value) {
    using Limits = std::numeric_limits<Integer>;
    // Casting NaN or an out-of-range double to an integer is undefined, so these cases are settled
    // before the cast.
    if (std::isnan(value)) return 0;
    if (value <= static_cast<double>(Limits::min())) return Limits::min();
    // The largest 64-bit value has no double of its own: the next one up is the bound.
    if (value >= static_cast<double>(Limits::max())) return Limits::max();
    return static_cast<Integer>(value);
}

float To360(float degrees) {
    degrees = std::fmod(degrees, 360.0f);
    if (degrees < 0) degrees += 360.0f;
    // A tiny negative angle plus 360 rounds to exactly 360 in a float; it becomes 0 to keep the
    // result below 360.
    return degrees >= 360.0f ? 0.0f : degrees;
}

template <class V>
float AngleBetween(V from, V to) {
    float lengths = glm::length(from) * glm::length(to);
    if (lengths < 1e-15f) return 90.0f;
    // Rounding can push the cosine of parallel vectors just past 1, where acos gives NaN.
    return std::acos(std::clamp(glm::dot(from, to) / lengths, -1.0f, 1.0f)) * degreesPerRadian;
}

}  // namespace

Color Color::FromPacked(uint32_t value) {
    auto channel = [value](int shift) { return static_cast<float>((value >> shift) & 0xFF) / 255.0f; };
    return {channel(24), channel(16), channel(8), channel(0)};
}

uint32_t Color::Packed() const {
    // Clamping first keeps a channel from spilling into its neighbour's bits. 0.5 becomes 127.5
    // and rounds to 128.
    auto byte = [](float c) { return static_cast<uint32_t>(std::lround(std::clamp(c, 0.0f, 1.0f) * 255.0f)); };
    return byte(r) << 24 | byte(g) << 16 | byte(b) << 8 | byte(a);
}

Vec3 Normalized(Vec3 v) {
    float length = glm::length(v);
    return length > shortest ? v / length : Vec3(0);
}

Vec2 Normalized(Vec2 v) {
    float length = glm::length(v);
    return length > shortest ? v / length : Vec2(0);
}

float Angle(Vec3 from, Vec3 to) { return AngleBetween(from, to); }
float Angle(Vec2 from, Vec2 to) { return AngleBetween(from, to); }

bool Approximately(float a, float b) {
    // The tolerance grows with the larger magnitude, about 0.001 at 1000, but never falls below
    // 1e-6, so values near zero can still match.
    return std::abs(b - a) < std::max(1e-6f * std::max(std::abs(a), std::abs(b)), 1e-6f);
}

bool Approximately(Vec3 a, Vec3 b) {
    Vec3 d = a - b;
    return glm::dot(d, d) < shortest * shortest;
}

float Lerp(float a, float b, float t) { return a + (b - a) * std::clamp(t, 0.0f, 1.0f); }
Vec3 Lerp(Vec3 a, Vec3 b, float t) { return a + (b - a) * std::clamp(t, 0.0f, 1.0f); }
Color Lerp(Color a, Color b, float t) {
    return {Lerp(a.r, b.r, t), Lerp(a.g, b.g, t), Lerp(a.b, b.b, t), Lerp(a.a, b.a, t)};
}

Quat AngleAxis(float degrees, Vec3 axis) {
    axis = Normalized(axis);
    return axis == Vec3(0) ? noRotation : glm::angleAxis(glm::radians(degrees), axis);
}

Quat FromEuler(Vec3 degrees) {
    // The rightmost factor turns first.
    return AngleAxis(degrees.y, upAxis) * AngleAxis(degrees.x, rightAxis) * AngleAxis(degrees.z, forwardAxis);
}

Vec3 ToEuler(Quat rotation) {
    glm::mat3 m = glm::mat3_cast(Normalized(rotation));
    // Column-major: m[2] is where forward points. At a pitch of 90 degrees yaw and roll are one turn: all goes to yaw.
    float sinPitch = std::clamp(-m[2].y, -1.0f, 1.0f);
    float pitch = std::asin(sinPitch), yaw = 0, roll = 0;
    if (std::abs(sinPitch) < 0.99999f) {
        // Both arguments carry the same factor, the cosine of the pitch, which atan2 cancels. Near
        // 90 degrees it vanishes, hence the other branch.
        yaw = std::atan2(m[2].x, m[2].z);
        roll = std::atan2(m[0].y, m[1].y);
    } else {
        yaw = std::atan2(-m[0].z, m[0].x);
    }
    // asin gives a pitch from -90 to 90, so a pitch of -30 comes back as 330.
    return {To360(pitch * degreesPerRadian), To360(yaw * degreesPerRadian), To360(roll * degreesPerRadian)};
}

Quat LookRotation(Vec3 direction, Vec3 up) {
    Vec3 z = Normalized(direction);
    if (z == Vec3(0)) return noRotation;
    Vec3 x = Normalized(glm::cross(up, z));
    // When up is zero or parallel to the direction, another axis replaces it: forward for a steep
    // direction, otherwise world up, so the cross product can't vanish.
    if (x == Vec3(0)) x = Normalized(glm::cross(std::abs(z.y) > 0.9f ? forwardAxis : upAxis, z));
    // The columns are where right, up and forward end up. The middle one needs no normalizing, as
    // z and x are perpendicular unit vectors.
    return glm::quat_cast(glm::mat3(x, glm::cross(z, x), z));
}

Quat Normalized(Quat rotation) {
    float length = glm::length(rotation);
    return length > 1e-6f ? rotation / length : noRotation;
}

float Angle(Quat from, Quat to) {
    // A quaternion and its negative are the same rotation, so the sign of the dot product is
    // dropped.
    float dot = std::min(std::abs(glm::dot(Normalized(from), Normalized(to))), 1.0f);
    // The dot product is the cosine of half the angle, hence the doubling. Close to 1 acos loses
    // precision, so differences below about 0.16 degrees count as 0.
    return dot > 0.999999f ? 0.0f : 2.0f * std::acos(dot) * degreesPerRadian;
}

Quat Slerp(Quat a, Quat b, float t) { return glm::slerp(Normalized(a), Normalized(b), std::clamp(t, 0.0f, 1.0f)); }

Quat RotateTowards(Quat from, Quat to, float maxDegrees) {
    float angle = Angle(from, to);
    // For a non-negative limit, equal rotations return here before the division by a zero angle.
    // With 90 degrees to go and a limit of 30, t is a third.
    return angle <= maxDegrees ? to : Slerp(from, to, maxDegrees / angle);
}

int32_t ToInt(double value) { return Saturated<int32_t>(value); }
int64_t ToLong(double value) { return Saturated<int64_t>(value); }
// nearbyint follows the current rounding mode, by default to even: 2.5 gives 2 and 3.5 gives 4.
int32_t RoundToInt(double value) { return Saturated<int32_t>(std::nearbyint(value)); }

}  // namespace engine
