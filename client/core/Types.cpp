/*
 * Enters the engine's and the client's types into the engine's type registration, in one call. The
 * engine's groups go first, the client's own follow: one list of types named directly, then the
 * net, config, script and asset groups, each through a function of its own.
 */
#include "client/actors/spawn/ActorLoader.h"
#include "client/actors/spawn/RoleMgr.h"
#include "client/assets/AssetTypes.h"
#include "client/config/ConfigTypes.h"
#include "client/core/ArborSystem.h"
#include "client/core/CoreEntry.h"
#include "client/core/CurrencyType.h"
#include "client/core/EventMgr.h"
#include "client/core/GameActionMgr.h"
#include "client/core/GameFunction.h"
#include "client/core/GameInitEntry.h"
#include "client/core/MainHandler.h"
#include "client/core/MonoHelper.h"
#include "client/core/Program.h"
#include "client/core/tools/BaseTool.h"
#include "client/core/tools/CommonTools.h"
#include "client/net/NetTypes.h"
#include "client/ui/lua/LuaInit.h"
#include "client/ui/lua/LuaTypes.h"
#include "client/ui/widgets/InitOnStart.h"
#include "client/ui/widgets/ItemCfg.h"
#include "client/ui/widgets/UISortingOrder.h"
#include "client/world/MapMgr.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/audio/Audio.h"
#include "engine/core/SceneTypes.h"
#include "engine/device/Application.h"
#include "engine/navigation/Navigation.h"
#include "engine/physics/Physics.h"
#include "engine/render/Picture.h"
#include "engine/ui/Ui.h"

namespace Orvex {

void RegisterTypes() {
    engine::RegisterCoreTypes();
    engine::RegisterDeviceTypes();
    engine::RegisterPhysicsTypes();
    engine::RegisterRenderTypes();
    engine::RegisterAnimationTypes();
    engine::RegisterNavigationTypes();
    engine::RegisterAudioTypes();
    engine::RegisterUiTypes();
    // The engine:: prefix matters: inside this function the plain name means the function itself,
    // not the template. Each type named in the list must be declared by one of the headers above,
    // so a new entry usually brings an include with it.
    engine::RegisterTypes<GameEventNames, MapMgr, RoleMgr, ActorLoader, EventMgr, EventNode, EventParameter, LogMgr,
                          LogMgr::LogRecord, MainHandler, CoreEntry, GameInitEntry, GameFunction, GameActionMgr,
                          MonoHelper, BaseTool, CommonTools, CurrencyType, UISortingOrder, InitOnStart, ItemCfg,
                          ArborSystem, Program, LuaInit, UILuaInit>();
    RegisterNetTypes();
    RegisterConfigTypes();
    RegisterLuaTypes();
    RegisterAssetTypes();
}

}  // namespace Orvex
