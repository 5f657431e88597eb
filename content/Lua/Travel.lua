-- The way from map to map for who can't walk through portals, and for all into maps that are still being downloaded.
Travel = {}

local core = Orvex.CoreEntry
local maps = Orvex.MapMgr.Instance

function Travel.To(map)
    Quests.GiveUp()
    local request = Orvex.MsgData_cTeleport()
    request.Type = 1
    request.MapID = map
    core.netMgr:send(Orvex.NetMsgDef.C_TELEPORT, request)
end

-- The server's word that the player is in a map which can't be shown yet.
local entry

function Travel.Forget() entry = nil end

Common.Hear('GE_SC_ENTER_SCENE', function(event)
    local message = event and event.msgParameter
    local map = message and t_map[message.MapID]
    entry = map and not maps.IsLoading and not CommonTools.SceneIsReady(map.res) and message or nil
end)

Common.Hear('GE_ASSET_DOWNLOAD_COMPLETE', function()
    if not entry or not CommonTools.SceneIsReady(t_map[entry.MapID].res) then return end
    Common.Raise('GE_SC_ENTER_SCENE', {msgParameter = entry})
end)

Common.Hear('GE_CLEANUP_USER_DATA', Travel.Forget)

-- Activities take place in maps of their own.
ModelManager.ActivityModel = {SendActivityEnter = function(id) Travel.To(t_activity[id].map) end}
