#include "client/assets/settings/CommonSetting.h"

#include "client/assets/bundle/ABMgr.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/core/ParseNumber.h"
#include "client/core/tools/CommonTools.h"
#include "engine/core/Describe.h"
#include "engine/text/Words.h"

namespace Orvex {

CommonSetting::CommonSetting(engine::World&) {
    CommonSetting::ReLoadClientSettingData();
    bInit = true;
}

void CommonSetting::ReLoadClientSettingData() {
    if (auto asset = ABMgr::Instance().Load<engine::TextAsset>("Data/CommonSetting")) mData = Parse(asset->Bytes());
    if (!bInit) return;
    Raise(GE_MSG_CLIENTSETTINGS_CHANGE, EventParameter::Get());
}

CommonSetting::Data CommonSetting::Parse(engine::Bytes bytes) {
    bytes = CommonTools::TextDecode(std::move(bytes));
    Data data;
    for (auto& [key, value] : engine::ReadPairs(engine::AsText(bytes))) data[key] = std::move(value);
    return data;
}

std::optional<std::string> CommonSetting::ValueOf(const std::string& key) const {
    auto found = mData.find(key);
    return found == mData.end() ? std::nullopt : std::optional(found->second);
}

int CommonSetting::IntOr(const std::string& key, int builtIn) const {
    auto text = ValueOf(key);
    return text ? ParseNumber<int32_t>(*text).value_or(0) : builtIn;
}

float CommonSetting::FloatOr(const std::string& key, float builtIn) const {
    auto text = ValueOf(key);
    return text ? ParseNumber<float>(*text).value_or(0) : builtIn;
}

void CommonSetting::Describe(engine::TypeBuilder<CommonSetting>& type) {
    type.Property<&CommonSetting::Instance>()
        .Method<&CommonSetting::ReLoadClientSettingData>()
        .Method<&CommonSetting::GetBoolValue>()
        .Method<&CommonSetting::GetIntValue>()
        .Method<&CommonSetting::GetFloatValue>()
        .Method<&CommonSetting::ValueOf>("GetStringValue");
}

}  // namespace Orvex
