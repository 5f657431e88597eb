-- The player walks into explosions, and breaks the wind-up of a boss.
local core = Orvex.CoreEntry
local actors, gate = core.gActorMgr, Orvex.SkillCastMgr.Instance
core.gAutoAIMgr.IsSuspend = true
local function Player() return actors.MainPlayer end

Show.Order('me place 48 24')
Show.Wait(1)
Player():MoveToPos({x = 48, y = 0, z = 32}, true)
for step = 1, 6 do
    Show.Wait(0.4)
    Show.Picture(('build/play/explosion%d.png'):format(step))
end

Show.Order('me place 48 70')
local boss
Show.WaitFor('the boss', function() boss = actors:GetBoss() return boss ~= nil end, 20)
Show.Wait(1)
local place = boss:GetPosition()
Show.Order(('me place %.1f %.1f'):format(place.x, place.z - 3.5))
Player():SelectTarget(boss)
Show.WaitFor('its wind-up', function() return boss:GetCurPlayAction() == 'prepare001' end, 10)
local stagger = 'hit014'
for step = 1, 20 do
    if not gate:InCDCoolState(1001) then gate:CastSkill(1001) end
    Show.Wait(0.2)
    Show.Log(('boss plays %s, %d left; I have %d'):format(boss:GetCurPlayAction(), boss.curHp, Player().curHp))
    if boss:GetCurPlayAction() == stagger then break end
end
Show.Wait(0.3)
Show.Picture('build/play/boss01.png')
Show.Log(boss:GetCurPlayAction() == stagger and 'its wind-up is broken' or 'it goes on')
Show.Wait(1)
Show.Picture('build/play/boss02.png')
