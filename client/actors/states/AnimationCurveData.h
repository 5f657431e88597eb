#pragma once

#include <string>
#include <vector>

#include "engine/core/Component.h"
#include "engine/math/Curve.h"

namespace Orvex {

/// Where a hit clip carries its body, relative to where it began.
struct CurveData {
    std::string strAnimationName;
    engine::Curve x, y, z;
    int keyIndex = 0;  // above 0: up to that key the way keeps its length, whatever the distance

    static void Describe(engine::TypeBuilder<CurveData>& type);
};

/// The curves of a model's clips; part of its template.
class AnimationCurveData final : public engine::Component {
public:
    /// Null without such a clip.
    const CurveData* GetCurveData(const std::string& name) const;
    /// Unless there is one of that name.
    void AddCurveData(CurveData data);
    void Clear() { m_listCurveData.clear(); }

    std::vector<CurveData> m_listCurveData;

    static void Describe(engine::TypeBuilder<AnimationCurveData>& type);
};

}  // namespace Orvex
