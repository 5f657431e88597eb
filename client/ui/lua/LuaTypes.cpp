/*
 * Registers the tween types first, then the script manager, the behaviour and its injections.
 */
#include "client/ui/lua/LuaTypes.h"

#include "client/ui/lua/LuaBehaviour.h"
#include "client/ui/lua/LuaMgr.h"
#include "engine/tween/Tween.h"

namespace Orvex {

void RegisterLuaTypes() {
    engine::RegisterTweenTypes();
    engine::RegisterTypes<LuaMgr, LuaBehaviour, InjectionObj>();
}

}  // namespace Orvex
