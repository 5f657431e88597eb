#pragma once

#include <cstdint>
#include <unordered_set>

#include "engine/core/World.h"

namespace Orvex {

struct MsgData_sTeamInfo;
struct MsgData_sTeamRoleExit;
struct MsgData_sTeamRoleJoin;

/// The team of the player's role.
class TeamData final : public engine::WorldModule {
public:
    static TeamData& Instance() { return engine::World::Current().Module<TeamData>(); }

    explicit TeamData(engine::World&) {}
    TeamData(const TeamData&) = delete;

    /// Once, when the scripts have started.
    void RegisterNetMsg();

    int64_t TeamID = 0;  // 0 without one
    /// A member of it.
    bool IsInTeam(int64_t id) const { return TeamID != 0 && m_members.contains(id); }

    int32_t TargetID = 1000;  // what the team is for
    int32_t PowerLimit = 0;
    int32_t GloryLevelLimit = 0;

    /// 0 is the role's own.
    static void SendTeamInfoRequest(int64_t id);
    void SendEnterTeamDungeonRequest(int32_t prepare, int32_t type);

private:
    void OnTeamInfo(const MsgData_sTeamInfo& team);
    void OnMemberJoin(const MsgData_sTeamRoleJoin& member);
    void OnMemberExit(const MsgData_sTeamRoleExit& member);
    void Leave();

    std::unordered_set<int64_t> m_members;
};

}  // namespace Orvex
