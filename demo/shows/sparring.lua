-- For a server with "--sparring 3": a picture and a line in the log for each of its steps.
local core = Orvex.CoreEntry
local actors, camera = core.gActorMgr, core.gCameraMgr.MainCamera.object:GetComponent('Orvex.CameraFollow')

Show.WaitFor('the wolf', function() return actors:GetActorByServerID(50001) ~= nil end, 20)
core.gAutoAIMgr.IsSuspend = true  -- the player only suffers
camera:SetDistance(5.5)
local player, guest = actors.MainPlayer, actors:GetActorByServerID(50002)

-- After its death another one comes.
local function Wolf()
    local last
    for _, monster in ipairs(actors:GetAllMonsterActors()) do
        if monster.ServerID > 50000 and monster.ServerID < 60000 then last = monster end
    end
    return last
end

local function Watch(step, hasHappened, after)
    if not Show.WaitFor(step, hasHappened, 60) then return end
    Show.Wait(after or 0.3)
    for _, actor in ipairs {player, guest, Wolf()} do
        local place = actor:GetPosition()
        Show.Log(('%s %d: state %d plays %s, %d HP at %.1f %.1f %.1f'):format(actor.mBaseAttr.Name, actor.ServerID,
                 actor.curActorState, actor:GetCurPlayAction(), actor.curHp, place.x, place.y, place.z))
    end
    Show.Picture(('build/play/%s.png'):format(step))
end
local function HasHP(hp) return function() return guest.curHp == hp end end
local function IsIn(state) return function() return guest.curActorState == state end end

Watch('01_hit', HasHP(80), 0.1)
Watch('02_hard', HasHP(35), 0.1)
Watch('03_push', function() return guest:GetPosition().z > 51.5 end, 0.1)
Watch('04_stun', IsIn(9))
Watch('05_free', IsIn(2))
Watch('06_heal', HasHP(65))
Watch('07_grow', function() return guest:GetOwnObject().node.localScale.x > 1.1 end, 1)
Watch('08_dress', function() return guest.IsWing end, 1)
Watch('09_adorn', function() return guest.mCurFaBaoID == 1 end, 1)
Watch('10_mount', function() return guest.IsRiding end)
camera:SetRotationY(160)
Watch('11_ride', IsIn(4), 0.7)
camera:SetRotationY(0)
Watch('12_down', function() return not guest.IsRiding end)
Watch('13_death', IsIn(6), 1)
Watch('14_life', HasHP(100), 1)
Watch('15_plain', function() return not guest.IsWing end, 1)
