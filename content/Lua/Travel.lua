-- The way from map to map for who can't walk through portals.
Travel = {}

local Ids = Orvex.NetMsgDef
local maps, wanted, asked = Orvex.MapMgr.Instance, nil, 0
local patience = 3  -- seconds for an answer

local function Ask(map)
    asked = os.time()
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
    if os.time() - asked < patience then return end
    if CommonTools.SceneIsReady(t_map[wanted].res) then Ask(wanted) end
end)

-- Activities take place in maps of their own.
ModelManager.ActivityModel = {SendActivityEnter = function(id) Travel.To(t_activity[id].map) end}
