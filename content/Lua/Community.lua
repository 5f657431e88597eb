-- What players do with one another: the questions that reach the player, and the menu behind each name.
Community = {}

local core = Orvex.CoreEntry
local yes, no = 1, 0

local function Model(name) return Orvex.PlayerData.Instance[name] end

-- Another player's name or words as plain text: without what texts would take for markup or the end of a value.
function Community.Plain(words) return (words:match('^%Z*'):gsub('[<&]', '')) end

-- `answer` gets yes or no.
local function Ask(text, names, answer)
    Common.ShowTipDlg(Common.GetDoc(1), Common.GetDoc(text, names), function() answer(yes) end,
                      function() answer(no) end, Common.GetDoc(2), Common.GetDoc(3))
end

-- The oldest first. One whose question gave way to another is asked again with the next.
local function AnswerInvitation()
    local team = Model 'TeamData'
    local invitation = team:GetNextInviteJoinInfo()
    if not invitation then return end
    local function Answer(op)
        team.SendInviteApproveRequest(invitation.TeamID, op, invitation.Type)
        team:RemoveFirstInviteJoinInfo()
        AnswerInvitation()
    end
    if core.gAutoAIMgr and core.gAutoAIMgr.Config.AutoTeamAccpet then return Answer(yes) end
    Ask(10315, Community.Plain(invitation.LeaderName), Answer)
end
Common.Hear('GE_TEAM_INVITE_REQUEST', AnswerInvitation)

Common.Hear('GE_TEAM_JOIN_REQUEST', function()
    local team = Model 'TeamData'
    local request = team.JoinRequestInfos[1]
    if not request or team.AutoAgree then return end
    Ask(10316, Community.Plain(request.Name), function(op) team:SendJoinApproveRequest(request.RoleID, op) end)
end)

Common.Hear('GE_GUILD_BE_INVITED', function(event)
    if not event then return end
    local inviter, guild = event.stringParameter:match('^(.-),(.*)$')
    local id = event.longParameter
    Ask(10317, Community.Plain(inviter) .. '&' .. Community.Plain(guild), function(op)
        Model 'GuildData'.SendInviteResultRequest(id, op)
    end)
end)

local function AnswerApplication()
    local friends = Model 'FriendData'
    local role = friends:GetFirstAddApplyInfo()
    if not role then return end
    Ask(10318, Community.Plain(role.Name), function(op)
        friends.SendApproveOnRequest(role.ID, op)
        friends:RemoveAddApplyInfo(role.ID)
        AnswerApplication()
    end)
end
Common.Hear('GE_FRIEND_ADD_APPLY', AnswerApplication)

local function HasPanel(name)
    for _, row in pairs(t_MainPanelUI) do
        if row.panelName == name then return true end
    end
    return false
end

-- What can be done with anybody: `text` is its number, `when` says whether it is offered, `call` does it. Both get the
-- role's id and name. Other features add theirs.
Community.deeds = {
    {text = 10397, when = function() return HasPanel 'UIOtherPlayer' end,
     call = function(id) Panel.Open('UIOtherPlayer').ShowPlayer(id) end},
    {text = 10319, when = function(id) return not Model 'TeamData':IsInTeam(id) end,
     call = function(id) Model 'TeamData':SendInviteRequest(id, 0) end},
    {text = 10320,
     when = function(id) return Model 'GuildData'.GuildID ~= 0 and not Model 'GuildData':IsInGuild(id) end,
     call = function(id) Model 'GuildData'.SendInviteRequest(id) end},
    {text = 10321, when = function(id) return not Model 'FriendData':IsFriend(id) end,
     call = function(id) Model 'FriendData'.SendAddFriendRequest(id) end},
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
