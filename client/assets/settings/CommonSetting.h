#pragma once

#include <map>
#include <optional>
#include <string>

#include "engine/core/World.h"
#include "engine/io/Bytes.h"

namespace Orvex {

/// The client's options out of the text asset "Data/CommonSetting", a "key = value" a line; "//" begins a comment.
class CommonSetting : public engine::WorldModule {
public:
    /// Loaded at first use.
    static CommonSetting& Instance() { return engine::World::Current().Module<CommonSetting>(); }

    explicit CommonSetting(engine::World&);
    CommonSetting(const CommonSetting&) = delete;
    CommonSetting& operator=(const CommonSetting&) = delete;

    /// Without the asset the old values stay. Raises GE_MSG_CLIENTSETTINGS_CHANGE, but for the first load.
    virtual void ReLoadClientSettingData();

    /// True only for a whole number other than 0: the word "true" is false.
    bool GetBoolValue(const std::string& key) const { return IntOr(key, 0) != 0; }
    /// -1 for a missing key, 0 for what is no whole number.
    int GetIntValue(const std::string& key) const { return IntOr(key, -1); }
    /// -1 for a missing key, 0 for what is no number.
    float GetFloatValue(const std::string& key) const { return FloatOr(key, -1); }
    /// Empty for a missing key; scripts get nil.
    std::string GetStringValue(const std::string& key) const { return ValueOf(key).value_or(""); }

    // The same for readers with a value of their own for a missing key.
    int IntOr(const std::string& key, int builtIn) const;
    float FloatOr(const std::string& key, float builtIn) const;
    bool BoolOr(const std::string& key, bool builtIn) const { return IntOr(key, builtIn) != 0; }

    static void Describe(engine::TypeBuilder<CommonSetting>& type);

protected:
    using Data = std::map<std::string, std::string>;

    CommonSetting() = default;
    /// Later lines replace earlier ones of the same key; a line that is no pair is skipped.
    static Data Parse(engine::Bytes bytes);

    bool bInit = false;
    Data mData;

private:
    std::optional<std::string> ValueOf(const std::string& key) const;
};

}  // namespace Orvex
