-- Agrees to whatever another player asks: see company.lua.
local panels = Orvex.MainPanelMgr.Instance

Show.WaitFor('the player', function() return Orvex.CoreEntry.gActorMgr.MainPlayer ~= nil end, 60)
for question = 1, 3 do
    Show.WaitFor('question ' .. question, function() return panels:IsShow('UICommonTk') end, 90)
    Show.Wait(0.7)
    Show.Picture('build/play/partner_' .. question .. '.png')
    Show.Tap('UICommonTk', 'Frame/Answers/OK')
end
Show.Wait(10)
Show.Picture('build/play/partner_end.png')
