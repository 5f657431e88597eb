-- All that is seen over the world: names, life, numbers for each kind of hit, a boss's layers, gains and drops.
local core = Orvex.CoreEntry
local actors = core.gActorMgr
core.gAutoAIMgr.IsSuspend = true
Show.WaitFor('the player', function() return actors.MainPlayer ~= nil end, 60)
Show.WaitFor('the map', function() return Orvex.MapMgr.Instance.IsLoading == false end, 60)
Show.Order('me place 48 44')
Show.Wait(2)

local function Picture(name) Show.Picture('build/play/hud_' .. name .. '.png') end
local function Module(type) return SceneObject.Find('ModuleRoot'):GetComponent('Orvex.' .. type) end

Show.Order('wolf monster 10002 50 48')
Show.Order('ren player 2 46 47')
Show.Order('pet pet 1 49 45')
Show.Wait(2)
Picture('names')

-- Every flag of a hit, by its bit.
for bit = 0, 26 do
    Show.Order(('wolf hit 1001 %d 1 %d'):format(3 + bit % 3, bit == 0 and 0 or 1 << (bit - 1)))
    Show.Wait(0.25)
    if bit % 4 == 3 then Picture('hits' .. bit // 4) end
end
Show.Order('wolf hit 1001 -40 1 0')
Show.Order('me hit 1001 12 1 0')
Show.Order('me hit 1001 15 1 2')
Show.Order('ren buff 2 8000')
Show.Wait(0.4)
Picture('player')

for _, gain in ipairs {12, 25, 1234567} do Common.Raise('GE_TYPE_EXP', {intParameter = gain, intParameter1 = 15}) end
local power, attack, health = 7, 8, 10
Module 'FlyAttrManager':ShowAttrChange(power, 8420, 8450, 0)
Module 'FlyAttrManager':ShowAttrChange(attack, 100, 120, 0)
Show.Wait(0.8)
Picture('gains')
Module 'FlyAttrManager':ShowAttrChange(power, 8450, 8410, 0)
Module 'FlyAttrManager':ShowAttrChange(health, 500, 480, 0)
Show.Wait(0.5)
Picture('losses')

-- As if a thing lay there and were picked up.
local drops = Module 'DropTipMgr'
local place = {x = 49, y = 0.2, z = 46}
local thing = SceneObject.Create('thing')
thing.node.position = place
drops:Create(thing, 'Moonleaf ringx1', 7, false)
Show.Wait(0.5)
Picture('drop')
SceneObject.Destroy(thing)
drops:ShowDropFlyItem('ItemIco:ring', place, {x = 400, y = -200, z = 0}, 'Moonleaf ring x1', 7)
drops:ShowDropGoldFlyItem(25, place)
Show.Wait(0.2)
Picture('pickup')
Show.Wait(1)
Picture('line')

Show.Order('boss monster 10005 48 50')
local boss
Show.WaitFor('the boss', function()
    for _, monster in ipairs(actors:GetAllMonsterActors()) do
        if monster.ConfigID == 10005 and monster:GetPosition().z < 60 then boss = monster end
    end
    return boss ~= nil
end, 10)
Show.Wait(2)
actors.MainPlayer:SelectTarget(boss)
for step = 1, 4 do
    Show.Order('boss hit 1001 22 1 0')
    Show.Wait(0.3)
    Picture('boss' .. step)
    Show.Wait(0.5)
end
