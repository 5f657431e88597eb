#include "client/world/effects/MaterialQuality.h"

#include "client/config/QualitySetting.h"
#include "client/core/CoreEntry.h"
#include "engine/core/Describe.h"

namespace Orvex {

void MaterialQuality::OnCreated() {
    if (!theRnd) theRnd = Owner().Get<engine::Renderer>();
    Capture();
    CoreEntry::gEventMgr()->AddListener(GE_CC_GameGraphicSetting, EventFunction::Of<&MaterialQuality::OnChange>(this),
                                        false);
}
void MaterialQuality::OnDestroyed() {
    if (auto events = CoreEntry::gEventMgr())
        events->RemoveListener(GE_CC_GameGraphicSetting, EventFunction::Of<&MaterialQuality::OnChange>(this));
}

void MaterialQuality::Capture() {
    if (theRnd) originList = theRnd->Materials();
}

void MaterialQuality::Set() {
    if (theRnd && !mats.empty()) theRnd->SetMaterials(QualitySetting::IsLowQuality() ? mats : originList);
}

void MaterialQuality::Describe(engine::TypeBuilder<MaterialQuality>& type) {
    type.Field<&MaterialQuality::theRnd>().Field<&MaterialQuality::mats>();
}

}  // namespace Orvex
