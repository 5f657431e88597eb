#pragma once

#include <string>

#include "engine/core/WorldValue.h"

namespace Orvex {

/// Reports to the device's analytics class. But for Init nobody asks whether that was started.
class FirebaseEvent {
public:
    using Text = const std::string&;

    /// Once a run.
    static void Init();
    static void SignUp(Text type);
    static void Login(Text type);
    static void CustomEvent(Text eventName);
    static void TutorialBegin();
    static void TutorialComplete();
    static void Levelup(Text roleId, int level);
    static void PaySuccess(float value, Text currencyName, Text currency);
    static void PayTotal(Text eventName, float value, Text currencyName, Text currency);
    static void Spend(Text itemName, float value, Text currencyName, Text currency);
    static void PayFirst(Text eventName);

    /// "guest" for 4 and so on; empty for an unknown kind of account.
    static std::string GetLoginTypeName(int curLoginType);

private:
    inline static engine::WorldValue<bool> isInit = false;
};

}  // namespace Orvex
