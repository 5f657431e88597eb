#pragma once

#include <string>

#include "engine/core/Callback.h"

namespace Orvex {

/// Messages to the player, shown by the scripts. Without a script to show one nothing happens.
class UITips {
public:
    using Action = engine::Callback<void()>;

    static void ShowTips(const std::string& msg);
    static void ShowNotice(const std::string& msg);
    static void ShowTipsDialog(const std::string& title, const std::string& desc, const std::string& okText,
                               Action okFunc, const std::string& cancelText, Action cancelFunc);
    static void ShowTipSinginDlg(const std::string& title, const std::string& desc, Action okFunc);
    /// `time` in milliseconds.
    static void ShowSliderProgress(const std::string& title, int time, Action callback);
    static void ShowUnHeroModelShow();
    /// Only while the player is in a map.
    static void ReconnectSwitchLine();
};

}  // namespace Orvex
