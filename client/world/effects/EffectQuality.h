#pragma once

#include <vector>

#include "engine/core/SceneObject.h"

namespace Orvex {

/// Shows parts of an effect only when the picture quality allows them.
class EffectQuality final : public engine::Component {
public:
    using Objects = std::vector<engine::Ref<engine::SceneObject>>;

    Objects LowObjs;  // not at the low quality
    Objects MidObjs;  // at the high quality alone

    /// All that there are follow the quality as it is now.
    static void OnChange();

    void OnCreated() override { list.emplace_back(this); }
    void OnEnabled() override { Apply(); }
    void OnDestroyed() override;
    static void Describe(engine::TypeBuilder<EffectQuality>& type);

private:
    void Apply();

    inline static std::vector<engine::Ref<EffectQuality>> list;
};

}  // namespace Orvex
