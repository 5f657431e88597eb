/*
 * Shows and hides other players' models as maps, settings and cut-scenes change. Events set three
 * flags and start a pass over the players; the flags choose which pass. A cut-scene comes first
 * and clears the stage, a fighting map ranks players by distance, and elsewhere the display
 * setting alone decides. Since distances change without any event, FrameStep repeats the ranking
 * on fighting maps.
 */
#include "client/actors/entity/PlayerDisplayMgr.h"

#include <algorithm>

#include "client/actors/MainPlayer.h"
#include "client/actors/entity/COtherPlayer.h"
#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/world/MapMgr.h"
#include "engine/core/World.h"

namespace Orvex {

namespace {

/// Who is hidden by a skill or by stealth stays so.
void Show(COtherPlayer& player) {
    if (player.IsCulled()) player.ShowModel();
    player.ShowSkill();
}
void Hide(COtherPlayer& player) {
    player.HideSkill();
    player.HideModel();
}

/// Those who can be hidden. Who fights a duel needs to see the opponent.
std::vector<engine::LifeRef<COtherPlayer>> OtherPlayers() {
    std::vector<engine::LifeRef<COtherPlayer>> others;
    // The cast gives null for an empty reference as well as for an actor of another class, so one
    // test drops both.
    for (const ActorRef& item : CoreEntry::gActorMgr()->GetAllPlayerActors())
        if (auto* player = dynamic_cast<COtherPlayer*>(item.Get()); player && player->m_ActorType != AT_PVP_PLAYER)
            others.emplace_back(player);
    return others;
}

}  // namespace

void PlayerDisplayMgr::OnStart() {
    for (GameEvent ge :
         {GE_BEGIN_LOADSCENE, GE_LOADSCENE_FINISH, GE_CLEANUP_USER_DATA, GE_OTHERPLAYER_LOAD_OVER, GE_OTHERPLAYER_LEAVE,
          GE_PET_LOAD_OVER, GE_SETTING_ACTORDISPLAYNUM, GE_CC_StoryStart, GE_CC_StoryEnd})
        CoreEntry::gEventMgr()->AddListener(ge, Orvex::EventFunction::Of<&PlayerDisplayMgr::EventFunction>(this),
                                            false);
}

void PlayerDisplayMgr::EventFunction(GameEvent ge, EventParameter*) {
    switch (ge) {
        case GE_BEGIN_LOADSCENE:
            // The mode is read once as loading begins and kept until the next load or the clean-up
            // of user data.
            isPvPMode = MapMgr::Instance().IsPKShow();
            break;
        case GE_LOADSCENE_FINISH:
            isSceneLoad = true;
            break;
        case GE_CLEANUP_USER_DATA:
            isPvPMode = isStory = false;
            break;
        case GE_CC_StoryStart:
            isStory = true;
            ClearStage();
            break;
        case GE_CC_StoryEnd:
            isStory = false;
            // The loop walks a copy, so a change to the manager's list during the calls cannot
            // upset it. ClearStage does the same.
            for (const ActorRef& robot : std::vector(CoreEntry::gActorMgr()->GetAllRobotActors()))
                if (robot) robot->SetVisiable();
            isPvPMode ? RefreshPlayers() : RefreshPlayersInWildMap();
            break;
        default:
            // Off fighting maps, arrivals and departures need no pass while models are shown; only
            // a changed setting or hidden models do.
            if (isStory)
                ClearStage();
            else if (isPvPMode)
                RefreshPlayers();
            else if (ge == GE_SETTING_ACTORDISPLAYNUM || !CoreEntry::bModelShow())
                RefreshPlayersInWildMap();
    }
}

void PlayerDisplayMgr::FrameStep() {
    constexpr double gap = 0.5;
    // Before the first map has loaded there is nothing to rank, and in a cut-scene a ranking would
    // bring players back onto the stage.
    if (!isSceneLoad || !isPvPMode || isStory) return;
    double now = engine::Now();
    if (now - mLastTime <= gap) return;
    mLastTime = now;
    RefreshPlayers();
}

void PlayerDisplayMgr::ClearStage() {
    for (const auto& player : OtherPlayers())
        if (player) player->StepAside();
    for (const ActorRef& robot : std::vector(CoreEntry::gActorMgr()->GetAllRobotActors()))
        if (robot) robot->SetInvisiable();
}

void PlayerDisplayMgr::RefreshPlayersInWildMap() {
    for (const auto& player : OtherPlayers())
        if (player) CoreEntry::bModelShow() ? Show(*player) : Hide(*player);
}

void PlayerDisplayMgr::RefreshPlayers() {
    const CPlayerObject* self = MainPlayer();
    if (!self) return;
    // With models switched off no ranking is needed, as the other pass hides everyone.
    if (!CoreEntry::bModelShow()) return RefreshPlayersInWildMap();
    const engine::Vec3 here = self->GetPosition();
    std::vector<Candidate> near;
    std::vector<engine::LifeRef<COtherPlayer>> far;
    for (const auto& player : OtherPlayers()) {
        float distance = glm::distance(here, player->GetPosition());
        if (distance < static_cast<float>(MAX_VISIBLE_RADUIS))
            near.push_back({player, distance});
        else
            far.push_back(player);
    }
    // Only those within MAX_VISIBLE_RADUIS are sorted, nearest first, so that the places go to the
    // closest.
    std::ranges::sort(near, {}, &Candidate::distance);
    int shown = 0;
    for (const Candidate& candidate : near) {
        // Both limits must hold. With the defaults, players at 2, 5 and 9 units give two shown and
        // one hidden, for 9 is not below 8; of twelve players within 8 units the last two are
        // hidden.
        bool isShown = shown < MAX_SHOW_NUM && candidate.distance < static_cast<float>(MAX_SHOW_RADUIS);
        shown += isShown;
        if (candidate.player) isShown ? Show(*candidate.player) : Hide(*candidate.player);
    }
    for (const auto& player : far)
        if (player) Hide(*player);
}

}  // namespace Orvex
