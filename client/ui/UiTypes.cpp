/*
 * Registers the types of the interface with the engine, in groups that are passed as template
 * arguments to engine::RegisterTypes. Orvex::RegisterTypes calls this after the engine's lists and
 * after the client's core, config, asset, net, actor and world types. The includes are there
 * because a class must be declared before a list can name it; one header may bring several, as
 * CommonProgress.h does with CommonProgress and CommonProgressSlider.
 */
#include "client/ui/UiTypes.h"

#include "client/ui/hud/CollectionInfo.h"
#include "client/ui/hud/CommonProgress.h"
#include "client/ui/hud/DropFly.h"
#include "client/ui/hud/DropItemShow.h"
#include "client/ui/hud/DropTipMgr.h"
#include "client/ui/hud/FixedFlyManager.h"
#include "client/ui/hud/FlyAttrManager.h"
#include "client/ui/hud/FlyTextManager.h"
#include "client/ui/hud/FubenTimeDown.h"
#include "client/ui/hud/HPBarBoss.h"
#include "client/ui/hud/HPBarManager.h"
#include "client/ui/hud/JumpMark.h"
#include "client/ui/hud/NPCHeadMgr.h"
#include "client/ui/hud/TalkTipPet.h"
#include "client/ui/input/GamePadMgr.h"
#include "client/ui/input/PointerWidgets.h"
#include "client/ui/input/SkillButtonImpl.h"
#include "client/ui/input/SkillUIParentImpl.h"
#include "client/ui/input/TouchMgr.h"
#include "client/ui/input/UIEventListener.h"
#include "client/ui/input/UIEventMgr.h"
#include "client/ui/input/UIGamePad.h"
#include "client/ui/lua/LuaBehaviour.h"
#include "client/ui/lua/LuaEnter.h"
#include "client/ui/lua/LuaMgr.h"
#include "client/ui/panels/GuideElement.h"
#include "client/ui/panels/MainPanelMgr.h"
#include "client/ui/panels/MainUIScene.h"
#include "client/ui/panels/TipAutoClose.h"
#include "client/ui/panels/TipsDialog.h"
#include "client/ui/panels/UIAnimationMgr.h"
#include "client/ui/panels/UIDllUpdate.h"
#include "client/ui/panels/UIGM.h"
#include "client/ui/panels/UIUpdate.h"
#include "client/ui/preview/MagicKeyDrag.h"
#include "client/ui/preview/ModelDrags.h"
#include "client/ui/preview/OtherPlayerModelShow.h"
#include "client/ui/preview/PlayerModelShowInfo.h"
#include "client/ui/preview/RideModelShow.h"
#include "client/ui/preview/RoleDrag.h"
#include "client/ui/preview/RoleModelShow.h"
#include "client/ui/preview/SecrectTreasure.h"
#include "client/ui/widgets/ChatInput.h"
#include "client/ui/widgets/FpsCaculate.h"
#include "client/ui/widgets/GrowAnimation.h"
#include "client/ui/widgets/InitOnStart.h"
#include "client/ui/widgets/ItemCfg.h"
#include "client/ui/widgets/NumGetString.h"
#include "client/ui/widgets/NumberScroll.h"
#include "client/ui/widgets/ReuseTable.h"
#include "client/ui/widgets/RichLable.h"
#include "client/ui/widgets/RoleAniCtrl.h"
#include "client/ui/widgets/ScaleAni.h"
#include "client/ui/widgets/ScreenHelpers.h"
#include "client/ui/widgets/SmallWidgets.h"
#include "client/ui/widgets/SpriteAnimation.h"
#include "client/ui/widgets/TemplateLoaders.h"
#include "client/ui/widgets/TransformAnimation.h"
#include "client/ui/widgets/Tweens.h"
#include "client/ui/widgets/UIFPS.h"
#include "client/ui/widgets/UISortingOrder.h"

namespace Orvex {

// A new type needs its header above and its name in one of the lists. A misspelt or removed class
// stops the build here, but one that is left out still compiles, so nothing points to the gap.
// What a type offers is told in its Describe: CommonProgress, for example, names sliderImage,
// Instance and SetInfo there, but not its private delTime.
void RegisterUiTypes() {
    // What the player sees over the world.
    engine::RegisterTypes<CollectionInfo, CommonProgress, CommonProgressSlider, DropGoldFly, DropItemFly, DropItemGet,
                          DropItemShow, DropPickFly, DropTipMgr, FixedFlyItem, FixedFlyManager, FlyAttrCurve,
                          FlyAttrManager, FlyText, FlyTextCurve, FlyTextManager, HPBar, HPBarBoss, HPBarManager,
                          ItemFlyAttr, JumpMark, NPCHeadIcon, NPCHeadMgr, TipCurve>();
    engine::RegisterTypes<NumberScroll, NumberScrollPower, UIGradient>();
    // The types here come from the folders hud, input, lua, panels and widgets, so the folder of a
    // header doesn't tell which list holds its types: UIFPS from widgets stands here, FpsCaculate
    // from the same folder further down.
    engine::RegisterTypes<FubenTimeDown, GrowAnimation, InitOnStart, InjectionObj, ItemCfg, LuaBehaviour, LuaInit,
                          LuaMgr, MainPanelMgr, MainUIScene, ObjectInstance, PanelBase, PanelManager, PrefabLoader,
                          PrefabLoaderAsync, RoleAniCtrl, ScaleAni, SpriteAnimation, TalkTipPet, TipAutoClose,
                          TransformAnimation, UIDllUpdate, UIEventMgr, UIFPS, UILuaInit, UISortingOrder, UIUpdate,
                          UIUpdateTip>();
    // Models in panels.
    engine::RegisterTypes<MagicKeyDrag, OtherPlayerModelShow, PlayerModelDrag, PlayerModelDragInfo, PlayerModelShowInfo,
                          RideModelDrag, RideModelShow, RoleDrag, RoleModelShow, SecrectTreasure>();
    // How the player steers.
    engine::RegisterTypes<GamePadMgr, LevelUpGuildTouch, SkillButtonImpl, SkillUIParentImpl, TouchMgr, UIClickSound,
                          UIEventElement, UIEventListener, UIEventParam, UIGamePad, UIPolygonElement>();
    // The widgets that panels are made of.
    engine::RegisterTypes<ButtonRule, ChapterMono, ChatInput, FpsCaculate, NumGetString, NumberScroll,
                          NumberScrollPower, OnButtonPressed, ReuseTable, RichLable, ScreenInstance, ScreenMatchSize,
                          ScrollUtil, TaskCheckScrollBar, ToggleText, TweenAttr, TweenAttr2, TweenPositionY,
                          UIEquipStar, UIGM, UIGradient, UILocalize, UISlant, UIStar>();
    // These come from several folders too, among them TipsDialog from panels and LuaEnter from
    // lua. None of them is named in a list above.
    engine::RegisterTypes<GuideElement, LuaEnter, PanelCloser, TipsDialog, UIAnimationMgr, UIAnimationPopup, UILoading,
                          UILuaEnter, UIPanelConfig, UIpermissionTips>();
}

}  // namespace Orvex
