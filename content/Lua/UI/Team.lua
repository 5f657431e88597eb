-- The role's team, and whom it could be with. Injected: frame.
local data = Orvex.PlayerData.Instance
local team = data.TeamData
local captain, letIn = 1, 1
local show

local function InTeam() return team.TeamID ~= 0 end
local function IsCaptain() return team.CaptainRoleID == data.RoleID end
local function Name(record) return Community.Plain(record.RoleName) end

-- What a captain can do with a member.
local command = {
    {text = 10338, when = function(id) return IsCaptain() and not team:IsRobot(id) end,
     call = function(id) team.SendTransferRequest(id) end},
    {text = 10339, when = IsCaptain, call = function(id) team.SendFireRequest(id) end},
}

local function Members()
    local rows = {}
    for i, member in ipairs(team.Members) do
        rows[i] = {
            label = Name(member), isOff = member.Online ~= 1,
            note = Common.GetDoc(member.TeamPos == captain and 10340 or 10037, tostring(member.Level)),
            value = Panel.Number(member.HP) .. ' / ' .. Panel.Number(member.MaxHP),
            call = function() Community.Open(member.RoleID, Name(member), command) end,
        }
    end
    return rows
end

local function Around()
    local rows = {}
    for i, role in ipairs(team.NearbyRoles) do
        rows[i] = {label = Name(role), note = Common.GetDoc(10037, tostring(role.Level)),
                   value = Panel.Number(role.Power),
                   call = function() Community.Open(role.RoleID, Name(role)) end}
    end
    return rows
end

local function Teams()
    local rows = {}
    for _, other in ipairs(team.NearbyTeam) do
        local function Apply()
            if InTeam() then return Common.ShowTips(Common.GetDoc(10880)) end
            team.SendApplyRequest(other.TeamID, false)
            Common.ShowTips(Common.GetDoc(10342))
        end
        if other.TeamID ~= team.TeamID then
            rows[#rows + 1] = {icon = 'Common:team', label = Community.Plain(other.LeaderName),
                               note = Common.GetDoc(10037, tostring(other.AverageRoleLevel)),
                               value = other.RoleNum .. ' / ' .. Orvex.TeamData.TEAM_MEMBER_MAX,
                               call = Apply}
        end
    end
    return rows
end

local function Requests()
    local rows = {}
    for i, request in ipairs(team.JoinRequestInfos) do
        rows[i] = {label = Community.Plain(request.Name), note = Common.GetDoc(10037, tostring(request.Level)),
                   value = Common.GetDoc(10343), answers = {'GE_TEAM_JOIN', 'GE_TEAM_INFO'},
                   call = function() team:SendJoinApproveRequest(request.RoleID, letIn) end}
    end
    return rows
end

function OnShow() show(InTeam() and 1 or 2) end

function Awake()
    show = Panel.People(frame, {
        {title = 10344, empty = 10345, rows = Members,
         other = function() return InTeam() and {text = 10346, call = team.SendQuitRequest} or nil end,
         main = function()
             return not InTeam() and {text = 10347, call = function() team.SendCreateTeamRequest(0) end} or nil
         end},
        {title = 10348, empty = 10349, rows = Around, ask = function() team:SendNearbyRoleRequest() end},
        {title = 10350, empty = 10351, rows = Teams, ask = function() team:SendNearbyTeamRequest() end},
        {title = 10352, empty = 10353, rows = Requests, waits = function() return #team.JoinRequestInfos > 0 end,
         other = function()
             return {text = team.AutoAgree and 10354 or 10355, call = function()
                 team.AutoAgree = not team.AutoAgree
                 show()
             end}
         end},
        {title = 10735, rows = Panel.Fights},
    })
    for _, event in ipairs {'INFO', 'JOIN', 'EXIT', 'JOIN_REQUEST', 'NEARBY_TEAM', 'NEARBY_ROLE', 'ROLE_UPDATE',
                            'ROLE_UPDATE_HPMP'} do
        Panel.Hear(self, 'GE_TEAM_' .. event, function() show() end)
    end
    Panel.Hear(self, 'GE_PLAYER_PK_MODE', function() show() end)
end
