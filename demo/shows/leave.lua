-- The player leaves for the login and comes back.
local maps = Orvex.MapMgr.Instance
local function Picture(name) Show.Picture('build/play/leave_' .. name .. '.png') end
Show.WaitFor('the player', function() return Orvex.CoreEntry.gActorMgr.MainPlayer ~= nil end, 60)
Show.Wait(2)
Show.Tap('UIMain', 'FunctionBar/Menu')
Show.Tap('UIMain', 'FunctionBar/FunctionBarHolder/Leave')
Picture('question')
Show.Tap('UICommonTk', 'Frame/Answers/OK')
Show.WaitFor('the login', function() return maps:GetCurSceneID() == 0 end)
Show.Wait(0.3)
Picture('login')
for i = 1, 6 do
    Show.Wait(0.5)
    Picture('way' .. i)
end
Show.WaitFor('the map', function() return maps:GetCurSceneID() > 0 and not maps.IsLoading end, 60)
Show.Wait(1)
Picture('back')
