#pragma once

#include <vector>

#include "engine/core/Type.h"
#include "engine/core/Values.h"

namespace engine {

struct CurveKey {
    float time = 0, value = 0;
    float in = 0, out = 0;  // slopes before and after the key; an infinite one holds the earlier key's value
    int mode = 0;           // how an editor keeps the slopes; not read here

    bool operator==(const CurveKey&) const = default;
    static void Describe(TypeBuilder<CurveKey>& type);
};

/// A value over time through keys, smooth between them. Before the first and after the last key it holds their values
/// or, when looped, starts over or, going there and back, runs backwards every other time. Without keys it is 0.
///
/// In scene files a list of keys [time, value], [time, value, slope] or [time, value, in, out], or
/// {"keys": [...], "loops": true} or, there and back, {"keys": [...], "pingPong": true}; slopes left out are smoothed.
class Curve {
public:
    Curve() = default;
    Curve(std::vector<CurveKey> keys, bool looped = false);
    /// From the first to the second point, level at both or straight.
    static Curve EaseInOut(float time0, float value0, float time1, float value1);
    static Curve Line(float time0, float value0, float time1, float value1);

    float At(float time) const;

    const std::vector<CurveKey>& Keys() const { return m_keys; }
    /// Sorted by time.
    void SetKeys(std::vector<CurveKey> keys);
    void AddKey(CurveKey key);
    int KeyCount() const { return static_cast<int>(m_keys.size()); }
    /// Time of the last key; 0 without keys.
    float Length() const { return m_keys.empty() ? 0 : m_keys.back().time; }
    /// Gives the key one slope, between those to its neighbours: weight 0 takes the earlier one, 1 the later one.
    void Smooth(int key, float weight = 0.5f);

    bool loops = false;
    bool pingPong = false;

    bool operator==(const Curve&) const = default;
    static void Describe(TypeBuilder<Curve>& type);

private:
    std::vector<CurveKey> m_keys;
};

void ReadValue(Curve& value, const Json& json, ReadContext&);

}  // namespace engine
