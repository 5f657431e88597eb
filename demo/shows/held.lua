-- What holds fighters and hides them, one on top of the other: who is free when, and what stays in sight.
local core = Orvex.CoreEntry
local actors = core.gActorMgr
local function Player() return actors.MainPlayer end
Show.WaitFor('the player', function() return Player() ~= nil end, 60)
core.gAutoAIMgr.IsSuspend = true
core.gCameraMgr.MainCamera.object:GetComponent('Orvex.CameraFollow'):SetDistance(7)
Show.Order('me place 30 22')
Show.Wait(2)

local count = 0
local function Look(what)
    count = count + 1
    Show.Picture(('build/play/held%02d_%s.png'):format(count, what))
end
local function Enter(name, id, order)
    Show.Order(name .. ' ' .. order)
    Show.WaitFor(name, function() return actors:GetActorByServerID(id) ~= nil end)
    Show.Wait(1)
    return actors:GetActorByServerID(id)
end
local function WalksOff()
    local before = Player():GetPosition()
    Player():MoveToPos({x = before.x + 2, y = 0, z = before.z}, true)
    Show.Wait(0.4)
    local now = Player():GetPosition()
    return math.abs(now.x - before.x) > 0.3
end

-- An arrow strikes another player.
local ren = Enter('ren', 60001, 'player 1 28 25')
local mei = Enter('mei', 60002, 'player 2 32 25')
ren.Faction = 2
Player():SelectTarget(ren)
Player():CastAnySkill(2001)
for _ = 1, 6 do
    Show.Wait(0.2)
    Look('arrow')
end
Show.Wait(1)
Player():SelectTarget(nil)

-- The later hold ends first.
for _, kind in ipairs {{'rooted', 124, 'frozen', 122}, {'stunned', 2, 'stunned again', 2}} do
    Show.Order(('me buff %d 5000'):format(kind[2]))
    Show.Wait(0.5)
    local data = Orvex.BuffData()
    data.buffType, data.BufferInstanceID, data.Life = kind[4], 900 + kind[4], 1000
    Player():Addbuff(data, Player(), true)
    Show.Wait(1.5)
    Look(kind[1])
    Show.Log(('%s, then %s: it %s'):format(kind[1], kind[3], WalksOff() and 'walks' or 'stays'))
    Show.Wait(3.5)
    Show.Log(WalksOff() and 'and walks after that' or 'and is stuck')
end

-- Revived alive.
Show.Order('me buff 107 30000')
Show.Wait(0.7)
Look('sheep')
Player():ForceToRevive()
Show.Wait(0.5)
Look('revived')
Show.Order('me free 107')

-- Stunned in the saddle.
Player():MountRide(1)
Show.Order('me buff 2 3000')
Show.Wait(0.8)
Look('stunned_rider')
Show.Wait(2.5)
Player():MountRide(0)

-- Out of sight, with all that it wears.
for _, other in ipairs {ren, mei} do
    other:ChangeLord(1)
    other:ChangeMinglun(1)
    other:ChangeZhenFa(1)
end
Show.Wait(0.5)
Look('in_sight')
ren:HideModel()
Show.Wait(0.3)
Look('ren_hidden')
ren:OnStealthState(true, false)
Show.Wait(0.3)
Look('ren_stealthy')
ren:OnStealthState(false, false)
ren:ShowModel()
Show.Wait(0.3)
Look('ren_again')
Player():OnStealthState(true, false)
Player():ChangeClothes(111)
Show.Wait(0.3)
Look('own_stealth')
Player():OnStealthState(false, false)

-- A corpse takes another shape.
Show.Order('ren kill')
Show.Wait(2)
Show.Order('ren morph 1')
Show.Wait(1.5)
Look('dead_fox')
Show.Log('ren is ' .. (actors:GetActorByServerID(60001).IsDeath and 'dead' or 'alive'))

-- Over a spot of the field of explosions.
Show.Order('me place 45 30')
Show.Wait(0.6)
Look('explosion')

-- What the server takes falls with the blow.
Orvex.PlayerData.Instance.SkillData.SendLearnRequest(1002)
Show.Order('me place 64 61')
Show.WaitFor('a wolf of the map', function() return Player():FindTarget(14, 0) ~= nil end, 30)
local wolf, gate = Player():GetSelTarget(), Orvex.SkillCastMgr.Instance
Player():MoveToPos(wolf:GetPosition(), true)
Show.Wait(2)
for _, skill in ipairs {1001, 1002} do
    Show.WaitFor(skill .. ' is ready', function() return not gate:InCDCoolState(skill) end, 30)
    local life, hit = wolf.curHp, nil
    gate:CastSkill(skill)
    for tenth = 1, 25 do
        Show.Wait(0.1)
        if wolf.curHp < life and not hit then
            hit = tenth / 10
            Look('hit_by_' .. skill)
        end
    end
    Show.Log(('%d takes life %s s after the cast'):format(skill, hit or 'no'))
end
