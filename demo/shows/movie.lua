-- Plays the opening movie and takes its pictures, 25 a second. `art/movie` makes the film of them. Nobody in it is real:
-- wolves and hero are bodies that play clips, so that the game's time can be slowed down while pictures are taken.
local core = Orvex.CoreEntry
local rate, slow = 25, 0.12
local taken = 0

Show.WaitFor('the player', function() return core.gActorMgr.MainPlayer ~= nil end, 60)
Show.Order('me place 40 12')  -- out of sight, and of reach for monsters
Show.Wait(5) -- until nobody greets any more
local camera = core.gCameraMgr.MainCamera.object
camera:GetComponent('Orvex.CameraFollow').enabled = false
Orvex.MainPanelMgr.Instance.uiCamera.enabled = false
core.gTimeMgr.TimeScale = slow

local function Mix(from, to, part)
    return {x = from[1] + (to[1] - from[1]) * part, y = from[2] + (to[2] - from[2]) * part,
            z = from[3] + (to[3] - from[3]) * part}
end

-- The camera goes from one place to the other and looks from one point to the other; `act` is told the seconds.
local function Shoot(seconds, place, look, act)
    local count = math.floor(seconds * rate)
    for i = 0, count - 1 do
        local part = i / count
        local smooth = part * part * (3 - 2 * part)
        if act then act(i / rate) end
        local at, point = Mix(place[1], place[2], smooth), Mix(look[1], look[2], smooth)
        camera.node.position = at
        camera.node.forward = {x = point.x - at.x, y = point.y - at.y, z = point.z - at.z}
        Show.Wait(1 / rate)
        taken = taken + 1
        Show.Picture(('build/movie/%04d.png'):format(taken))
    end
end

local function Body(model, x, z, turn, clip)
    local body = SceneObject.Instantiate(core.gResLoader:LoadResource('Models/' .. model))
    body.node.position = {x = x, y = 0, z = z}
    body.node.euler = {x = 0, y = turn, z = 0}
    local clips = body:GetComponentInChildren('ClipPlayer')
    clips:Play(clip)
    return {node = body.node, clips = clips, object = body}
end
local function Effect(path, x, y, z)
    local effect = SceneObject.Instantiate(core.gResLoader:LoadResource('Effect/' .. path))
    effect.node.position = {x = x, y = y, z = z}
    SceneObject.Destroy(effect, 1)
end

-- Over the village in the morning.
Shoot(3, {{30, 9, 30}, {40, 4.5, 38}}, {{48, 2, 50}, {48, 1.5, 50}})

-- A pack runs through the village, where the ground is level.
local pack = {}
for i, place in ipairs {{0, 0}, {-1.6, -1.4}, {1.7, -1.9}, {0.2, -3.4}} do
    pack[i] = Body('GreyWolf', 55 - place[2], 40 + place[1], -90, 'run')
    pack[i].start = pack[i].node.position
end
local function Run(seconds)
    for _, wolf in ipairs(pack) do
        wolf.node.position = {x = wolf.start.x - 6 * seconds, y = 0, z = wolf.start.z}
    end
end
Shoot(2.2, {{44, 0.9, 37.2}, {40, 1, 37}}, {{54, 0.9, 40}, {43, 0.7, 40}}, Run)

-- The hero waits for them.
local hero = Body('Blade', 48, 38, 180, 'attack_stand')
for i, place in ipairs {{48.2, 34.6, 0}, {45.4, 36.6, 60}, {50.8, 36.4, -60}, {48.4, 41.4, 180}} do
    pack[i].node.position = {x = place[1], y = 0, z = place[2]}
    pack[i].node.euler = {x = 0, y = place[3], z = 0}
    pack[i].clips:Play('attack_stand')
end
local moments = {
    {0.5, function() hero.clips:Play('attack002') end},
    {0.9, function() Effect('skill/attack/fx_huohuan', 48, 0, 38) end},
    {1.1, function()
        for _, wolf in ipairs(pack) do
            wolf.clips:Play('die001')
            local at = wolf.node.position
            Effect('skill/hurt/fx_beiji03', at.x, 0.7, at.z)
        end
    end},
    {2.0, function() hero.clips:CrossFade('attack_stand', 0.3) end},
}
Shoot(3.4, {{42.5, 1.9, 33}, {45, 1.5, 33.6}}, {{48, 1.1, 38}, {48, 1.2, 38}}, function(seconds)
    while moments[1] and moments[1][1] <= seconds do table.remove(moments, 1)[2]() end
end)
Show.Log(taken .. ' pictures')
Application.Quit()
