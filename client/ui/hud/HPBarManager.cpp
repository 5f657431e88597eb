#include "client/ui/hud/HPBarManager.h"

#include "client/actors/entity/CPetObject.h"
#include "client/assets/bundle/ResLoader.h"
#include "client/config/ConfigDataMgr.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/ui/panels/MainPanelMgr.h"
#include "engine/core/Tree.h"
#include "engine/ui/Canvas.h"

namespace Orvex {

void HPBarManager::RegisterGameEventListener() {
    for (GameEvent event : {GE_BEGIN_LOADSCENE, GE_CLEANUP_USER_DATA, GE_BEGIN_LOADSCENE_LOGIN})
        CoreEntry::gEventMgr()->AddListener(event, EventFunction::Of<&HPBarManager::OnBeginLoadScene>(this), true);
}

engine::Node* HPBarManager::HPBarRoot() {
    if (!m_HPBarRoot) {
        auto original = CoreEntry::gResLoader()->LoadResource("UI/Prefabs/HPBar/HPBarRoot");
        if (!original) return nullptr;
        m_HPBarRoot = engine::Instantiate(original->Root());
        m_HPBarRoot->SetActive(true);
        m_HPBarRoot->SurviveSceneLoads();
        auto panels = MainPanelMgr::Instance();
        if (auto* canvas = m_HPBarRoot->Get<engine::Canvas>()) canvas->camera = panels ? panels->uiCamera() : nullptr;
    }
    return &m_HPBarRoot->GetNode();
}

TalkTipPet* HPBarManager::GetPetTalk() {
    while (!mCachePetTalk.empty()) {
        engine::Ref<TalkTipPet> bubble = mCachePetTalk.back();
        mCachePetTalk.pop_back();
        if (bubble) return bubble.Get();
    }
    auto original = CoreEntry::gResLoader()->LoadResource("UI/Prefabs/HPBar/ItemTalkPet");
    engine::Node* root = original ? HPBarRoot() : nullptr;
    if (!root) return nullptr;
    engine::SceneObject& bubble = engine::Instantiate(original->Root(), root);
    // A bubble follows the node that has its name.
    bubble.SetName(original->Root().Name());
    if (auto* rect = bubble.GetRect()) rect->SetAnchoredPosition3D(engine::Vec3(0));
    bubble.GetNode().SetLocalScale(engine::Vec3(1));
    return bubble.Get<TalkTipPet>();
}

void HPBarManager::OnCreatePetTalk(CPetObject& pet) {
    engine::Ref<TalkTipPet>& bubble = mPetTalk[pet.serverID];
    if (!bubble) bubble = GetPetTalk();
    if (!bubble) return void(mPetTalk.erase(pet.serverID));
    bubble->Owner().SetActive(true);
    bubble->Init(&pet.GetNode());
}

void HPBarManager::OnDestroyPetTalk(CPetObject& pet) {
    auto found = mPetTalk.find(pet.serverID);
    if (found == mPetTalk.end()) return;
    // The pet may be back already, with another body.
    if (found->second && found->second->Speaker() != &pet.GetNode()) return;
    if (found->second) Keep(*found->second);
    mPetTalk.erase(found);
}

void HPBarManager::RemoveAllTalk() {
    for (auto& [pet, bubble] : std::exchange(mPetTalk, {}))
        if (bubble) Keep(*bubble);
}

void HPBarManager::Keep(TalkTipPet& bubble) {
    bubble.Owner().SetActive(false);
    mCachePetTalk.emplace_back(bubble);
}

int HPBarManager::Timing(int& known, const char* column) {
    constexpr int petTalk = 574;
    if (known == 0) known = ConfigDataMgr::Instance().Consts().GetValue<int>(petTalk, column);
    return known;
}

}  // namespace Orvex
