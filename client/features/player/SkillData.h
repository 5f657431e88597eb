#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "client/core/EventMgr.h"
#include "client/net/NetClientThread.h"
#include "engine/core/World.h"

namespace Orvex {

struct MsgData_sSkillAdd;
struct MsgData_sSkillLearnResult;
struct MsgData_sSkillLevelUp;
struct MsgData_sSkillListResult;
struct MsgData_sSkillRemove;

/// The skills that the role has learned: one of each group, which its upgrades replace.
class SkillData final : public engine::WorldModule {
public:
    static SkillData& Instance() { return engine::World::Current().Module<SkillData>(); }

    explicit SkillData(engine::World&) {}
    SkillData(const SkillData&) = delete;

    /// Once, when the scripts have started.
    void RegisterNetMsg();

    /// 0 when the role has none of that group.
    int GetSkill(int gid) const;
    /// 0 for an unknown skill.
    int GetSkillLv(int id) const;
    /// Of the role's profession.
    static std::vector<int> GetNormalAttack();
    /// One for each group of the profession, 0 where none is learned.
    std::vector<int> GetSkillList() const;
    /// Milliseconds that are left.
    static float GetSkillCD(int skillID);

    // Nothing changes before the server has answered.

    static void SendLearnRequest(int id);
    static void SendLevelUpRequest(int id);
    static void SendFastLevelUpRequest(int id);

    const std::map<int, int>& Skills() const { return mSkills; }
    int64_t Power = 0;  // of the role in a fight

    static void Describe(engine::TypeBuilder<SkillData>& type);

private:
    void Add(int id, int level);
    void Drop(int id);
    void OnList(const MsgData_sSkillListResult& list);
    void OnLearn(const MsgData_sSkillLearnResult& learnt);
    void OnLevelUp(const MsgData_sSkillLevelUp& up);
    void OnAdd(const MsgData_sSkillAdd& added);
    void OnRemove(const MsgData_sSkillRemove& removed);
    void OnCDList(GameEvent ge, EventParameter* parameter);
    void OnCleanup();

    std::map<int, int> mSkills;   // by group
    std::map<int, int> mSkillLv;  // by skill; keeps the levels of the last role
};

}  // namespace Orvex
