#pragma once

#include "client/assets/settings/CommonSetting.h"

namespace Orvex {

/// What is fixed for a build: addresses, versions, the kind of login. Ships inside the application, as
/// "Data/UpSetting", so that it is at hand before any asset has been downloaded.
class UpSetting final : public CommonSetting {
public:
    /// Loaded at first use.
    static UpSetting& Instance() { return engine::World::Current().Module<UpSetting>(); }

    explicit UpSetting(engine::World&);
    /// Raises nothing.
    void ReLoadClientSettingData() override;
    /// For this run alone.
    void Set(const std::string& key, std::string value) { mData[key] = std::move(value); }

    static void Describe(engine::TypeBuilder<UpSetting>& type);
};

}  // namespace Orvex
