-- The player makes a friend, forms a team and founds a guild. Who agrees is a second client:
-- ./run --account Partner --show demo/shows/partner.lua
local data, panels = Orvex.PlayerData.Instance, Orvex.MainPanelMgr.Instance
local team, guild, friends = data.TeamData, data.GuildData, data.FriendData
local partner

local function Picture(name)
    Show.Wait(0.7)
    Show.Picture('build/play/company_' .. name .. '.png')
end
local function Write(panel, words)
    Panel.Part(panels:GetPanel(panel).object, 'Frame/Field'):GetComponent('InputField').text = words
    Show.Tap(panel, 'Frame/Send')
end
-- A row of the list, then what its menu offers under that text.
local function Do(panel, row, deed)
    Show.Tap(panel, 'Frame/List/Viewport/Content/' .. row)
    Show.Wait(0.5)
    Show.Tap('UIPlayerMenu', 'Frame/Deeds/' .. deed)
end

Show.WaitFor('the player', function() return Orvex.CoreEntry.gActorMgr.MainPlayer ~= nil end, 60)
Show.WaitFor('the partner', function()
    friends.SendFindRequest('Partner')
    Show.Wait(1)
    partner = friends.FindRole.ID
    return partner ~= 0
end, 60)
Show.Wait(5)  -- it may still be on its way into the world
panels:Close('UIPlayerMenu')

panels:Open('UIFriends')
Show.Wait(1)
Write('UIFriends', 'Partner')
Show.Wait(0.7)
Picture('menu')
Show.Tap('UIPlayerMenu', 'Frame/Deeds/10321')
Show.WaitFor('the friend', function() return friends:IsFriend(partner) end, 20)
Picture('friends')
Do('UIFriends', 1, 10319)
Show.WaitFor('the team', function() return team:IsInTeam(partner) end, 20)
panels:Open('UITeam')
Picture('team')

panels:Open('UIGuild')
Show.Wait(1)
Write('UIGuild', 'Wolves')
Show.WaitFor('the guild', function() return guild.GuildID ~= 0 end)
guild.SendInviteRequest(partner)
Show.WaitFor('the member', function() return guild:IsInGuild(partner) end, 20)
Show.Tap('UIGuild', 'Frame/ToggleGroup/Tab1')
Do('UIGuild', 2, 10385)
Show.WaitFor('the promotion', function() return guild:GetMemberInfo(partner).Pos == 2 end)
Picture('guild')

-- The partner goes on talking to the team and the guild. Who is blocked isn't heard any more.
local chat, Channels = data.ChatData, Orvex.ChatChannel
local function Heard()
    return #(chat:GetMessages(Channels.CHAT_CHANNEL_TEAM) or {}), #(chat:GetMessages(Channels.CHAT_CHANNEL_GUILD) or {})
end
Show.WaitFor('a line to the team and one to the guild', function()
    local ofTeam, ofGuild = Heard()
    return ofTeam > 0 and ofGuild > 0
end)
Do('UIGuild', 2, 10323)
Show.WaitFor('the blocked partner', function() return friends:IsInBlackList(partner) end)
local ofTeam, ofGuild = Heard()
Show.Wait(4)
local teamNow, guildNow = Heard()
Show.Log('lines while the partner is blocked: ' .. teamNow - ofTeam + guildNow - ofGuild)
Do('UIGuild', 2, 10324)
Do('UIGuild', 2, 10388)
Show.WaitFor('the farewell', function() return not guild:IsInGuild(partner) end)
guild.SendDismissGuildRequest()
Show.WaitFor('no guild', function() return guild.GuildID == 0 end)

panels:Open('UIMain')
Show.Tap('UIMain', 'TaskAndTeam/Tabs/Team')
Picture('main')
team.SendQuitRequest()
Show.WaitFor('the end', function() return team.TeamID == 0 end)
