/*
 * Switches a pet's bubble between silence and a random line, by the times that HPBarManager gives.
 * FrameStep does the switching through SetTalk, and FollowStep keeps the bubble at its node while
 * it talks.
 */
#include "client/ui/hud/TalkTipPet.h"

#include "client/config/ConfigDataMgr.h"
#include "client/core/tools/UiUtil.h"
#include "client/ui/OverScene.h"
#include "client/ui/hud/HPBarManager.h"
#include "engine/core/Describe.h"
#include "engine/math/Random.h"

namespace Orvex {

void TalkTipPet::Init(engine::Node* owner) {
    if (!owner) return;
    m_owner = owner;
    engine::Node* bind = owner->DeepFindChild(Owner().Name());
    BindNode = bind ? bind : owner;
    talkGap = static_cast<float>(HPBarManager::Instance().TalkGap());
    talkDuration = static_cast<float>(HPBarManager::Instance().TalkDuration());
    // Begins with silence, so the first line comes after a whole gap.
    SetTalk(false);
}

void TalkTipPet::SetTalk(bool state) {
    bTalk = state;
    // Each call starts the time anew, even one that leaves the state as it was.
    lastTime = engine::Now();
    if (!RootRT) return;
    if (state) {
        constexpr float letter = 18, margins = 32, height = 38;
        const std::string line = GetRandomTalk();
        // A line of length 10 gives 10 * 18 + 32 = 212 units.
        RootRT->SetSizeDelta({letter * static_cast<float>(UiUtil::GetCharLength(line)) + margins, height});
        if (ContentText) ContentText->text = line;
    }
    RootRT->Owner().SetActive(state);
}

std::string TalkTipPet::GetRandomTalk() {
    HeroDataConfig& heroes = ConfigDataMgr::Instance().HeroConfig();
    const int count = heroes.GetHeroTalkCount();
    // Without any configured lines the bubble still opens, with an empty text.
    return count > 0 ? heroes.GetHeroTalkConfig(engine::RandomInt(1, count + 1)).Get<std::string>("words") : "";
}

void TalkTipPet::FrameStep() {
    if (engine::Now() - lastTime > (bTalk ? talkDuration : talkGap)) SetTalk(!bTalk);
}

void TalkTipPet::FollowStep() {
    if (bTalk) UpdatePosition();
}

void TalkTipPet::UpdatePosition() {
    if (BindNode) PlaceOverScene(GetNode(), BindNode->Position());
}

void TalkTipPet::Describe(engine::TypeBuilder<TalkTipPet>& type) {
    type.Field<&TalkTipPet::RootRT>().Field<&TalkTipPet::ContentText>().Method<&TalkTipPet::SetTalk>();
}

}  // namespace Orvex
