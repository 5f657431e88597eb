/*
 * Begins an interface scene: the first one leaves "LoginPanel" with the panel manager, which has
 * to happen before Init shows the first panel; in the main city Init isn't called from here. Then
 * the object's music starts, unless the toggle mutes it.
 */
#include "client/ui/panels/MainUIScene.h"

#include "client/core/CoreEntry.h"
#include "client/ui/panels/MainPanelMgr.h"
#include "client/world/MapMgr.h"
#include "engine/audio/Audio.h"
#include "engine/core/Describe.h"

namespace Orvex {

void MainUIScene::OnStart() {
    if (bLoginPanel) MainPanelMgr::gotoPanel("LoginPanel");
    bLoginPanel = false;
    if (engine::World::Current().SceneName() != MapMgr::mainCityMapName) MainPanelMgr::Instance()->Init();
    auto* music = Owner().Get<engine::AudioSource>();
    CoreEntry::g_CurrentSceneMusic = music;
    if (!music) return;
    music->mute = !CoreEntry::bMusicToggle();
    if (!music->mute) music->Play();
}

void UILoading::OnCreated() { MainPanelMgr::Instance()->ShowPanel("PanelLoadingWindow", true); }

void MainUIScene::Describe(engine::TypeBuilder<MainUIScene>& type) { type.Property<&MainUIScene::bLoginPanel>(); }

}  // namespace Orvex
