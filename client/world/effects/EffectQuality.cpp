/*
 * Switches parts of effects on and off by the picture setting. A component applies the setting
 * whenever it is enabled, and stays in a static list from creation to destruction, through which a
 * change of the setting reaches it.
 */
#include "client/world/effects/EffectQuality.h"

#include "client/features/settings/SettingMgr.h"
#include "engine/core/Describe.h"
#include "engine/render/LineRenderer.h"

namespace Orvex {

void EffectQuality::Apply() {
    const int level = SettingMgr::Instance().PicSetting();
    // Goes over a copy, as SetActive can run code of other components that changes the vector or
    // destroys the part; hence the second test of part below.
    for (const auto& part : std::vector(LowObjs)) {
        if (!part) continue;
        // Level 1 hides both lists, 2 shows LowObjs alone, 3 shows both.
        part->SetActive(level > 1);
        if (auto* trail = part ? part->Get<engine::TrailRenderer>() : nullptr) trail->SetEnabled(level > 1);
    }
    for (const auto& part : std::vector(MidObjs))
        if (part) part->SetActive(level > 2);
}

void EffectQuality::OnChange() {
    // What becomes visible may bring more of them.
    for (size_t i = 0; i < list.size(); ++i)
        if (const auto effect = list[i]) effect->Apply();
    // Only after the loop, since erasing within it would shift the indices.
    std::erase(list, nullptr);
}

void EffectQuality::OnDestroyed() {
    std::erase_if(list, [this](const auto& one) { return !one || one == this; });
}

void EffectQuality::Describe(engine::TypeBuilder<EffectQuality>& type) {
    type.Field<&EffectQuality::LowObjs>().Field<&EffectQuality::MidObjs>();
}

}  // namespace Orvex
