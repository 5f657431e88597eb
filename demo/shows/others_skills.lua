-- Another player casts: what the others see of a skill.
local core = Orvex.CoreEntry
core.gAutoAIMgr.IsSuspend = true
core.gCameraMgr.MainCamera.object:GetComponent('Orvex.CameraFollow'):SetDistance(6)
Show.Order('me place 30 22')
Show.Order('ren player 1 28.5 25')
Show.Order('wolf monster 10001 31 26')
Show.Wait(1.5)
for _, skill in ipairs {1001, 1002, 1005, 2002, 3003, 3008, 1010} do
    Show.Order('ren cast ' .. skill)
    Show.Wait(0.6)
    Show.Picture(('build/play/other%d_1.png'):format(skill))
    Show.Wait(0.3)
    Show.Picture(('build/play/other%d_2.png'):format(skill))
    Show.Wait(2)
end
