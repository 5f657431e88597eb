-- What players do with one another: the questions that reach the player, and the menu behind each name.
Community = {}

local core = Orvex.CoreEntry
local yes, no = 1, 0

local function Model(name) return Orvex.PlayerData.Instance[name] end

-- Another player's words as plain text: what texts would take for markup looks different.
function Community.Paragraphs(words) return (words:match('^%Z*'):gsub('<', '‹')) end
-- The same in one line, for a name or what else stands beside other words.
function Community.Plain(words) return (Community.Paragraphs(words):gsub('%c', ' ')) end

local function TeamInvitation()
    local team = Model 'TeamData'
    local invitation = team:GetNextInviteJoinInfo()
    if not invitation then return end
    local leader = invitation.LeaderName
    return 10315, {Community.Plain(leader)}, function(op)
        local answer = op
        repeat  -- a yes is a no to all others, a no is one to each team that this leader has asked for since
            team.SendInviteApproveRequest(invitation.TeamID, answer, invitation.Type)
            team:RemoveFirstInviteJoinInfo()
            answer, invitation = no, team:GetNextInviteJoinInfo()
        until not invitation or op == no and invitation.LeaderName ~= leader
    end
end

local guildInvitations = {}  -- the oldest first; the models keep all other questions
local function GuildInvitation()
    local invitation = guildInvitations[1]
    if not invitation then return end
    return 10317, {invitation.inviter, invitation.guild}, function(op)
        table.remove(guildInvitations, 1)
        Model 'GuildData'.SendInviteResultRequest(invitation.id, op)
        if op == yes then
            for _, _, Answer in GuildInvitation do Answer(no) end
        end
    end
end

-- What waits for the role's yes or no. Each gives its oldest question: the text's number, the names in it, what takes
-- the answer, and whether the role itself has brought it up; or nothing. Other features add theirs.
Community.questions = {
    TeamInvitation,
    function()
        local team = Model 'TeamData'
        local request = team.JoinRequestInfos[1]
        if not request or team.AutoAgree then return end
        return 10316, {Community.Plain(request.Name)}, function(op) team:SendJoinApproveRequest(request.RoleID, op) end
    end,
    GuildInvitation,
}

-- Whoever fights by hand, or runs from another player, needs the buttons that a question would cover.
local struck = 0  -- when another player last did it
Common.Hear('GE_PLAYER_PK_HURT', function() struck = os.time() end)
local function FightsByHand()
    local player = core.gActorMgr.MainPlayer
    if player == nil then return false end
    local since = os.time() - struck  -- below 0 once the clock was set back
    if since >= 0 and since < t_constsbyname.outOfFight.fval then return true end
    return player.InInFight and not core.gAutoAIMgr.AutoFight
end

-- What questions wait for: the end of a fight, which no event tells, or of the peace that others keep after a no.
local waits = {}
local peace = 30  -- seconds, enough to reach any panel, and "Block" there
local function Wait(what, seconds)
    waits[what] = Tween.Wait(seconds):OnDone(function()
        waits[what] = nil
        Community.Ask()
    end)
end

-- Asks the next question, unless one is open, and in a fight once it is over. Whatever hides it before it has its
-- answer: it comes again with the main screen, and after the next answer of any kind.
function Community.Ask()
    if waits.fight or not core.netMgr:IsNetConnectted() then return end
    if Orvex.MainPanelMgr.Instance:IsShow('UICommonTk') then return end
    local all = Community.questions
    for i, Next in ipairs(all) do
        local text, names, Answer, isOwn = Next()
        if text and (isOwn or not waits.peace) then
            if FightsByHand() then return Wait('fight', 1) end
            local function Give(op)
                if op == no and not isOwn then
                    table.insert(all, table.remove(all, i))  -- or who asks on and on would keep the others away
                    Wait('peace', peace)
                end
                if core.netMgr:IsNetConnectted() then Answer(op) end  -- or it is asked again with the next link
            end
            return Common.ShowTipDlg(Common.GetDoc(1), Common.Phrase(text, names), function() Give(yes) end,
                                     function() Give(no) end, Common.GetDoc(2), Common.GetDoc(3))
        end
    end
end
Common.Hear('GE_TEAM_JOIN_REQUEST', Community.Ask)
Common.Hear('GE_FRIEND_ADD_APPLY', Community.Ask)
Common.Hear('GE_UI_OPEN', function(event)
    if event and event.stringParameter == 'UIMain' then Community.Ask() end
end)

Common.Hear('GE_TEAM_INVITE_REQUEST', function()
    if core.gAutoAIMgr and core.gAutoAIMgr.Config.AutoTeamAccpet then
        for _, _, Answer in TeamInvitation do Answer(yes) end
    end
    Community.Ask()
end)

Common.Hear('GE_GUILD_BE_INVITED', function(event)
    if not event then return end
    local inviter, guild = event.stringParameter:match('^(.-),(.*)$')
    for _, invitation in ipairs(guildInvitations) do
        if invitation.id == event.longParameter then return end
    end
    table.insert(guildInvitations,
                 {id = event.longParameter, inviter = Community.Plain(inviter), guild = Community.Plain(guild)})
    Community.Ask()
end)
Common.Hear('GE_CLEANUP_USER_DATA', function()
    guildInvitations = {}
    for _, wait in pairs(waits) do wait:Kill(false) end
    waits = {}
end)

-- What has changed while the link was away is told to who asks.
function Community.OnLinkBack()
    Model 'TeamData'.SendTeamInfoRequest(0)
    Model 'GuildData'.SendQueryGuildInfoRequest(0)
    Model 'FriendData'.SendFriendInfoRequest()
    Orvex.NetLogicGame.Instance:SendReqGetMailList()
    Community.Ask()
end

local function HasPanel(name)
    for _, row in pairs(t_MainPanelUI) do
        if row.panelName == name then return true end
    end
    return false
end

-- What asks another player something. If that one can't be asked, the server says so next.
local function Asking(Send)
    return function(id, name)
        Send(id)
        Common.ShowTips(Common.Phrase(10780, {name}))
    end
end

-- What can be done with anybody: `text` is its number, `when` says whether it is offered, `call` does it. Both get the
-- role's id and name. Other features add theirs.
Community.deeds = {
    {text = 10397, when = function() return HasPanel 'UIOtherPlayer' end,
     call = function(id) Panel.Open('UIOtherPlayer').ShowPlayer(id) end},
    {text = 10319, when = function(id) return not Model 'TeamData':IsInTeam(id) end,
     call = Asking(function(id) Model 'TeamData':SendInviteRequest(id, 0) end)},
    {text = 10320,
     when = function(id) return Model 'GuildData'.GuildID ~= 0 and not Model 'GuildData':IsInGuild(id) end,
     call = Asking(function(id) Model 'GuildData'.SendInviteRequest(id) end)},
    {text = 10321, when = function(id) return not Model 'FriendData':IsFriend(id) end,
     call = Asking(function(id) Model 'FriendData'.SendAddFriendRequest(id) end)},
    {text = 10322, when = function(id) return Model 'FriendData':IsFriend(id) end,
     call = function(id) Model 'FriendData'.SendRemoveRelationRequest(id, Orvex.RelationType.RELATION_TYPE_FRIEND) end},
    {text = 10323, when = function(id) return not Model 'FriendData':IsInBlackList(id) end,
     call = function(id) Model 'FriendData'.SendAddBlackRequest(id) end},
    {text = 10324, when = function(id) return Model 'FriendData':IsInBlackList(id) end,
     call = function(id) Model 'FriendData'.SendRemoveRelationRequest(id, Orvex.RelationType.RELATION_TYPE_BLACK) end},
}

-- The menu behind a name. `more` holds what is possible there besides, as in `deeds`.
function Community.Open(id, name, more)
    if id == Orvex.PlayerData.Instance.RoleID then return end
    local offered = {}
    for _, deeds in ipairs {more or {}, Community.deeds} do
        for _, deed in ipairs(deeds) do
            if not deed.when or deed.when(id, name) then offered[#offered + 1] = deed end
        end
    end
    Panel.Open('UIPlayerMenu').Show(id, Community.Plain(name), offered)
end
