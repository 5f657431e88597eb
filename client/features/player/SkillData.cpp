/*
 * Holds which skill the role has in each group and, separately, the level of each skill. The
 * server's messages change these maps through Add and Drop and are then announced as client
 * events, so listeners find the maps already up to date. Requests only send. Cooldowns aren't kept
 * here but in the SkillCastMgr, to which the server's list is handed on.
 */
#include "client/features/player/SkillData.h"

#include "client/actors/MainPlayer.h"
#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/skills/SkillCastMgr.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/SkillDataConfig.h"
#include "client/core/CoreEntry.h"
#include "client/core/LogMgr.h"
#include "client/core/Tell.h"
#include "client/features/player/PlayerData.h"
#include "client/net/game/Hear.h"
#include "client/net/game/Request.h"
#include "client/net/records/Combat.h"
#include "client/world/PreloadPoolManager.h"
#include "engine/core/Describe.h"

namespace Orvex {

namespace {

// Uses find because operator[] would insert the missing key, and couldn't be used on a const map.
template <class Map>
int ValueOf(const Map& map, int key) {
    auto found = map.find(key);
    return found == map.end() ? 0 : found->second;
}

int GroupOf(int skill) { return ConfigDataMgr::Instance().Skill().GetSkillGroup(skill); }

}  // namespace

void SkillData::RegisterNetMsg() {
    Hear<&SkillData::OnCleanup>(GE_CLEANUP_USER_DATA, this);
    CoreEntry::gEventMgr()->AddListener(GE_SKILL_CDLIST, EventFunction::Of<&SkillData::OnCDList>(this), true);
    Hear<&SkillData::OnList>(NetMsgDef::S_SKILL_LIST_RESULT, this);
    Hear<&SkillData::OnLearn>(NetMsgDef::S_SKILL_LEARN_RESULT, this);
    Hear<&SkillData::OnLevelUp>(NetMsgDef::S_SKILL_LEVEL_UP_RESULT, this);
    Hear<&SkillData::OnAdd>(NetMsgDef::S_SKILL_ADD, this);
    Hear<&SkillData::OnRemove>(NetMsgDef::S_SKILL_REMOVE, this);

    // The preloader gets functions instead of values, so that it reads the role's state at the
    // moment it asks. They are set here, before any skill list has come.
    PreloadSources& sources = PreloadPoolManager::Sources;
    sources.dressModel = [] { return PlayerData::Instance().GetDressModelID(); };
    sources.playerSkills = [] {
        std::vector<int> skills;
        // The skill itself is handed over, not its group.
        for (const auto& [group, skill] : Instance().Skills()) skills.push_back(skill);
        return skills;
    };
    sources.transferLevel = [] { return PlayerData::Instance().Attr().TransferLevel; };
}

int SkillData::GetSkill(int gid) const { return ValueOf(mSkills, gid); }
int SkillData::GetSkillLv(int id) const { return ValueOf(mSkillLv, id); }

// A profession without a configured list gives an empty one, so callers needn't check for null.
std::vector<int> SkillData::GetNormalAttack() {
    auto* skills = ConfigDataMgr::Instance().Skill().GetNormalAttack(PlayerData::Instance().Attr().Prof());
    return skills ? *skills : std::vector<int>();
}
// Keeps the order of the configured groups and a place for each: groups 1, 2 and 3 with only skill
// 20 learned in group 2 give 0, 20, 0. An index therefore always means the same group.
std::vector<int> SkillData::GetSkillList() const {
    std::vector<int> skills;
    if (auto* groups = ConfigDataMgr::Instance().Skill().GetSkillList(PlayerData::Instance().Attr().Prof()))
        for (int group : *groups) skills.push_back(GetSkill(group));
    return skills;
}
// Without a SkillCastMgr a skill counts as ready, with 0 left.
float SkillData::GetSkillCD(int skillID) {
    const SkillCastMgr* book = ModuleMgr::MM().GSkillCastMgr.Get();
    return book ? book->QuerySkillCDOverTime(skillID) : 0;
}

void SkillData::SendLearnRequest(int id) { Send<MsgData_cSkillLearn>("", id); }
void SkillData::SendLevelUpRequest(int id) { Send<MsgData_cSkillLevelUp>("", id); }
void SkillData::SendFastLevelUpRequest(int id) { Send<MsgData_cSkillFastLevelUp>("", id); }

// The level is always overwritten, but a group that is taken keeps its skill, since try_emplace
// doesn't replace. If group 7 holds 701, adding 702 stores the level of 702, logs an error and
// leaves 701 in place. To replace a skill, call Drop first.
void SkillData::Add(int id, int level) {
    mSkillLv[id] = level;
    const int group = GroupOf(id);
    if (!mSkills.try_emplace(group, id).second) LogMgr::LogError("技能组重复 id:{0} gid:{1}", id, group);
}
// Empties the skill's group, whichever skill it holds, and leaves the level in mSkillLv.
void SkillData::Drop(int id) { mSkills.erase(GroupOf(id)); }

// A full list, so the groups start empty; otherwise each known group would count as a duplicate in
// Add. The skill pool is set up once the map is filled and before listeners are told.
void SkillData::OnList(const MsgData_sSkillListResult& list) {
    mSkills.clear();
    for (const MsgData_sSkillInfo& skill : list.Skills) Add(skill.ID, skill.Level);
    if (auto pools = CoreEntry::gObjPoolMgr()) pools->initSkillPool();
    Tell(GE_SKILL_LIST);
}

// A failure is announced too, with its result, but stores nothing.
void SkillData::OnLearn(const MsgData_sSkillLearnResult& learnt) {
    if (learnt.Result == 0) Add(learnt.ID, learnt.Level);
    Tell(GE_SKILL_LEARN, learnt.Result, learnt.ID);
}

void SkillData::OnLevelUp(const MsgData_sSkillLevelUp& up) {
    if (up.Result == 0) {
        // The old skill must go first: the new one is normally of the same group, and Add would
        // otherwise keep the old.
        Drop(up.OldID);
        Add(up.NewID, up.Level);
        // The player's bindings are renewed after the maps have changed. There may be no player
        // object yet, in which case the maps alone are updated.
        if (CPlayerObject* player = MainPlayer()) {
            player->ReBindSkill();
            player->RebindSkillButton();
        }
    }
    Tell(GE_SKILL_LEVEL_UP, up.Result, up.OldID, up.NewID);
}

void SkillData::OnAdd(const MsgData_sSkillAdd& added) {
    Add(added.ID, added.Level);
    Tell(GE_SKILL_ADD, added.ID);
}

// Unlike an upgrade, which keeps the old skill's level, this forgets the level as well.
void SkillData::OnRemove(const MsgData_sSkillRemove& removed) {
    mSkillLv.erase(removed.ID);
    Drop(removed.ID);
    Tell(GE_SKILL_REMOVE, removed.ID);
}

// The list can come before the modules are set up, so they are initialized here at need. The
// pointer is checked again afterwards, and without a SkillCastMgr the list is dropped.
void SkillData::OnCDList(GameEvent ge, EventParameter* parameter) {
    ModuleMgr& modules = ModuleMgr::MM();
    if (!modules.GSkillCastMgr) modules.Initialize();
    if (SkillCastMgr* book = modules.GSkillCastMgr.Get()) book->OnSkillCDList(ge, parameter);
}

// With the groups empty, GetSkill gives 0 for each of them until the next list.
void SkillData::OnCleanup() {
    Power = 0;
    mSkills.clear();
}

void SkillData::Describe(engine::TypeBuilder<SkillData>& type) {
    type.Method<&SkillData::GetSkill>()
        .Method<&SkillData::GetSkillLv>()
        .Method<&SkillData::GetNormalAttack>()
        .Method<&SkillData::GetSkillList>()
        .Method<&SkillData::GetSkillCD>()
        .Method<&SkillData::SendLearnRequest>()
        .Method<&SkillData::SendLevelUpRequest>()
        .Method<&SkillData::SendFastLevelUpRequest>()
        .Property<&SkillData::Skills>()
        .Property<&SkillData::Power>();
}

}  // namespace Orvex
