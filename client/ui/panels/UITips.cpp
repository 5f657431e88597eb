/*
 * Passes messages on to script functions of the table "Common", looked up by name in each call. No
 * state is kept here; texts and callbacks go straight through as arguments.
 */
#include "client/ui/panels/UITips.h"

#include "client/world/MapMgr.h"
#include "engine/lua/Script.h"

namespace Orvex {

using engine::lua::LuaFunction;
using std::string;

void UITips::ShowTips(const string& msg) { LuaFunction<void(string)>("Common.ShowTips")(msg); }

void UITips::ShowNotice(const string& msg) { LuaFunction<void(string)>("Common.ShowNotice")(msg); }

void UITips::ShowTipsDialog(const string& title, const string& desc, const string& okText, Action okFunc,
                            const string& cancelText, Action cancelFunc) {
    // The script takes both actions before both button texts, unlike this method's own order. The
    // two texts have the same type, so swapping them would compile and merely mislabel the
    // buttons.
    LuaFunction<void(string, string, Action, Action, string, string)>("Common.ShowTipDlg")(
        title, desc, okFunc, cancelFunc, okText, cancelText);
}

void UITips::ShowTipSinginDlg(const string& title, const string& desc, Action okFunc) {
    LuaFunction<void(string, string, Action)>("Common.ShowTipSinginDlg")(title, desc, okFunc);
}

void UITips::ShowSliderProgress(const string& title, int time, Action callback) {
    LuaFunction<void(string, int, Action)>("Common.ShowSliderProgress")(title, time, callback);
}

void UITips::ShowUnHeroModelShow() { LuaFunction<void()>("Common.TipHeroModelShow")(); }

// The listed map types are those before the player is in a map. Any other type, also one added
// later, reaches the script.
void UITips::ReconnectSwitchLine() {
    switch (MapMgr::Instance().CurMapType) {
        case MapMgr::Map_None:
        case MapMgr::Map_Login:
        case MapMgr::Map_SelectRole:
            break;
        default:
            LuaFunction<void()>("Common.ReconnectSwitchLine")();
    }
}

}  // namespace Orvex
