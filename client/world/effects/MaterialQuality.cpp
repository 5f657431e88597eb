/*
 * Switches a renderer between its own materials and a set for low quality. Creation records the
 * renderer's materials and enters the component in a static list; enabling it, or a change of
 * quality, then puts one of the two sets on.
 */
#include "client/world/effects/MaterialQuality.h"

#include "client/features/settings/QualitySetting.h"
#include "engine/core/Describe.h"

namespace Orvex {

void MaterialQuality::OnCreated() {
    if (!theRnd) theRnd = Owner().Get<engine::Renderer>();
    Capture();
    list.emplace_back(this);
}

void MaterialQuality::Capture() {
    // Call it only while the renderer carries its own materials. With mats on it, those would be
    // recorded as the originals and Set could not bring the real ones back.
    if (theRnd) originList = theRnd->Materials();
}

void MaterialQuality::Set() {
    if (theRnd && !mats.empty()) theRnd->SetMaterials(QualitySetting::IsLowQuality() ? mats : originList);
}

void MaterialQuality::OnChange() {
    for (const auto& surface : list)
        if (surface) surface->Set();
    std::erase(list, nullptr);
}

void MaterialQuality::OnDestroyed() {
    std::erase_if(list, [this](const auto& one) { return !one || one == this; });
}

void MaterialQuality::Describe(engine::TypeBuilder<MaterialQuality>& type) {
    type.Field<&MaterialQuality::theRnd>().Field<&MaterialQuality::mats>();
}

}  // namespace Orvex
