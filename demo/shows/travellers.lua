-- Follows one of the travellers who come to the village: what they wear, ride and suffer until they go.
local core = Orvex.CoreEntry
local actors = core.gActorMgr
local camera

Show.WaitFor('the player', function() return actors.MainPlayer ~= nil end, 30)
camera = core.gCameraMgr.MainCamera.object:GetComponent('Orvex.CameraFollow')
local guest
Show.WaitFor('a traveller', function()
    for _, actor in ipairs(actors:GetAllPlayerActors()) do
        if actor.mBaseAttr.Name == 'Shi' then guest = actor end
    end
    return guest ~= nil
end, 60)
local id = guest.ServerID
for i = 1, 40 do
    local here = actors:GetActorByServerID(id)
    if not here then
        Show.Log('gone after ' .. i)
        break
    end
    local place = here:GetPosition()
    actors.MainPlayer:SetPosition({x = place.x - 2, y = place.y, z = place.z - 2})
    Show.Wait(0.8)
    Show.Picture(('build/play/guest%02d.png'):format(i))
end
