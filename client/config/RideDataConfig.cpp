/*
 * Looks up mounts, trying the skin table when an id has no mount row, and follows a mount's model
 * number to its resource path.
 */
#include "client/config/RideDataConfig.h"

#include "client/config/ConfigDataMgr.h"

namespace Orvex {

ConfigRow RideDataConfig::RideOrSkin(int id) {
    ConfigRow ride = GetRideConfig(id);
    return ride ? ride : m_CacheHorseSkinFunc.Raw(id);
}

std::string RideDataConfig::GetRideSkin(int id, bool bShowUI) {
    ConfigRow ride = RideOrSkin(id);
    if (!ride) return {};
    // One profession's model stands for all.
    int model = ride.Get<int>(bShowUI ? "modelui3" : "model3");
    return ConfigDataMgr::Instance().Common().GetModelConfig(model).Get<std::string>(bShowUI ? "sklui" : "skl");
}

float RideDataConfig::AutoMountDistance() {
    auto* environment = engine::lua::Environment::Current();
    // Returns before anything is cached, so a later call can still read the distance once an
    // environment exists.
    if (!environment) return 0;
    if (m_AutoMountDistance < 0) {
        const ConfigRow distance(environment->Find("ConfigData.ConstsConfig.NameToValue.mountDistance"));
        m_AutoMountDistance = static_cast<float>(distance.Get<int>("val1"));
    }
    return m_AutoMountDistance;
}

}  // namespace Orvex
