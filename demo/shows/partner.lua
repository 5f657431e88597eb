-- Agrees to whatever another player asks, and talks to team and guild: see company.lua.
local panels = Orvex.MainPanelMgr.Instance

Show.WaitFor('the player', function() return Orvex.CoreEntry.gActorMgr.MainPlayer ~= nil end, 60)
for question = 1, 3 do
    Show.WaitFor('question ' .. question, function() return panels:IsShow('UICommonTk') end, 90)
    Show.Wait(0.7)
    Show.Picture('build/play/partner_' .. question .. '.png')
    Show.Tap('UICommonTk', 'Frame/Answers/OK')
end
local chat, Channels = Orvex.PlayerData.Instance.ChatData, Orvex.ChatChannel
for line = 1, 15 do
    for _, channel in ipairs {Channels.CHAT_CHANNEL_TEAM, Channels.CHAT_CHANNEL_GUILD} do
        chat:SendChatMessageRequest(channel, 0, 'Line ' .. line)
    end
    Show.Wait(1)
end
Show.Picture('build/play/partner_end.png')
