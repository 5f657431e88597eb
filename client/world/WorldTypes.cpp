/*
 * Registers the component types of the world code with the engine through a single function. The
 * types are passed as template arguments in groups for managers, effects, cameras and looks, which
 * is why their headers are included here, and the story types follow through a function of their
 * own.
 */
#include "client/world/WorldTypes.h"

#include "client/world/GameActionMgr.h"
#include "client/world/MapMgr.h"
#include "client/world/PreloadPoolManager.h"
#include "client/world/ScenLoadMgr.h"
#include "client/world/SceneMgr.h"
#include "client/world/camera/BossCameras.h"
#include "client/world/camera/CameraControl.h"
#include "client/world/camera/CameraFollow.h"
#include "client/world/camera/CameraHeight.h"
#include "client/world/camera/CameraLock.h"
#include "client/world/camera/CameraMgr.h"
#include "client/world/camera/CameraShake.h"
#include "client/world/cutscene/PlayMovietexture.h"
#include "client/world/cutscene/StoryClips.h"
#include "client/world/effects/AlphaCurve.h"
#include "client/world/effects/AutoRemove.h"
#include "client/world/effects/EffectLightningChain.h"
#include "client/world/effects/EffectMaterialScript.h"
#include "client/world/effects/EffectPointAttach.h"
#include "client/world/effects/EffectQuality.h"
#include "client/world/effects/EffectRemains.h"
#include "client/world/effects/MaterialQuality.h"
#include "client/world/effects/SmallEffects.h"
#include "client/world/effects/UVAnimation.h"
#include "client/world/sound/SoundMgr.h"
#include "client/world/visual/Blurs.h"
#include "client/world/visual/CustomWater.h"
#include "client/world/visual/FogManager.h"
#include "client/world/visual/SceneLooks.h"

namespace Orvex {

void RegisterWorldTypes() {
    // SceneDataMgr is not in this list: it is a world module, reached through Module, whereas
    // SceneMgr and ScenLoadMgr are components.
    engine::RegisterTypes<GameActionMgr, MapMgr, PreloadPoolManager, SceneMgr, ScenLoadMgr, SoundMgr>();
    // The lists are written out by hand, so a new component type of this kind needs its header
    // above and its name in one of them.
    engine::RegisterTypes<AlphaCurve, AutoRemove, Delay, EffectAttach, EffectDestroy, EffectLightningChain,
                          EffectMaterialScript, EffectPointAttach, EffectQuality, EffectRemains, EffectScrollRect,
                          MaterialQuality, MovieController, ParAniPlay, PlayMovietexture, RendererQueueEdit, RotateThis,
                          UVAnimation>();
    engine::RegisterTypes<CameraBossProcess, CameraControl, CameraFocus, CameraFocusPos, CameraFollow, CameraHeight,
                          CameraLock, CameraMgr, CameraRotate, CameraShake, CameraShakeCurve, FreeCameraMgr,
                          NpcCameraShow>();
    engine::RegisterTypes<BackGroundBlur, CustomLight, CustomWater, FogManager, FogTriggerObject, MobileBlur,
                          RadialBlurFx, RadialBlurFxControl, SceneDetailObject>();
    // Story types are registered by that function, so changes to them don't belong in the lists
    // above.
    RegisterStoryTypes();
}

}  // namespace Orvex
