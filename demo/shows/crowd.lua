-- On the map where players are shown as they fight: the crowd's cap, strollers, the follower, and a target that is lost.
local core = Orvex.CoreEntry
local actors, maps = core.gActorMgr, Orvex.MapMgr.Instance

Show.WaitFor('the first map', function() return actors.MainPlayer ~= nil end, 60)
Travel.To(1002)
Show.WaitFor('the second map', function() return maps.EnterMapId == 1002 and not maps.IsLoading end, 120)
Show.WaitFor('twelve others', function() return #actors:GetAllPlayerActors() >= 13 end, 60)
core.gAutoAIMgr.IsSuspend = true
local player = actors.MainPlayer
local camera = core.gCameraMgr.MainCamera.object:GetComponent('Orvex.CameraFollow')
camera:SetDistance(9)

local function Shown()
    local count = 0
    for _, other in ipairs(actors:GetAllPlayerActors()) do
        if other ~= player and other.Visiable then count = count + 1 end
    end
    return count
end
Orvex.SettingMgr.Instance.ActorDisplayNum = 10
Show.WaitFor('ten are shown', function() return Shown() == 10 end, 20)
Show.Wait(0.5)
Show.Picture('build/play/ten.png')
Orvex.SettingMgr.Instance.ActorDisplayNum = 3
Show.WaitFor('three are shown', function() return Shown() == 3 end, 20)
Show.Wait(0.5)
Show.Picture('build/play/three.png')
Orvex.SettingMgr.Instance.ActorDisplayNum = 10

local robots = {}
for i, robot in ipairs(actors:GetAllRobotActors()) do
    local place = robot:GetPosition()
    robots[i] = {robot = robot, x = place.x, z = place.z}
    Show.Log(('%s strolls from %.1f %.1f'):format(robot.mBaseAttr.Name, place.x, place.z))
end
Show.WaitFor('a robot has moved', function()
    for _, one in ipairs(robots) do
        local place = one.robot:GetPosition()
        if math.abs(place.x - one.x) + math.abs(place.z - one.z) > 1 then return true end
    end
end, 60)

player:ChangeFaBao(1)
Show.WaitFor('a target in plain sight', function()
    actors:AutoSelectTarget(18)
    return player.m_SelectTargetObject ~= nil
end, 30)
local wolf = player.m_SelectTargetObject
Show.Log('it is the ' .. wolf.mBaseAttr.Name)
Show.Wait(1)
Show.Picture('build/play/selected.png')

-- The player runs away: until when is it still selected?
local function Distance()
    local here, there = player:GetPosition(), wolf:GetPosition()
    return math.sqrt((here.x - there.x) ^ 2 + (here.z - there.z) ^ 2)
end
local last = 0
player:MoveToPos {x = 48, y = 0, z = 30}
Show.WaitFor('the target is lost', function()
    if player.m_SelectTargetObject == nil then return true end
    last = Distance()
end, 30)
Show.Log(('it was %.1f units away, and %s'):format(last, wolf.IsDeath and 'dead' or 'alive'))
Show.Picture('build/play/followed.png')
Show.Wait(3)
Show.Picture('build/play/arrived.png')
