#pragma once

#include <cstdint>
#include <string>
#include <unordered_set>

#include "engine/core/World.h"

namespace Orvex {

struct MsgData_sQueryMyGuildInfo;
struct MsgData_sQueryMyGuildMems;

/// The guild that the role is in.
class GuildData final : public engine::WorldModule {
public:
    static GuildData& Instance() { return engine::World::Current().Module<GuildData>(); }

    explicit GuildData(engine::World&) {}
    GuildData(const GuildData&) = delete;

    /// Once, when the scripts have started.
    void RegisterNetMsg();

    int64_t GuildID = 0;    // 0 without one
    std::string GuildName;  // empty without one
    /// A member of it.
    bool IsInGuild(int64_t id) const { return GuildID != 0 && m_members.contains(id); }

private:
    void OnGuildInfo(const MsgData_sQueryMyGuildInfo& guild);
    void OnMemberList(const MsgData_sQueryMyGuildMems& members);
    void OnCleanup();

    std::unordered_set<int64_t> m_members;
};

}  // namespace Orvex
