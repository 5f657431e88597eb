/*
 * Keeps a list of callbacks for each event name and calls them in the order of registration. The
 * sender fills the argument slots with SetArg before SendEvent, and the callbacks read them with
 * GetArg. Sending doesn't clear the slots, so a value stays until it is set again.
 */
#include "client/ui/input/UIEventMgr.h"

#include <algorithm>

#include "client/core/LogMgr.h"
#include "engine/core/Describe.h"
#include "engine/lua/Stack.h"

namespace Orvex {

void UIEventMgr::RegisterEvent(const std::string& sEvtName, const UIOnEvent& onEvent) {
    auto& callbacks = g_UIOnEventDict[sEvtName];
    if (std::find(callbacks.begin(), callbacks.end(), onEvent) == callbacks.end()) callbacks.push_back(onEvent);
}

void UIEventMgr::UnRegisterEvent(const std::string& sEvtName, const UIOnEvent& onEvent) {
    auto found = g_UIOnEventDict.find(sEvtName);
    if (found == g_UIOnEventDict.end()) return;
    std::erase(found->second, onEvent);
    // A name without callbacks leaves no empty list behind.
    if (found->second.empty()) g_UIOnEventDict.erase(found);
}

void UIEventMgr::SendEvent(const std::string& sEvtName) {
    for (size_t i = 0;; ++i) {
        // Callbacks may come and go meanwhile.
        auto found = g_UIOnEventDict.find(sEvtName);
        if (found == g_UIOnEventDict.end() || i >= found->second.size()) return;
        // A copy, because the callback may unregister itself and so free the list that holds it.
        const UIOnEvent callback = found->second[i];
        if (callback.IsGone()) continue;
        // Set again before each callback, since the one before may have sent another event and
        // changed the name.
        static_cast<std::string&>(g_strEvent) = sEvtName;
        try {
            callback();
        } catch (const std::exception& error) {
            LogMgr::LogError("{0}", error.what());
        }
    }
}

engine::Any& UIEventMgr::Slot(UIEventParam key) {
    std::array<engine::Any, 5>& slots = g_argDict;
    // A negative key turns into a huge index, so the one comparison catches both ends.
    const auto index = static_cast<size_t>(key);
    if (index >= slots.size()) throw engine::lua::BadValue("there is no slot " + std::to_string(static_cast<int>(key)));
    return slots[index];
}

engine::Any UIEventMgr::GetArg(UIEventParam key) {
    const engine::Any& value = Slot(key);
    return value ? value : engine::Any("null");
}

void UIEventMgr::Describe(engine::TypeBuilder<UIEventMgr>& type) {
    type.Method<&UIEventMgr::RegisterEvent>()
        .Method<&UIEventMgr::UnRegisterEvent>()
        .Method<&UIEventMgr::SendEvent>()
        .Method<&UIEventMgr::SetArg>()
        .Method<&UIEventMgr::GetArg>()
        .Property<&UIEventMgr::sEvent>();
}

}  // namespace Orvex
