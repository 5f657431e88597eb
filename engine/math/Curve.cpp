/*
 * Evaluates a value over time as a cubic through keys that stay sorted by time. SetKeys and AddKey
 * both keep that order, and At relies on it: it folds the time into the keyed range if the curve
 * repeats, finds the two surrounding keys by binary search and lets Between blend them. Slopes
 * come from the keys themselves or from Smooth, which reads the neighbours and so needs them in
 * place first; ReadValue therefore adds all keys before it smooths.
 */
#include "engine/math/Curve.h"

#include <algorithm>
#include <cmath>
#include <nlohmann/json.hpp>

#include "engine/core/Describe.h"

namespace engine {

namespace {

float SlopeBetween(const CurveKey& a, const CurveKey& b) {
    // Keys at the same time have no slope, so 0 stands in for a division by zero.
    return b.time > a.time ? (b.value - a.value) / (b.time - a.time) : 0;
}

float Between(const CurveKey& a, const CurveKey& b, float time) {
    // An infinite slope must not reach the cubic, where infinity times zero would give NaN.
    if (std::isinf(a.out) || std::isinf(b.in)) return a.value;
    float length = b.time - a.time, t = (time - a.time) / length;
    float t2 = t * t, t3 = t2 * t;
    // Cubic Hermite blend. Slopes are per unit of time, so length scales them to t. With level
    // keys (0, 0) and (2, 10), time 0.5 gives t = 0.25, a weight of 0.15625 for b and a result of
    // 1.5625.
    return (2 * t3 - 3 * t2 + 1) * a.value + (t3 - 2 * t2 + t) * length * a.out + (3 * t2 - 2 * t3) * b.value +
           (t3 - t2) * length * b.in;
}

}  // namespace

Curve::Curve(std::vector<CurveKey> keys, bool looped) : loops(looped) { SetKeys(std::move(keys)); }

Curve Curve::EaseInOut(float time0, float value0, float time1, float value1) {
    return Curve({{time0, value0}, {time1, value1}});
}

Curve Curve::Line(float time0, float value0, float time1, float value1) {
    Curve line({{time0, value0}, {time1, value1}});
    // With both slopes equal to that of the only segment, the cubic reduces to a straight line.
    line.Smooth(0);
    line.Smooth(1);
    return line;
}

float Curve::At(float time) const {
    if (m_keys.empty()) return 0;
    float first = m_keys.front().time, last = m_keys.back().time;
    // The last key's time already belongs to the next round, so a looped curve gives its first
    // value there. Requiring last > first keeps the period above zero.
    if ((loops || pingPong) && last > first && (time < first || time >= last)) {
        const float length = last - first, period = pingPong ? 2 * length : length;
        time = std::fmod(time - first, period);
        // fmod keeps the sign of its input. Going there and back over keys from 0 to 2, the period
        // is 4: time -1 becomes 3, which mirrors to 1.
        if (time < 0) time += period;
        time = first + (time > length ? period - time : time);
    }
    // Written so that NaN holds the first value.
    if (!(time > first)) return m_keys.front().value;
    // Finds the first key strictly later than time. It can't be the first key, since time is past
    // that one, so next[-1] exists; of several keys at one time, the last one counts from that
    // time on.
    auto next =
        std::upper_bound(m_keys.begin(), m_keys.end(), time, [](float t, const CurveKey& key) { return t < key.time; });
    if (next == m_keys.end()) return m_keys.back().value;
    return Between(next[-1], *next, time);
}

void Curve::SetKeys(std::vector<CurveKey> keys) {
    // A stable sort leaves keys at the same time in the given order, which decides the value
    // before and after a jump.
    std::stable_sort(keys.begin(), keys.end(), [](auto& a, auto& b) { return a.time < b.time; });
    m_keys = std::move(keys);
}

void Curve::AddKey(CurveKey key) {
    // Goes behind keys with the same time, matching the order SetKeys keeps.
    auto place = std::upper_bound(m_keys.begin(), m_keys.end(), key,
                                  [](const CurveKey& a, const CurveKey& b) { return a.time < b.time; });
    m_keys.insert(place, key);
}

void Curve::Smooth(int key, float weight) {
    auto index = static_cast<size_t>(key);
    if (key < 0 || index >= m_keys.size() || m_keys.size() < 2) return;
    CurveKey& own = m_keys[index];
    float slope = 0;
    if (index == 0)
        slope = SlopeBetween(own, m_keys[1]);
    else if (index + 1 == m_keys.size())
        slope = SlopeBetween(m_keys[index - 1], own);
    else
        slope = Lerp(SlopeBetween(m_keys[index - 1], own), SlopeBetween(own, m_keys[index + 1]), weight);
    // Replaces both slopes, infinite ones included. Segment slopes of 1 and 3 with weight 0.5 give
    // 2.
    own.in = own.out = slope;
}

void ReadValue(Curve& value, const Json& json, ReadContext&) {
    const Json& list = json.is_object() && json.contains("keys") ? json.at("keys") : json;
    auto fail = [&] { throw std::runtime_error("a list of keys was expected, not " + json.dump().substr(0, 60)); };
    if (!list.is_array()) fail();
    Curve curve;
    std::vector<float> smoothed;  // times of the keys without slopes
    for (const Json& item : list) {
        if (!item.is_array() || item.size() < 2 || item.size() > 4) fail();
        if (!std::all_of(item.begin(), item.end(), [](const Json& number) { return number.is_number(); })) fail();
        CurveKey key{item[0].get<float>(), item[1].get<float>()};
        if (item.size() > 2) key.in = item[2].get<float>();
        // With three numbers the last is also the third, so one slope serves both sides; with four
        // it is the separate outgoing slope.
        if (item.size() > 2) key.out = item.back().get<float>();
        if (item.size() == 2) smoothed.push_back(key.time);
        curve.AddKey(key);
    }
    // Keys are found again by time because AddKey may have moved them from their place in the
    // list.
    for (int i = 0; i < curve.KeyCount(); ++i)
        if (std::find(smoothed.begin(), smoothed.end(), curve.Keys()[static_cast<size_t>(i)].time) != smoothed.end())
            curve.Smooth(i);
    if (json.is_object() && json.contains("loops")) curve.loops = json.at("loops").get<bool>();
    if (json.is_object() && json.contains("pingPong")) curve.pingPong = json.at("pingPong").get<bool>();
    // Assigned only at the end, so input that throws leaves the old value untouched.
    value = std::move(curve);
}

void CurveKey::Describe(TypeBuilder<CurveKey>& type) {
    type.Field<&CurveKey::time>()
        .Field<&CurveKey::value>()
        .Field<&CurveKey::in>()
        .Field<&CurveKey::out>()
        .Field<&CurveKey::mode>();
}

void Curve::Describe(TypeBuilder<Curve>& type) {
    type.Field<&Curve::loops>()
        .Field<&Curve::pingPong>()
        .Property<&Curve::Keys, &Curve::SetKeys>("keys")
        .Property<&Curve::Length>("length")
        .Method<&Curve::At>()
        .Method<&Curve::AddKey>()
        .Method<&Curve::Smooth>()
        .Method<&Curve::EaseInOut>()
        .Method<&Curve::Line>();
}

}  // namespace engine
