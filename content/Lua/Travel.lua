-- The way from map to map for who can't walk through portals.
Travel = {}

local Ids = Orvex.NetMsgDef
local maps, wanted, looked = Orvex.MapMgr.Instance, nil, 0

local function Ask(map)
    local request = Orvex.MsgData_cTeleport()
    request.Type = 1
    request.MapID = map
    Orvex.CoreEntry.netMgr:send(Ids.C_TELEPORT, request)
end

function Travel.To(map)
    wanted = map
    Ask(map)
end

-- A map whose scene is still being downloaded is refused: the server is asked again once it is there.
ModelManager:AddUpdate(function()
    if not wanted or maps.IsLoading then return end
    if maps.EnterMapId == wanted then wanted = nil return end
    if os.time() == looked then return end
    looked = os.time()
    if CommonTools.SceneIsReady(t_map[wanted].res) then Ask(wanted) end
end)
