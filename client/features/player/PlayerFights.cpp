/*
 * Decides whom the role may attack and keeps the mode that this rests on. A change of mode goes by
 * way of the server: SendSetPKRuleRequest only asks, and OnPKRule stores the mode, SelfPK and
 * state that come back. Until then IsCanAttack judges by the old mode.
 */
#include "client/actors/entity/COtherPlayer.h"
#include "client/core/EventMgr.h"
#include "client/features/player/PlayerData.h"
#include "client/features/social/GuildData.h"
#include "client/features/social/TeamData.h"
#include "client/net/game/Request.h"
#include "client/net/records/Scene.h"

namespace Orvex {

bool PlayerData::IsCanAttack(const COtherPlayer& player) {
    // With both factions known, they alone decide, before the target's state is looked at: faction
    // 1 against 2 is true, 1 against 1 false. If either is 0, the camp mode ends in the default
    // below and gives false.
    if (CurPKMode == PK_MODE_CAMP && mBasicAttr.Faction && player.mFaction)
        return mBasicAttr.Faction != player.mFaction;
    const int state = player.PKStatus();
    // Holds for the remaining modes, PK_MODE_ALL included.
    if (state == PK_STATE_NEW || state == PK_STATE_PROTECTED) return false;

    const bool isOfTeam = TeamData::Instance().IsInTeam(player.serverID);
    const bool isOfGuild = GuildData::Instance().IsInGuild(player.serverID);
    switch (CurPKMode) {
        case PK_MODE_ALL:
            return true;
        case PK_MODE_EVIL:
            return state == PK_STATE_GRAY || state == PK_STATE_RED;
        case PK_MODE_TEAM:
            return !isOfTeam;
        case PK_MODE_ALLY:
            return !isOfTeam && !isOfGuild;
        case PK_MODE_GUILD:
            return !isOfGuild;
        default:
            return false;
    }
}

void PlayerData::SendSetPKRuleRequest(int mode) {
    if (mode != CurPKMode) Send<MsgData_cSetPKRule>("", mode, SelfPK);
}

void PlayerData::OnPKRule(const MsgData_sSetPKRule& rule) {
    CurPKMode = static_cast<PKModeType>(rule.ID);
    SelfPK = rule.SelfPK;
    CurPKState = static_cast<PKStateType>(rule.State);
    // The event carries the mode as its main value, then SelfPK and the state.
    EventParameterPtr parameter = EventParameter::Get(rule.ID);
    parameter->intParameter1 = rule.SelfPK;
    parameter->intParameter2 = rule.State;
    Raise(GE_PLAYER_PK_MODE, parameter);
}

}  // namespace Orvex
