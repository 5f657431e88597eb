#include "client/features/social/GuildData.h"

#include "client/core/tools/UiUtil.h"
#include "client/net/game/Hear.h"
#include "client/net/records/Guild.h"

namespace Orvex {

void GuildData::RegisterNetMsg() {
    Hear<&GuildData::OnCleanup>(GE_CLEANUP_USER_DATA, this);
    Hear<&GuildData::OnGuildInfo>(NetMsgDef::S_GUILD_INFO, this);
    Hear<&GuildData::OnMemberList>(NetMsgDef::S_GUILD_MEMBER_LIST, this);
}

void GuildData::OnGuildInfo(const MsgData_sQueryMyGuildInfo& guild) {
    GuildID = guild.GuidId;
    GuildName = UiUtil::GetNetString(guild.GuildName);
}

void GuildData::OnMemberList(const MsgData_sQueryMyGuildMems& members) {
    m_members.clear();
    for (const MsgData_sRespGuildMemsVo& member : members.GuildMemList) m_members.insert(member.Gid);
}

void GuildData::OnCleanup() {
    GuildID = 0;
    GuildName.clear();
    m_members.clear();
}

}  // namespace Orvex
