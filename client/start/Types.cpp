/*
 * Makes the types of the engine and the client known in one call, which Program::Run makes before
 * it loads the first scene. The work is left to one function for each area, the engine's first,
 * and the types of this folder are named directly.
 */
#include "client/actors/ActorTypes.h"
#include "client/assets/AssetTypes.h"
#include "client/config/ConfigTypes.h"
#include "client/core/CoreTypes.h"
#include "client/features/FeatureTypes.h"
#include "client/net/NetTypes.h"
#include "client/net/game/GameNetTypes.h"
#include "client/platform/PlatformTypes.h"
#include "client/start/GameFunction.h"
#include "client/start/GameInitEntry.h"
#include "client/start/Program.h"
#include "client/ui/UiTypes.h"
#include "client/world/WorldTypes.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/audio/Audio.h"
#include "engine/core/SceneTypes.h"
#include "engine/device/Application.h"
#include "engine/navigation/Navigation.h"
#include "engine/physics/Physics.h"
#include "engine/render/Picture.h"
#include "engine/timeline/Timeline.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Ui.h"
#include "engine/video/VideoPlayer.h"

namespace Orvex {

/// Each folder lists its own types, beside them.
void RegisterTypes() {
    engine::RegisterCoreTypes();
    engine::RegisterDeviceTypes();
    engine::RegisterPhysicsTypes();
    engine::RegisterRenderTypes();
    engine::RegisterAnimationTypes();
    engine::RegisterNavigationTypes();
    engine::RegisterTimelineTypes();
    engine::RegisterAudioTypes();
    engine::RegisterVideoTypes();
    engine::RegisterUiTypes();
    engine::RegisterTweenTypes();
    // Without engine:: these names mean the client's own functions. RegisterCoreTypes and
    // RegisterUiTypes exist in both namespaces, so the prefix decides which list is used.
    RegisterCoreTypes();
    RegisterConfigTypes();
    RegisterAssetTypes();
    RegisterNetTypes();
    RegisterGameNetTypes();
    RegisterActorTypes();
    RegisterWorldTypes();
    RegisterUiTypes();
    RegisterFeatureTypes();
    RegisterPlatformTypes();
    // This folder has no list function; a new type of it is added here.
    engine::RegisterTypes<GameFunction, GameInitEntry, Program>();
}

}  // namespace Orvex
