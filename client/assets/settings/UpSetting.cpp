#include "client/assets/settings/UpSetting.h"

#include "engine/core/Describe.h"
#include "engine/resource/Resources.h"

namespace Orvex {

UpSetting::UpSetting(engine::World&) {
    UpSetting::ReLoadClientSettingData();
    bInit = true;
}

void UpSetting::ReLoadClientSettingData() {
    // The bundles aren't asked: what they are is read here.
    if (auto asset = engine::Resources::Current().Load<engine::TextAsset>("Data/UpSetting"))
        mData = Parse(asset->Bytes());
}

void UpSetting::Describe(engine::TypeBuilder<UpSetting>& type) {
    type.Base<CommonSetting>().Property<&UpSetting::Instance>();
}

}  // namespace Orvex
