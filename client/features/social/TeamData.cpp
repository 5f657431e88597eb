#include "client/features/social/TeamData.h"

#include "client/features/player/PlayerData.h"
#include "client/net/game/Hear.h"
#include "client/net/game/Request.h"
#include "client/net/records/Dungeons.h"
#include "client/net/records/Team.h"

namespace Orvex {

void TeamData::RegisterNetMsg() {
    Hear<&TeamData::Leave>(GE_CLEANUP_USER_DATA, this);
    Hear<&TeamData::OnTeamInfo>(NetMsgDef::S_TEAM_INFO, this);
    Hear<&TeamData::OnMemberJoin>(NetMsgDef::S_TEAM_ROLE_JOIN, this);
    Hear<&TeamData::OnMemberExit>(NetMsgDef::S_TEAM_EXIT, this);
}

void TeamData::OnTeamInfo(const MsgData_sTeamInfo& team) {
    Leave();
    TeamID = team.TeamID;
    for (const MsgData_sTeamRole& member : team.RoleList) m_members.insert(member.RoleID);
    Raise(GE_TEAM_INFO);
}

void TeamData::OnMemberJoin(const MsgData_sTeamRoleJoin& member) {
    m_members.insert(member.RoleID);
    Raise(GE_TEAM_JOIN, EventParameter::Get(member.RoleID));
}

void TeamData::OnMemberExit(const MsgData_sTeamRoleExit& member) {
    if (member.RoleID == PlayerData::Instance().RoleID) {
        Leave();
        return Raise(GE_TEAM_INFO);
    }
    m_members.erase(member.RoleID);
    Raise(GE_TEAM_EXIT, EventParameter::Get(member.RoleID));
}

void TeamData::Leave() {
    TeamID = 0;
    m_members.clear();
}
void TeamData::SendTeamInfoRequest(int64_t id) { Send<MsgData_cTeamInfo>("", id); }

void TeamData::SendEnterTeamDungeonRequest(int32_t prepare, int32_t type) {
    Send<MsgData_cEnterDulpPrepare>("", prepare, type);
}

}  // namespace Orvex
