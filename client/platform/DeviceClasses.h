#pragma once

/// The classes on the device's side that `engine::PlatformBridge` reaches by name.
namespace Orvex {

inline constexpr const char *deviceClass = "com.Tessarin.Quillfox.MiddleCS", *restartClass = "com.Mardell.tools.helper",
                            *configClass = "com.Mardell.tools.Config",
                            *permissionClass = "com.Orvex.permission.DynamicPermission",
                            *analyticsClass = "com.Mardell.firebase.FBAnalyticsTools";

}  // namespace Orvex
