/*
 * Turns a text asset of "key=value" lines into a map and answers typed lookups from it. Loading
 * replaces the whole map at once, and each later reload raises a change event for listeners. The
 * numeric getters parse the stored text anew at every call.
 */
#include "client/config/CommonSetting.h"

#include "client/assets/bundle/ABMgr.h"
#include "client/config/ParseNumber.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/core/tools/CommonTools.h"
#include "engine/core/Describe.h"

namespace Orvex {

CommonSetting::CommonSetting(engine::World&) {
    CommonSetting::ReLoadClientSettingData();
    // Set only after the first load, so that construction raises no change event.
    bInit = true;
}

void CommonSetting::ReLoadClientSettingData() {
    // When the asset can't be loaded, the earlier settings stay, though a reload still raises the
    // event.
    if (auto asset = ABMgr::Instance().Load<engine::TextAsset>("Data/CommonSetting")) mData = Parse(asset->Bytes());
    if (!bInit) return;
    if (auto events = CoreEntry::gEventMgr()) events->TriggerEvent(GE_MSG_CLIENTSETTINGS_CHANGE, EventParameter::Get());
}

CommonSetting::Data CommonSetting::Parse(engine::Bytes bytes) {
    bytes = CommonTools::TextDecode(std::move(bytes));
    Data data;
    std::string_view rest = engine::AsText(bytes);
    while (true) {
        while (!rest.empty() && static_cast<uint8_t>(rest.front()) < 0x20) rest.remove_prefix(1);
        if (rest.empty()) return data;
        std::string_view line = rest.substr(0, rest.find_first_of("\r\n"));
        rest.remove_prefix(line.size());
        size_t cut = line.find('=');
        // Without a '=' cut is npos, so this also drops such lines. "a=" has size 2 and cut 1 and
        // is skipped too: a key with an empty value counts as absent.
        if (line.starts_with("//") || cut == 0 || cut >= line.size() - 1) continue;
        std::string value(Trimmed(line.substr(cut + 1)));
        // Turns a written backslash and n into a real line break; ++at then steps past it.
        for (size_t at = 0; (at = value.find("\\n", at)) != std::string::npos; ++at) value.replace(at, 2, "\n");
        data[std::string(Trimmed(line.substr(0, cut)))] = std::move(value);
    }
}

std::optional<std::string> CommonSetting::ValueOf(const std::string& key) const {
    auto found = mData.find(key);
    return found == mData.end() ? std::nullopt : std::optional(found->second);
}

int CommonSetting::IntOr(const std::string& key, int builtIn) const {
    auto text = ValueOf(key);
    // The built-in value serves only an absent key. Text that is no number gives 0.
    return text ? ParseNumber<int32_t>(*text).value_or(0) : builtIn;
}

float CommonSetting::FloatOr(const std::string& key, float builtIn) const {
    auto text = ValueOf(key);
    return text ? ParseNumber<float>(*text).value_or(0) : builtIn;
}

void CommonSetting::Describe(engine::TypeBuilder<CommonSetting>& type) {
    type.Name("Orvex.CommonSetting")
        .Property<&CommonSetting::Instance>("Instance")
        .Method<&CommonSetting::ReLoadClientSettingData>("ReLoadClientSettingData")
        .Method<&CommonSetting::GetBoolValue>("GetBoolValue")
        .Method<&CommonSetting::GetIntValue>("GetIntValue")
        .Method<&CommonSetting::GetFloatValue>("GetFloatValue")
        .Method<&CommonSetting::ValueOf>("GetStringValue");
}

}  // namespace Orvex
