-- The player walks round a house, past trees and out into the fog, slides along a fence, and turns the view while
-- another finger rests on a panel. Then it leaves a dungeon while a boss enters, and is followed again.
local Core, maps = Orvex.CoreEntry, Orvex.MapMgr.Instance
local function Player() return Core.gActorMgr.MainPlayer end
local function Camera() return Core.gCameraMgr.MainCamera end
local function Follow() return Camera().object:GetComponent('Orvex.CameraFollow') end
local function Far(x, z)
    local place = Player():GetPosition()
    return math.sqrt((place.x - x) ^ 2 + (place.z - z) ^ 2)
end
local count = 0
local function Picture(name)
    count = count + 1
    Show.Picture(('build/play/ways_%02d_%s.png'):format(count, name))
end
local function Go(name, x, z)
    if not Player():MoveToPos({x = x, y = 0, z = z}, true) then Show.Log('no way: ' .. name) end
    Show.WaitFor(name, function() return Far(x, z) < 0.8 end, 20)
    Show.Wait(1.2)  -- what hides the player has to fade
    Picture(name)
end
local function Place(x, z)
    Show.Order(('me place %g %g'):format(x, z))
    Show.WaitFor(('%g %g'):format(x, z), function() return Far(x, z) < 0.5 end)
end

Show.WaitFor('the player', function() return Player() ~= nil end, 60)
Show.Wait(2)

Go('before_the_house', 33, 36)
Go('east_of_the_house', 36.5, 39.5)
Go('behind_the_house', 33, 43.6)
Go('west_of_the_house', 29.5, 40)
Go('behind_a_tree', 36, 45.5)

-- Into the fence at the player's right hand: the speed in each tenth of a second.
Place(36.5, 32)
local speeds, last = {}, Player():GetPosition()
for step = 1, 60 do
    Player():MoveToDir {x = 0.6, y = 0, z = 0.8}
    Show.Wait(0.02)
    if step % 6 == 0 then
        local place = Player():GetPosition()
        speeds[#speeds + 1] = ('%.2f'):format(math.sqrt((place.x - last.x) ^ 2 + (place.z - last.z) ^ 2))
        last = place
    end
    if step == 40 then Picture('along_the_fence') end
end
Player():StopMove(true)
Show.Log('along the fence: ' .. table.concat(speeds, ' '))

Place(48, 38)
Go('in_the_fog', 48, 29)

-- One finger rests on the panel with the player's name, the other turns the view.
local yaw, distance = Follow().m_rotationAngle, Follow().m_distance
Show.Drag({{100, 590, 100, 590}, {500, 300, 900, 300}})
Show.Log(('turned by %.0f degrees, zoomed by %.2f'):format(Follow().m_rotationAngle - yaw, Follow().m_distance - distance))
Picture('turned')

local function Travel(map)
    _G.Travel.To(map)
    Show.WaitFor('map ' .. map, function() return maps.EnterMapId == map and not maps.IsLoading and Player() end, 60)
    Show.Wait(2)
    local from, to = Camera().object.node.position, Player():GetPosition()
    Show.Log(('the camera is %.1f away'):format(math.sqrt((from.x - to.x) ^ 2 + (from.y - to.y) ^ 2 + (from.z - to.z) ^ 2)))
end
Travel(1004)
Picture('dungeon')
local boss = SceneObject.Instantiate(Core.gResLoader:LoadResource('Models/Chieftain'))
local place = Player():GetPosition()
boss.node.position = {x = place.x, y = 0, z = place.z + 8}
boss.tag = 'boss'
Orvex.CameraBossProcess.FollowToRotate()
Show.Wait(0.5)
Picture('boss')
Travel(1001)
Picture('home')
Show.Log('done')
