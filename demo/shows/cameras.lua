-- What the cameras do beside following the player: a boss comes in, a climb, a shake, a model of its own, the blurs.
local Core = Orvex.CoreEntry
local function Camera() return Core.gCameraMgr.MainCamera.object end
local function Picture(name) Show.Picture('build/play/' .. name .. '.png') end
local function Has(mode) return function() return Camera():GetComponent('Orvex.' .. mode) ~= nil end end

Show.WaitFor('the player', function() return Core.gActorMgr.MainPlayer ~= nil end)
Show.Wait(3)
Picture('follow')

-- A boss enters: the camera flies in, swings round it, keeps both in view and comes back to the player.
local player = Core.gActorMgr.MainPlayer.node
local boss = SceneObject.Instantiate(Core.gResLoader:LoadResource('Models/Chieftain'))
boss.node.position = {x = player.position.x, y = 0, z = player.position.z + 8}
boss.tag = 'boss'
Orvex.CameraBossProcess.FollowToRotate()
Show.Wait(1)
Picture('boss_in')
Show.WaitFor('the end of the swing', Has('CameraFocus'), 60)
Show.Wait(3)
Picture('boss_focus')
Orvex.CameraBossProcess.FocusToFollow()
Core.gCameraMgr:moveToPlayer()
Show.Wait(2)
Orvex.FreeCameraMgr.Instance:ResetCamera()
Show.Wait(0.5)
Picture('boss_back')
SceneObject.Destroy(boss)

-- The height mode keeps its angle while the player climbs.
Common.Raise('GE_CAMERA_EVENT_HEIGHT_ACTIVE')
for _ = 1, 20 do
    local place = player.position
    player.position = {x = place.x, y = place.y + 0.2, z = place.z}
    Show.Wait(0.05)
end
Picture('height')
Common.Raise('GE_CAMERA_EVENT_HEIGHT_DISABLE')
player.position = {x = player.position.x, y = 0, z = player.position.z}

Camera():GetComponent('Orvex.CameraShake'):ShakeStart()
for i = 1, 3 do
    Show.Wait(0.1)
    Picture('shake' .. i)
end
Show.Wait(1)

Orvex.NpcCameraShow.ShowModel('Models/Elder')
Show.Wait(1)
Picture('model')
Orvex.NpcCameraShow.DestroyNpcCamera()
Show.Wait(0.5)

-- The blurs: behind a dialog, behind the glass of a panel, and from a point outwards.
local panels = Orvex.MainPanelMgr.Instance
panels:Open('UIResDownload')
Show.Wait(1)
Picture('blur_dialog')
panels:Close('UIResDownload')

Orvex.NPCTools.Instance:OpenNpcTk(20001, 0)
Show.Wait(1)
Picture('blur_glass')
panels:ReturnPrePanel()

local radial = Camera():GetComponent('Orvex.RadialBlurFx')
radial.blurStrength = 6
radial.enabled = true
Show.Wait(0.5)
Picture('blur_radial')
radial.enabled = false
Show.Log('done')
