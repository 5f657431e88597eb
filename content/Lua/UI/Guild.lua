-- The role's guild, or those that it could join. Injected: frame.
local data = Orvex.PlayerData.Instance
local guild = data.GuildData
local Job = Orvex.GuildJobType
local accept, refuse, apply = 0, 1, 1
local others = {}
local show

local function InGuild() return guild.GuildID ~= 0 end
local function Position() return guild.GuildInfo and guild.GuildInfo.Pos or 0 end
local function PositionOf(id) return guild:GetMemberInfo(id).Pos end
local function Outranks(id) return Position() >= Job.GUILD_POS_DEPUTE_MASTER and Position() > PositionOf(id) end

-- What a leader can do with a member.
local command = {
    {text = 10385, when = function(id) return Outranks(id) and PositionOf(id) + 1 < Position() end,
     call = function(id) guild.SendChangePosRequest(id, PositionOf(id) + 1) end},
    {text = 10386, when = function(id) return Outranks(id) and PositionOf(id) > Job.GUILD_POS_MEM end,
     call = function(id) guild.SendChangePosRequest(id, PositionOf(id) - 1) end},
    {text = 10387, when = function() return Position() == Job.GUILD_POS_MASTER end,
     call = function(id) guild.SendChangeLeaderRequest(id) end},
    {text = 10388, when = Outranks, call = function(id) guild.SendKickMemeberRequest(id) end},
}

local function Members()
    local rows = {}
    for i, member in ipairs(guild.MemberList) do
        local name = Community.Plain(member.Name)
        rows[i] = {label = name, isOff = member.Online ~= 1,
                   note = Common.GetDoc(10389, t_guildpos[member.Pos].posname .. '&' .. member.Level),
                   value = Panel.Number(member.Contribute),
                   call = function() Community.Open(member.Gid, name, command) end}
    end
    return rows
end

local function Applicants()
    local rows = {}
    for i, role in ipairs(guild.ApplysList) do
        local name = Community.Plain(role.Name)
        local function Answer(op) return function() guild.SendVerifyOneApplyRequest(op, role.Gid) end end
        rows[i] = {label = name, note = Common.GetDoc(10037, tostring(role.Level)), value = Panel.Number(role.Power),
                   call = function()
                       Common.ShowTipDlg(Common.GetDoc(1), Common.GetDoc(10390, name), Answer(accept), Answer(refuse),
                                         Common.GetDoc(2), Common.GetDoc(3))
                   end}
    end
    return rows
end

-- What the guild has, and what a member can do for it.
local function Deeds()
    local info = guild.GuildInfo
    if not InGuild() then return {} end
    local rows = {
        {icon = 'Common:guild', label = Community.Plain(guild.GuildName), value = Panel.Number(info.Power),
         note = Common.GetDoc(10391, info.Level .. '&' .. info.Rank)},
        {icon = 'Common:scroll', label = Common.GetDoc(10392), note = Community.Plain(guild.Notice)},
        {icon = 'Common:up', label = Common.GetDoc(10393), value = Panel.Number(info.Captial),
         note = Common.GetDoc(10394), call = guild.SendLevelUpGuildRequest},
        {icon = 'Common:chest', label = Common.GetDoc(10395), value = tostring(guild:GetResNumber(1001)),
         note = Common.GetDoc(10396), call = function() guild.SendContributeRequest(1001, 1) end},
    }
    for i, made in ipairs(guild.PrayState) do
        rows[#rows + 1] = {icon = 'Common:heart', label = Common.GetDoc(10305, tostring(i)), isOff = made == 1,
                           note = Common.GetDoc(made == 1 and 10306 or 10307),
                           call = made ~= 1 and function() guild.SendPrayOPRequest(i) end or nil}
    end
    return rows
end

local function Others()
    local rows = {}
    for i, other in ipairs(others) do
        rows[i] = {icon = 'Common:guild', label = Community.Plain(other.GuildName), isOff = other.AppleFlag == 1,
                   note = Common.GetDoc(10308, Community.Plain(other.GuildMasterName) .. '&' .. other.MemeCnt),
                   value = Common.GetDoc(10037, tostring(other.Level)),
                   call = not InGuild() and function() guild.SendApplyGuildRequest(other.GuildId, apply) end or nil}
    end
    return rows
end

local function Leave()
    local isLast = Position() == Job.GUILD_POS_MASTER
    Common.ShowTipDlg(Common.GetDoc(1), Common.GetDoc(isLast and 10309 or 10310),
                      isLast and guild.SendDismissGuildRequest or guild.SendQuitGuildRequest, nil, Common.GetDoc(2),
                      Common.GetDoc(3))
end

local function AskForOthers() guild.SendGuildListRequest(1, 20, false) end

function OnShow() show(InGuild() and 1 or 4) end

function Awake()
    local founding = {hint = 10311, text = 10312, most = 32,
                      call = function(name)
                          guild.SendCreateGuildRequest(name, Common.GetDoc(10313, Community.Plain(name)))
                      end}
    local notice = {hint = 10392, text = 10314, most = 128,
                    call = function(words) guild.SendChangeNoticeRequest(words) end}
    show = Panel.People(frame, {
        {title = 10336, empty = 10303, rows = Members, ask = guild.SendQueryGuildMemberRequest,
         other = function() return InGuild() and {text = 10302, call = Leave} or nil end},
        {title = 10352, empty = 10353, rows = Applicants, ask = function() guild:SendQueryApplyListRequest() end},
        {title = 10304, empty = 10303, rows = Deeds,
         field = function() return Position() >= Job.GUILD_POS_DEPUTE_MASTER and notice or nil end},
        {title = 10301, empty = 10300, rows = Others, ask = AskForOthers,
         field = function() return not InGuild() and founding or nil end},
    })
    for _, event in ipairs {'INFO', 'MEMBER_LIST', 'UPDATE', 'UPDATE_NOTICE', 'APPLY_LIST', 'VERIFY_APPLY',
                            'CONTRIBUTE', 'UPDATE_MY_INFO', 'PRAY_INFO', 'KICK_MEMBER'} do
        Panel.Hear(self, 'GE_GUILD_' .. event, function() show() end)
    end
    Panel.Hear(self, 'GE_GUILD_LIST', function(event)
        others = event.objParameter
        show()
    end)
    Panel.Hear(self, 'GE_GUILD_APPLY_NUMBER', function() guild:SendQueryApplyListRequest() end)
    Panel.Hear(self, 'GE_GUILD_APPLY', AskForOthers)
    for _, event in ipairs {'CREATE', 'QUIT', 'DISMISS', 'LEVEL_UP', 'CHANGE_POS', 'CHANGE_LEADER', 'PRAY'} do
        Panel.Hear(self, 'GE_GUILD_' .. event, function(answer)
            if answer.intParameter ~= 0 then Common.ShowTips(Common.GetDoc(10052)) end
            show()
        end)
    end
end
