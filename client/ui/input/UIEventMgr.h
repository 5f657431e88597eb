#pragma once

#include <array>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/core/Any.h"
#include "engine/core/Delegate.h"
#include "engine/core/WorldValue.h"

namespace Orvex {

enum class UIEventParam : int { Param1, Param2, Param3, Param4, Param5 };

/// Short notices between widgets that don't know each other, by name. Arguments travel in five slots that all share:
/// set those that the notice needs, then send it.
class UIEventMgr {
public:
    using UIOnEvent = engine::Delegate<void()>;

    /// Once for each callback.
    static void RegisterEvent(const std::string& sEvtName, const UIOnEvent& onEvent);
    static void UnRegisterEvent(const std::string& sEvtName, const UIOnEvent& onEvent);
    /// One that fails stops no other.
    static void SendEvent(const std::string& sEvtName);
    /// The last one that was sent.
    static const std::string& sEvent() { return g_strEvent; }

    static void SetArg(UIEventParam key, engine::Any value) { Slot(key) = std::move(value); }
    /// The text "null" when it was never set.
    static engine::Any GetArg(UIEventParam key);

    static void Describe(engine::TypeBuilder<UIEventMgr>& type);

private:
    static engine::Any& Slot(UIEventParam key);

    using Callbacks = std::unordered_map<std::string, std::vector<UIOnEvent>>;
    inline static engine::WorldValue<Callbacks> g_UIOnEventDict;
    inline static engine::WorldValue<std::string> g_strEvent;
    inline static engine::WorldValue<std::array<engine::Any, 5>> g_argDict;
};

}  // namespace Orvex
