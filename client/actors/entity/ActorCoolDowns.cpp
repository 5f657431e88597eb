/*
 * Tracks when an actor's skills were cast and which groups of skills share a cooldown, and answers
 * how much is left. Shared cooldowns lie in m_SkillShareCDMap, one entry per group, and are looked
 * up from a skill id through its config row. Start times are in the seconds of engine::Now(),
 * durations in milliseconds, hence the factor 1000. The last queries go to SkillCastMgr instead of
 * the actor's own maps.
 */
#include "client/actors/entity/CActorObject.h"
#include "client/actors/skills/SkillCastMgr.h"
#include "client/config/SkillRows.h"
#include "client/core/LogMgr.h"
#include "engine/core/Describe.h"
#include "engine/core/World.h"

namespace Orvex {

namespace {

// With a cdTime of 5000 begun 2 seconds ago, 3000 is left; once the time is over the result stays
// at 0.
float Left(const ShareCDData& cd) {
    return static_cast<float>(std::max(0.0, cd.cdTime - (engine::Now() - cd.fSkillTime) * 1000));
}

/// Null for an unknown skill, and for one whose group is ready.
const ShareCDData* Find(const std::unordered_map<int, ShareCDData>& groups, int skillID) {
    const SkillRow* skill = SkillRow::Find(skillID);
    auto found = skill ? groups.find(skill->group_cd_id) : groups.end();
    // An entry whose time has run out is found until UpdateShareCDOverTime sweeps it, so callers
    // still have to look at the time. The pointer leads into the map and ends with its entry.
    return found == groups.end() ? nullptr : &found->second;
}

SkillCastMgr* CastMgr() { return ModuleMgr::MM().GSkillCastMgr.Get(); }

// For scripts.

int ShareSkillCDTime(const CActorObject& actor, const ConfigRow& skillDesc) {
    // Lets scripts pass a config row where the method wants the skill's id.
    return actor.GetShareSkillCDTime(skillDesc.Get<int>("id"));
}
float SkillCDTime(const CActorObject& actor, const ConfigRow& skillDesc) {
    return actor.GetSkillCDTime(skillDesc.Get<int>("id"));
}

}  // namespace

// The actor's own book. Whether the local player may cast stands in another one: SkillCastMgr.

void CActorObject::SetCoolDownTime(int skillID) { m_castSkillCDMap[skillID] = engine::Now(); }

// Sets the start times to 0 but keeps the entries. Shared cooldowns are not touched.
void CActorObject::ClearAllSkillCD() {
    for (auto& [skill, begin] : m_castSkillCDMap) begin = 0;
}

// Starts the cooldown of the skill's whole group and overwrites one that is running there. If the
// server names another group, that is logged and the client's own group is used, because Find
// looks up by that one.
void CActorObject::SetShareCoolDownTime(int skillID, int GroupId, int GroupCD) {
    const SkillRow* skill = SkillRow::Find(skillID);
    if (!skill) return;
    if (GroupId != skill->group_cd_id)
        LogMgr::Log("服务器技能cd组与客户端cd组不一致skillid:{0} 服务器：groupId:{1}  客户端groupid:{2}", skillID,
                    GroupId, skill->group_cd_id);
    m_SkillShareCDMap[skill->group_cd_id] = {skillID, engine::Now(), GroupCD};
}

bool CActorObject::IsInShareCDTime(int nSkillID) const {
    const ShareCDData* cd = Find(m_SkillShareCDMap, nSkillID);
    // The last instant still counts: with a cdTime of 1000, exactly 1 second after the start this
    // is true although QueryShareCDOverTime already gives 0.
    return cd && (engine::Now() - cd->fSkillTime) * 1000 <= cd->cdTime;
}
float CActorObject::QueryShareCDOverTime(int skillID) const {
    const ShareCDData* cd = Find(m_SkillShareCDMap, skillID);
    return cd ? Left(*cd) : 0;
}
void CActorObject::UpdateShareCDOverTime() {
    std::erase_if(m_SkillShareCDMap, [](const auto& group) { return Left(group.second) <= 0; });
}
// The start on the clock of engine::Now(), or 0 without an entry.
double CActorObject::GetShareSkillCDBegin(int skillId) const {
    const ShareCDData* cd = Find(m_SkillShareCDMap, skillId);
    return cd ? cd->fSkillTime : 0;
}
// The full length of the cooldown, not what is left of it.
int CActorObject::GetShareSkillCDTime(int skillId) const {
    const ShareCDData* cd = Find(m_SkillShareCDMap, skillId);
    return cd ? cd->cdTime : 0;
}
float CActorObject::GetSkillCDTime(int nSkillID) const {
    const SkillRow* skill = SkillRow::Find(nSkillID);
    // A cd of 8000 with a SkillCDScale of 0.5 gives 4000. Shared cooldowns are stored without this
    // scale.
    return skill ? static_cast<float>(skill->cd) * SkillCDScale : 0;
}

// The actor itself is not passed on, so the answer is the same whichever actor is asked. Without a
// manager no skill counts as cooling down.
bool CActorObject::IsInCoolDownTime(int skillID) { return CastMgr() && CastMgr()->InCDCoolState(skillID); }
bool CActorObject::IsInClientCoolDownTime(int skillID) { return CastMgr() && CastMgr()->InCDClientCoolState(skillID); }
float CActorObject::QuerySkillCDOverTime(int skillID) {
    return CastMgr() ? CastMgr()->QuerySkillCDOverTime(skillID) : 0;
}
double CActorObject::GetSkillCDBegin(int skillId) { return CastMgr() ? CastMgr()->GetSkillCDBegin(skillId) : 0; }

void CActorObject::DescribeCoolDowns(engine::TypeBuilder<CActorObject>& type) {
    type.Method<&CActorObject::SetCoolDownTime>()
        .Method<&CActorObject::ClearAllSkillCD>()
        .Method<&CActorObject::SetShareCoolDownTime>()
        .Method<&CActorObject::IsInShareCDTime>()
        .Method<&CActorObject::QueryShareCDOverTime>()
        .Method<&CActorObject::UpdateShareCDOverTime>()
        .Method<&CActorObject::GetShareSkillCDBegin>()
        .Method<&CActorObject::GetShareSkillCDTime>()
        .Method<&ShareSkillCDTime>("GetShareSkillCDTime")
        .Method<&CActorObject::GetSkillCDTime>()
        .Method<&SkillCDTime>("GetSkillCDTime")
        .Method<&CActorObject::IsInCoolDownTime>()
        .Method<&CActorObject::IsInClientCoolDownTime>()
        .Method<&CActorObject::QuerySkillCDOverTime>()
        .Method<&CActorObject::GetSkillCDBegin>()
        .Property<&CActorObject::SkillCDScale>();
}

}  // namespace Orvex
