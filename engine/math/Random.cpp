/*
 * Draws numbers from one generator per thread, and RandomInSphere builds its points from
 * RandomFloat.
 */
#include "engine/math/Random.h"

#include <random>

namespace engine {

namespace {

std::mt19937& Generator() {
    thread_local std::mt19937 generator(std::random_device{}());
    return generator;
}

}  // namespace

int RandomInt(int from, int to) {
    return to <= from ? from : std::uniform_int_distribution<int>(from, to - 1)(Generator());
}

float RandomFloat(float from, float to) {
    // Not the library's distribution, which wants from <= to.
    float part = std::uniform_real_distribution<float>(0, 1)(Generator());
    return from + (to - from) * part;
}

Vec3 RandomInSphere() {
    Vec3 point{0};
    // A point outside the sphere is thrown away, not scaled back, so the points stay evenly
    // spread; about half of the draws are kept.
    do {
        point = {RandomFloat(-1, 1), RandomFloat(-1, 1), RandomFloat(-1, 1)};
    } while (glm::dot(point, point) > 1);
    return point;
}

}  // namespace engine
