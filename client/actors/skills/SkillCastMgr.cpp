/*
 * Keeps the cool-downs of the local player's skills and decides by them whether a cast may be
 * announced. A request passes the gate in CastSkill and goes out as an event; messages from the
 * server come back through listeners that start or clear clocks in two books, one by skill and one
 * by group. A skill has a server clock and a client clock over one shared length, but only the
 * server clock and the clock of its group close the gate. InitializeSrv hooks up the listeners,
 * and Enable starts the repeated call that drops finished group entries.
 */
#include "client/actors/skills/SkillCastMgr.h"

#include <algorithm>

#include "client/actors/MainPlayer.h"
#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/SkillDataConfig.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/core/LogMgr.h"
#include "client/net/records/Combat.h"
#include "engine/core/Describe.h"
#include "engine/core/World.h"

namespace Orvex {

namespace {

// A beginning at 0 is none.
bool Runs(double begin, int length) { return begin > 0 && (engine::Now() - begin) * 1000 <= length; }
// Milliseconds left, not below 0: a length of 3000 that began 1.2 seconds ago leaves 1800. The
// clock counts in seconds, hence the factor of 1000.
float Left(double begin, int length) {
    return begin > 0 ? static_cast<float>(std::max(0.0, length - (engine::Now() - begin) * 1000)) : 0;
}

// Null for a missing key. Unlike operator[] it adds no entry, so the const queries can use it too.
template <class Map>
auto* Find(Map& map, int key) {
    auto found = map.find(key);
    return found == map.end() ? nullptr : &found->second;
}

// The member pointer picks the server's or the client's clock, while the length is one for both. A
// length of 0 or less is stored as well, which ends a running cool-down once time moves on, but it
// leaves the clock and the flag as they were.
void Start(SkillCDData& cd, int length, double SkillCDData::* begin) {
    cd.iCDCoolTime = length;
    if (length <= 0) return;
    cd.bInCDCoolState = true;
    cd.*begin = engine::Now();
}

/// With a skill, or a button, and the player.
void TellWithPlayer(GameEvent ge, int value) {
    EventParameterPtr parameter = EventParameter::Get(value);
    if (CPlayerObject* player = MainPlayer()) parameter->goParameter = player->Owner();
    Raise(ge, parameter);
}

void TellButtons(int skillId, const CPlayerObject& player) {
    EventParameterPtr parameter = EventParameter::Get();
    parameter->intParameter1 = skillId;
    parameter->intParameter2 = player.m_nEntity;
    Raise(GE_EU_ONSKILLCOOLDOWN, parameter);
}

}  // namespace

// Starts no clock itself: the client's starts in UpdateClientCDTime, the server's in
// OnMagicCollDown.
void SkillCastMgr::CastSkill(int skillId) {
    if (InCDCoolState(skillId)) return;
    LogMgr::LogWarning("CastSkill:{0}", skillId);
    TellWithPlayer(GE_NOTIFY_CAST_SKILL, skillId);
    // Casts count only while the game start isn't set. The first three find the counter at 0, 1
    // and 2 and return; the fourth finds 3 and sets it.
    if (CoreEntry::GameStart()) return;
    // Helpers that fight for the player wait for the fourth skill.
    if (gameStartCount++ < 3) return;
    // Should the game start be cleared later, it takes four casts again.
    gameStartCount = 0;
    CoreEntry::SetGameStart(true);
}

// The client's clock isn't asked here; InCDClientCoolState answers for that one.
bool SkillCastMgr::InCDCoolState(int skillId) const {
    return !MainPlayer() || IsInCoolDownTime(skillId) || IsInShareCDTime(skillId);
}
bool SkillCastMgr::IsInCoolDownTime(int skillID) const {
    const SkillCDData* cd = Find(m_skillCDCoolDict, skillID);
    return cd && Runs(cd->fBeginTime, cd->iCDCoolTime);
}
bool SkillCastMgr::InCDClientCoolState(int skillID) const {
    const SkillCDData* cd = Find(m_skillCDCoolDict, skillID);
    return cd && Runs(cd->fClientBegin, cd->iCDCoolTime);
}
bool SkillCastMgr::IsInShareCDTime(int nSkillID) const {
    int group = GetGroup_cd_idBySkillID(nSkillID);
    // Group 0 means no group or no row. SetShareCoolDownTime can file an entry under 0 as well,
    // and without this test that entry would hold back every skill that has no group.
    const ShareCDData* cd = group ? Find(m_SkillShareCDMap, group) : nullptr;
    return cd && Runs(cd->fSkillTime, cd->cdTime);
}

float SkillCastMgr::QuerySkillCDOverTime(int skillID) const {
    const SkillCDData* cd = Find(m_skillCDCoolDict, skillID);
    return cd ? Left(cd->fBeginTime, cd->iCDCoolTime) : 0;
}
float SkillCastMgr::QueryShareCDOverTime(int skillID) const {
    const ShareCDData* cd = Find(m_SkillShareCDMap, GetGroup_cd_idBySkillID(skillID));
    return cd ? Left(cd->fSkillTime, cd->cdTime) : 0;
}
int SkillCastMgr::GetSkillCDTime(int skillId) const {
    const SkillCDData* cd = Find(m_skillCDCoolDict, skillId);
    return cd ? cd->iCDCoolTime : 0;
}
double SkillCastMgr::GetSkillCDBegin(int skillId) const {
    const SkillCDData* cd = Find(m_skillCDCoolDict, skillId);
    return cd ? cd->fBeginTime : 0;
}
int SkillCastMgr::GetShareSkillCDTime(int skillID) const {
    const ShareCDData* cd = Find(m_SkillShareCDMap, GetGroup_cd_idBySkillID(skillID));
    return cd ? cd->cdTime : 0;
}
double SkillCastMgr::GetShareSkillCDBegin(int skillId) const {
    const ShareCDData* cd = Find(m_SkillShareCDMap, GetGroup_cd_idBySkillID(skillId));
    return cd ? cd->fSkillTime : 0;
}
// Points into the dictionary. It stays good while other skills are added, but not past
// OnCleanupUserData, so don't keep it.
const SkillCDData* SkillCastMgr::GetSkillCDData(int skillId) const { return Find(m_skillCDCoolDict, skillId); }

int SkillCastMgr::GetGroup_cd_idBySkillID(int skillId) {
    const SkillRow* skill = SkillRow::Find(skillId);
    return skill ? skill->group_cd_id : 0;
}
ConfigRow SkillCastMgr::GetCurSkillDesc(int skillID) {
    return skillID > 0 ? ConfigDataMgr::Instance().Skill().GetSkillConfig(skillID) : ConfigRow();
}

// Adds the skill's entry if there is none. The length from the table stands until the server's
// message overwrites it; a skill without a row gets length 0 and no running clock.
void SkillCastMgr::UpdateClientCDTime(int skillId) {
    const SkillRow* skill = SkillRow::Find(skillId);
    Start(m_skillCDCoolDict[skillId], skill ? skill->cd : 0, &SkillCDData::fClientBegin);
}

void SkillCastMgr::OnMagicCastSkilll(GameEvent, EventParameter* param) {
    auto* message = param ? param->Message<MsgData_sCastMagic>() : nullptr;
    // Only a skill already in the book is touched, and only its client clock; the server's clock
    // waits for the cool-down message.
    if (SkillCDData* cd = message ? Find(m_skillCDCoolDict, message->SkillID) : nullptr) cd->fClientBegin = 0;
}

void SkillCastMgr::OnMagicCollDown(GameEvent, EventParameter* parameter) {
    auto* message = parameter ? parameter->Message<MsgData_sCooldown>() : nullptr;
    if (!message) return;
    SkillCDData& cd = m_skillCDCoolDict[message->SkillID];
    Start(cd, message->CD, &SkillCDData::fBeginTime);
    ActorRef player = MainPlayer();
    // The flag stays false for a skill whose first message has no length, so nothing is announced
    // for it. What follows is for the player's own casts alone.
    if (!player || !cd.bInCDCoolState || message->CasterID != player->serverID) return;
    player->SetCoolDownTime(message->SkillID);
    SetShareCoolDownTime(message->SkillID, message->GroupID, message->GroupCD);
    player->SetShareCoolDownTime(message->SkillID, message->GroupID, message->GroupCD);
    TellButtons(message->SkillID, *MainPlayer());
    // Listeners have just run and may have ended the player, so the reference is tested again
    // before use.
    if (!player) return;
    EventParameterPtr answer = EventParameter::Get(message->SkillID);
    // The skill that the player is casting now, which may differ from the one that the message
    // names.
    answer->intParameter1 = player->m_curCastSkillID;
    answer->intParameter2 = player->m_nEntity;
    answer->goParameter = player->Owner();
    Raise(GE_RESPOND_CAST_SKILL_SUCCESS, answer);
}

void SkillCastMgr::OnSkillCDList(GameEvent, EventParameter* param) {
    auto* message = param ? param->Message<MsgData_sSkillCDList>() : nullptr;
    if (!message) return;
    // The clocks start at the arrival of the list, so a listed time of 5000 runs out five seconds
    // from now.
    for (const MsgData_sSkillCDListVO& item : message->items)
        Start(m_skillCDCoolDict[item.skillID], item.cdTime, &SkillCDData::fBeginTime);
}

// Files the entry under the group of the client's table even if the server names another, since
// the queries look it up by that table. With 7 in the table and 9 from the server it goes under 7,
// and the difference is only logged. A later skill of the group replaces the entry.
void SkillCastMgr::SetShareCoolDownTime(int skillID, int GroupId, int GroupCD) {
    int group = GetGroup_cd_idBySkillID(skillID);
    if (group != GroupId)
        LogMgr::DebugLog("服务器技能cd组与客户端cd组不一致skillid:{0} 服务器：groupId:{1}  客户端groupid:{2}", skillID,
                         GroupId, group);
    m_SkillShareCDMap[group] = {skillID, engine::Now(), GroupCD};
}

// Upkeep only: the queries compare times themselves, so a finished entry that lingers until the
// next call holds nothing back.
void SkillCastMgr::UpdateShareCDOverTime() {
    std::erase_if(m_SkillShareCDMap,
                  [](const auto& entry) { return Left(entry.second.fSkillTime, entry.second.cdTime) <= 0; });
}

void SkillCastMgr::UpdateSkillCD() {
    // Goes through a copy, since a listener may change the dictionary during the loop, and asks
    // for the player anew at each step for the same reason.
    for (const auto& [skill, cd] : std::unordered_map(m_skillCDCoolDict))
        if (CPlayerObject* player = MainPlayer(); player && cd.bInCDCoolState) TellButtons(skill, *player);
}

void SkillCastMgr::OnCleanupUserData(GameEvent, EventParameter*) {
    m_skillCDCoolDict.clear();
    m_SkillShareCDMap.clear();
}

void SkillCastMgr::ShowSkillScope(int skillId) {
    if (!InCDCoolState(skillId)) TellWithPlayer(GE_NOTIFY_SHOW_SKILL_SCOPE, skillId);
}
// Not gated like showing, so a scope that was opened before the cool-down began can still be
// closed.
void SkillCastMgr::HideSkillScope(int skillId) { TellWithPlayer(GE_NOTIFY_HIDE_SKILL_SCOPE, skillId); }

// Buttons count from 1. True says that the event was raised, not that a button took the skill.
bool SkillCastMgr::SetBtnSkillID(int nEntityID, int btnIndex, int skillID) {
    if (btnIndex < 1) return false;
    EventParameterPtr parameter = EventParameter::Get(btnIndex);
    parameter->intParameter1 = skillID;
    parameter->intParameter2 = nEntityID;
    Raise(GE_EU_ONSETSKILLID, parameter);
    return true;
}

void SkillCastMgr::PressButton(int buttonIndex) {
    // Cleared before the event, so that a listener can set it and whoever pressed can read it
    // afterwards.
    m_PressButtonHandle = false;
    Raise(GE_EU_ONPRESS_SKILLBUTTON, EventParameter::Get(buttonIndex));
}
void SkillCastMgr::ProcessButton(int buttonIndex, bool pressed) {
    EventParameterPtr parameter = EventParameter::Get(buttonIndex);
    parameter->objParameter = pressed;
    Raise(GE_EU_ONPROCESSING_SKILLBUTTON, parameter);
}

bool SkillCastMgr::LoadSrv(IModuleBaseMgr& registry) {
    // The cast is unchecked: the registry has to be a ModuleMgr. Scripts reach this object through
    // the field set here.
    static_cast<ModuleMgr&>(registry).GSkillCastMgr = this;
    return true;
}

void SkillCastMgr::InitializeSrv() {
    auto events = CoreEntry::gEventMgr();
    events->AddListener(GE_SKILL_MAGICCOLLDOWN, EventFunction::Of<&SkillCastMgr::OnMagicCollDown>(this), false);
    events->AddListener(GE_SC_CASTSKILL, EventFunction::Of<&SkillCastMgr::OnMagicCastSkilll>(this), false);
    events->AddListener(GE_CLEANUP_USER_DATA, EventFunction::Of<&SkillCastMgr::OnCleanupUserData>(this), false);
}

void SkillCastMgr::Enable() {
    // Cancelling first keeps a second Enable from leaving two timers.
    CancelCalls("UpdateCD");
    CallRepeatedly("UpdateCD", 0, 1, [this] { UpdateCD(); });
}
void SkillCastMgr::Disable() { CancelCalls("UpdateCD"); }

namespace {

SkillCastMgr* Registered() { return ModuleMgr::MM().GSkillCastMgr.Get(); }

// Lets scripts pass a skill's row in place of its id, under the same name as the method that takes
// the id.
int ShareSkillCDTime(const SkillCastMgr& casts, const ConfigRow& skillDesc) {
    return casts.GetShareSkillCDTime(skillDesc.Get<int>("id"));
}

}  // namespace

void SkillCastMgr::Describe(engine::TypeBuilder<SkillCastMgr>& type) {
    type.Name("Orvex.SkillCastMgr")
        .Property<&Registered>("Instance")
        .Method<&SkillCastMgr::CastSkill>()
        .Method<&SkillCastMgr::InCDCoolState>()
        .Method<&SkillCastMgr::IsInCoolDownTime>()
        .Method<&SkillCastMgr::InCDClientCoolState>()
        .Method<&SkillCastMgr::IsInShareCDTime>()
        .Method<&SkillCastMgr::QuerySkillCDOverTime>()
        .Method<&SkillCastMgr::QueryShareCDOverTime>()
        .Method<&SkillCastMgr::GetSkillCDTime>()
        .Method<&SkillCastMgr::GetSkillCDBegin>()
        .Method<&SkillCastMgr::GetShareSkillCDTime>()
        .Method<&ShareSkillCDTime>("GetShareSkillCDTime")
        .Method<&SkillCastMgr::GetCurSkillDesc>()
        .Method<&SkillCastMgr::GetShareSkillCDBegin>()
        .Method<&SkillCastMgr::GetGroup_cd_idBySkillID>()
        .Method<&SkillCastMgr::UpdateSkillCD>()
        .Method<&SkillCastMgr::ShowSkillScope>()
        .Method<&SkillCastMgr::HideSkillScope>()
        .Method<&SkillCastMgr::SetBtnSkillID>()
        .Method<&SkillCastMgr::PressButton>()
        .Method<&SkillCastMgr::PressingButton>()
        .Method<&SkillCastMgr::PressedButton>()
        .Method<&SkillCastMgr::SetPressButtonHandled>()
        .Method<&SkillCastMgr::IsPressButtonHandled>();
}

}  // namespace Orvex
