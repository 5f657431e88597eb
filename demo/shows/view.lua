-- The player's fingers turn and zoom the view; a tree that hides the player fades.
local Core = Orvex.CoreEntry
local function Follow() return Core.gCameraMgr.MainCamera.object:GetComponent('Orvex.CameraFollow') end
local function Picture(name) Show.Picture('build/play/' .. name .. '.png') end

Show.WaitFor('the player', function() return Core.gActorMgr.MainPlayer ~= nil end)
Show.Wait(2)
local follow = Follow()
local function Log(what) Show.Log(('%s: yaw %.1f, distance %.2f'):format(what, follow.m_rotationAngle, follow.m_distance)) end
Log('At first')
Show.Drag({{300, 300, 700, 310}})
Log('Dragged by 400 pixels')
Picture('view_turned')
Show.Drag({{500, 300, 350, 300}, {600, 300, 750, 300}})
Log('Pinched open by 300 pixels')
Picture('view_near')
Show.Drag({{350, 300, 500, 300}, {750, 300, 600, 300}})
Log('Pinched close again')

-- Behind the cherry tree west of the village.
Show.Order('me place 36 45.5')
local function Look(yaw)
    follow.m_rotationAngle = yaw
    follow.m_distance = 10
    Show.Wait(0.3)
end
Look(0)
Picture('view_tree')
Show.Wait(3)
Picture('view_faded')
Look(90)
Show.Wait(3)
Look(0)
Picture('view_tree_back')

-- Out of the village, into the mist.
local fog = SceneObject.Find('Fog'):GetComponent('Orvex.FogManager')
Show.Order('me place 48 37')
Show.Wait(1)
follow.m_rotationAngle = 180
follow.m_distance = 6
Core.gActorMgr.MainPlayer:MoveToPos({x = 48, y = 0, z = 31}, true)
Show.WaitFor('the gate', function() return fog.far < 89 end)
Show.Wait(2.5)
Show.Log(('Fog from %.0f to %.0f'):format(fog.near, fog.far))
Picture('view_mist')
