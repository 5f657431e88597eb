-- The way from map to map for who can't walk through portals, and for all into maps that are still being downloaded.
Travel = {}

local core, events = Orvex.CoreEntry, Orvex.GameEvent
local maps = Orvex.MapMgr.Instance

function Travel.To(map)
    local request = Orvex.MsgData_cTeleport()
    request.Type = 1
    request.MapID = map
    core.netMgr:send(Orvex.NetMsgDef.C_TELEPORT, request)
end

-- The server's word that the player is in a map which can't be shown yet.
local entry

function Travel.Forget() entry = nil end

core.gEventMgr:AddListener(events.GE_SC_ENTER_SCENE, function(_, event)
    local message = event and event.msgParameter
    local map = message and t_map[message.MapID]
    entry = map and not maps.IsLoading and not CommonTools.SceneIsReady(map.res) and message or nil
end, false)

core.gEventMgr:AddListener(events.GE_ASSET_DOWNLOAD_COMPLETE, function()
    if not entry or not CommonTools.SceneIsReady(t_map[entry.MapID].res) then return end
    local event = Orvex.EventParameter.Get()
    event.msgParameter = entry
    core.gEventMgr:TriggerEvent(events.GE_SC_ENTER_SCENE, event)
end, false)

core.gEventMgr:AddListener(events.GE_CLEANUP_USER_DATA, Travel.Forget, false)

-- Activities take place in maps of their own.
ModelManager.ActivityModel = {SendActivityEnter = function(id) Travel.To(t_activity[id].map) end}
