-- The role's guild, or those that it could join. Injected: frame.
local data = Orvex.PlayerData.Instance
local guild = data.GuildData
local Job = Orvex.GuildJobType
local accept, refuse = 0, 1
local withdraw, apply = 0, 1
local potion = 1001
local others = {}
local show

local function Ask(text, values, onOk, onCancel)
    Common.ShowTipDlg(Common.GetDoc(1), Common.Phrase(text, values), onOk, onCancel, Common.GetDoc(2), Common.GetDoc(3))
end

local function InGuild() return guild.GuildID ~= 0 end
local function Position() return guild.GuildInfo and guild.GuildInfo.Pos or 0 end
local function Leads() return Position() >= Job.GUILD_POS_DEPUTE_MASTER end
local function PositionOf(id)
    local member = guild:GetMemberInfo(id)  -- it may have left while the menu behind its name is open
    return member and member.Pos or 0
end
local function PositionName(pos) return t_guildpos[pos] and t_guildpos[pos].posname or '' end
local function Outranks(id) return Leads() and Position() > PositionOf(id) end

-- What can be done with a member, most of it by leaders.
local command = {
    {text = 10385, when = function(id) return Outranks(id) and PositionOf(id) + 1 < Position() end,
     call = function(id) guild.SendChangePosRequest(id, PositionOf(id) + 1) end},
    {text = 10386, when = function(id) return Outranks(id) and PositionOf(id) > Job.GUILD_POS_MEM end,
     call = function(id) guild.SendChangePosRequest(id, PositionOf(id) - 1) end},
    {text = 10387, when = function() return Position() == Job.GUILD_POS_MASTER end,
     call = function(id) guild.SendChangeLeaderRequest(id) end},
    {text = 10388, when = Outranks, call = function(id) guild.SendKickMemeberRequest(id) end},
    {text = 10732, when = function(id) return id == guild.MasterID end, call = function() guild.SendQueryTanhe() end},
}

local function Members()
    local rows = {}
    for i, member in ipairs(guild.MemberList) do
        local name = Community.Plain(member.Name)
        rows[i] = {label = name, isOff = member.Online ~= 1,
                   note = Common.GetDoc(10389, PositionName(member.Pos) .. '&' .. member.Level),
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
                   call = function() Ask(10390, {name}, Answer(accept), Answer(refuse)) end}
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
        {icon = 'Common:scroll', label = Common.GetDoc(10392), note = Community.Plain(guild.Notice), call = function()
            Common.ShowTipSinginDlg(Common.GetDoc(10392), Community.Paragraphs(guild.Notice))
        end},
        {icon = 'Common:up', label = Common.GetDoc(10393), value = Panel.Number(info.Captial),
         note = Common.GetDoc(10394), call = guild.SendLevelUpGuildRequest, answers = {'GE_GUILD_LEVEL_UP'}},
        {icon = 'Common:chest', label = Common.GetDoc(10395), value = tostring(guild:GetResNumber(potion)),
         note = Common.GetDoc(10396), answers = {'GE_GUILD_CONTRIBUTE'}, call = function()
             if ModelManager.BagDataModel:GetItemNumber(0, potion) == 0 then
                 return Common.ShowTips(Common.GetDoc(10052))
             end
             guild.SendContributeRequest(potion, 1)
         end},
    }
    rows[#rows + 1] = {icon = 'Common:gem', label = Common.GetDoc(10703), value = Panel.Number(info.Contribution),
                       note = Common.GetDoc(10707, tostring(info.TotalContribution))}
    for i, made in ipairs(guild.PrayState) do
        rows[#rows + 1] = {icon = 'Common:heart', label = Common.GetDoc(10305, tostring(i)), isOff = made == 1,
                           note = Common.GetDoc(made == 1 and 10306 or 10307), answers = {'GE_GUILD_PRAY'},
                           call = made ~= 1 and function() guild.SendPrayOPRequest(i) end or nil}
    end
    return rows
end

-- The skills that the guild offers, and its aid.
local idsOfSkill = 100  -- of which the level is the rest
local function Skills()
    local info, aid = guild.GuildInfo, guild.AidInfo
    if not InGuild() then return {} end
    local rows = {}
    for id, row in ipairs(t_guildskill) do
        local level = guild:GetGuildSkill(id) % idsOfSkill
        local isOpen = info.GuildSkillList[id].OpenFlag == 1
        rows[id] = {icon = isOpen and 'Common:skill' or 'Common:lock', label = row.name, isOff = not isOpen,
                    note = Common.GetDoc(isOpen and 10719 or 10720,
                                         tostring(isOpen and row.price * (level + 1) or row.funds)),
                    value = level > 0 and Common.GetDoc(10037, tostring(level)) or '',
                    answers = {'GE_GUILD_LEVEL_UP_MY_SKIL', 'GE_GUILD_LEVEL_UP_SKILL'},
                    call = function()
                        if isOpen then return guild.SendLevelUpMySkillRequest(id) end
                        if Leads() then return guild.SendLevelUpGuildSkillRequest(id) end
                        Common.ShowTips(Common.GetDoc(10721))
                    end}
    end
    if not aid then return rows end
    rows[#rows + 1] = {icon = 'Common:up', label = Common.GetDoc(10722),
                       note = Common.GetDoc(10723, aid.Att .. '&' .. aid.Def .. '&' .. aid.MaxHP),
                       value = Common.GetDoc(10037, tostring(aid.AidLevel)),
                       call = function() guild.SendAidLevelUpRequest() end, answers = {'GE_GUILD_AID_LEVEL_UP'}}
    rows[#rows + 1] = {icon = 'Common:gem', label = Common.GetDoc(10724), note = Common.GetDoc(10725),
                       call = function() guild.SendAidBapRequest() end, answers = {'GE_GUILD_AID_BAP'}}
    return rows
end

-- The guild that stands with the own one, or those that want to.
local function AllyID() return InGuild() and guild.GuildInfo.AllianceGuildId or 0 end
local function Allies()
    local rows, ally = {}, guild.AllianceInfo
    if AllyID() == 0 then
        for i, other in ipairs(guild.AllianceApplysList) do
            local name = Community.Plain(other.Name)
            local function Answer(op)
                return function() guild.SendAllianceApplysVerifyRequest(op, {other.Id}) end
            end
            rows[i] = {icon = 'Common:guild', label = name, note = Common.GetDoc(10037, tostring(other.Level)),
                       value = Panel.Number(other.Power),
                       call = function() Ask(10728, {name}, Answer(accept), Answer(refuse)) end}
        end
    elseif ally then
        rows[1] = {icon = 'Common:guild', label = Community.Plain(ally.GuildName), value = Panel.Number(ally.Power),
                   note = Common.GetDoc(10391, ally.Level .. '&' .. ally.Rank)}
        for _, member in ipairs(ally.GuildMemList) do
            rows[#rows + 1] = {label = Community.Plain(member.Name), isOff = member.Online ~= 1,
                               note = Common.GetDoc(10389, PositionName(member.Pos) .. '&' .. member.Level),
                               value = Panel.Number(member.Power)}
        end
    end
    return rows
end
local function AskForAllies()
    if AllyID() == 0 then return guild:SendQueryAllianceApplysRequest() end
    Orvex.CoreEntry.netMgr:send(Orvex.NetMsgDef.C_GUILD_QUERY_ALLIANCE_INFO, Orvex.MsgData_cQueryAllianceGuildInfo())
end

-- What has happened, the last first.
local function News()
    local rows, texts = {}, 10710
    for _, event in ipairs(guild.EventList) do
        local words, time = Common.Phrase(texts + event.Id, {Community.Plain(event.Param)}),
                            os.date('%Y-%m-%d %H:%M', event.Time)
        table.insert(rows, 1, {icon = 'Common:scroll', label = words, note = time,
                               call = function() Common.ShowTipSinginDlg(time, words) end})
    end
    return rows
end

-- To whom one can belong, or be allied with.
local function Choose(other)
    if not InGuild() then
        return guild.SendApplyGuildRequest(other.GuildId, other.AppleFlag == 1 and withdraw or apply)
    end
    if Position() ~= Job.GUILD_POS_MASTER or AllyID() ~= 0 or other.GuildId == guild.GuildID then return end
    Ask(10727, {Community.Plain(other.GuildName)}, function() guild:SendGuildAllianceRequest(other.GuildId) end)
end
local function Others()
    local rows = {}
    for i, other in ipairs(others) do
        rows[i] = {icon = 'Common:guild', label = Community.Plain(other.GuildName), isOff = other.AppleFlag == 1,
                   note = Common.Phrase(10308, {Community.Plain(other.GuildMasterName), other.MemeCnt}),
                   value = Common.GetDoc(other.AppleFlag == 1 and 10708 or 10037, tostring(other.Level)),
                   call = function() Choose(other) end}
    end
    return rows
end

local function Leave()
    local isLast = Position() == Job.GUILD_POS_MASTER
    Ask(isLast and 10309 or 10310, {}, isLast and guild.SendDismissGuildRequest or guild.SendQuitGuildRequest)
end

local function AskForOthers() guild.SendGuildListRequest(1, 20, false) end

local function LetsAllIn() return guild.GuildInfo.Autoagree == 1 end

-- Members begin with their guild, others with those that they could join.
local wasMember
function OnShow()
    wasMember = InGuild()
    show(wasMember and 1 or 7)
end
local function Refresh()
    if InGuild() ~= wasMember then return OnShow() end
    show()
end

function Awake()
    local founding = {hint = 10311, text = 10312, most = 32,
                      call = function(name)
                          guild.SendCreateGuildRequest(name, Common.Phrase(10313, {Community.Plain(name)}))
                      end}
    local notice = {hint = 10392, text = 10314, most = 128,
                    call = function(words) guild.SendChangeNoticeRequest(words) end}
    show = Panel.People(frame, {
        {title = 10336, empty = 10303, rows = Members, ask = guild.SendQueryGuildMemberRequest,
         other = function() return InGuild() and {text = 10302, call = Leave} or nil end},
        {title = 10352, empty = 10353, rows = Applicants, ask = function() guild:SendQueryApplyListRequest() end,
         waits = function() return InGuild() and guild.GuildInfo.ApplyNum > 0 end,
         other = function()
             return Leads() and {text = LetsAllIn() and 10354 or 10355, call = function()
                 guild:SendSetAutoVerifyRequest(LetsAllIn() and 0 or 1, 1)
                 show()
             end} or nil
         end},
        {title = 10304, empty = 10303, rows = Deeds, field = function() return Leads() and notice or nil end},
        {title = 10031, empty = 10303, rows = Skills},
        {title = 10704, empty = 10705, rows = Allies, ask = AskForAllies,
         waits = function() return AllyID() == 0 and #guild.AllianceApplysList > 0 end,
         other = function()
             return AllyID() ~= 0 and Position() == Job.GUILD_POS_MASTER and {text = 10730, call = function()
                 guild:SendGuildAllianceRequest(0)  -- from now on it stands with itself alone
             end} or nil
         end},
        {title = 10706, empty = 10718, rows = News, ask = function() guild.SendQueryGuildEventRequest() end},
        {title = 10301, empty = 10300, rows = Others, ask = AskForOthers,
         field = function() return not InGuild() and founding or nil end},
    })
    for _, event in ipairs {'INFO', 'MEMBER_LIST', 'UPDATE', 'UPDATE_NOTICE', 'APPLY_LIST', 'VERIFY_APPLY',
                            'CONTRIBUTE', 'UPDATE_MY_INFO', 'PRAY_INFO', 'KICK_MEMBER', 'EVENT_LIST', 'AID_INFO',
                            'ALLIANCE_INFO', 'ALLIANCE_APPLY_LIST', 'ALLIANCE_VERIFY_APPLY', 'DISMISS_ALLIANCE'} do
        Panel.Hear(self, 'GE_GUILD_' .. event, Refresh)
    end
    Panel.Hear(self, 'GE_GUILD_LIST', function(event)
        others = event.objParameter
        show()
    end)
    Panel.Hear(self, 'GE_GUILD_APPLY_NUMBER', function() guild:SendQueryApplyListRequest() end)
    Panel.Hear(self, 'GE_GUILD_APPLY', AskForOthers)
    Panel.Hear(self, 'GE_GUILD_CREATE_ALLIANCE', function(event)
        local asked = 2
        if event.intParameter ~= 0 then
            Common.ShowTips(Common.GetDoc(event.intParameter == asked and 10729 or 10052))
        else
            AskForAllies()
        end
        Refresh()
    end)
    Panel.Hear(self, 'GE_GUILD_TANHE_QUERY', function(event)
        if event.intParameter ~= 0 then return Common.ShowTips(Common.GetDoc(10734)) end
        Ask(10733, {Community.Plain(guild.MasterName)}, guild.SendTanhe)
    end)
    for _, event in ipairs {'CREATE', 'QUIT', 'DISMISS', 'LEVEL_UP', 'CHANGE_POS', 'CHANGE_LEADER', 'PRAY', 'TANHE',
                            'LEVEL_UP_SKILL', 'LEVEL_UP_MY_SKIL', 'AID_LEVEL_UP'} do
        Panel.Hear(self, 'GE_GUILD_' .. event, function(answer)
            if answer.intParameter ~= 0 then Common.ShowTips(Common.GetDoc(10052)) end
            Refresh()
        end)
    end
end
