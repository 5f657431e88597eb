-- In a dungeon the character fights by itself after a while, and asks the server where monsters are.
local core = Orvex.CoreEntry
local fights = core.gAutoAIMgr
local fallen = 0
Common.Hear('GE_SC_OBJ_DEAD', function() fallen = fallen + 1 end)
Common.Hear('GE_QueryMonsterByPosition', function(found)
    local where = found.msgParameter
    Show.Log(('%d monsters at %g %g'):format(where.num, where.x / 1000, where.y / 1000))
end)
local function Tell(what)
    local place = core.gActorMgr.MainPlayer:GetPosition()
    Show.Log(('%s, at %.1f %.1f'):format(what, place.x, place.z))
end

Travel.To(1004)
Show.WaitFor('the dungeon', function()
    return Orvex.MapMgr.Instance.EnterMapId == 1004 and not Orvex.MapMgr.Instance.IsLoading and core.gActorMgr.MainPlayer
end, 60)
Tell 'arrived'
Show.WaitFor('it fights by itself', function() return fights.AutoFight end, 40)
for count = 1, 5 do
    Show.WaitFor(count .. ' fallen', function() return fallen >= count end, 60)
    Tell('fallen: ' .. fallen)
    if count == 1 then Show.Picture('build/play/dungeon.png') end
end
Show.Wait(15)
Tell 'the end'
