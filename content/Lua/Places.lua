-- What the game puts into the maps by itself, and what their doors wait for.
local core, events = Orvex.CoreEntry, Orvex.GameEvent

local function Raise(event, fields)
    local parameter = Orvex.EventParameter.Get()
    for name, value in pairs(fields) do parameter[name] = value end
    core.gEventMgr:TriggerEvent(event, parameter)
end

core.gEventMgr:AddListener(events.GE_AFTER_LOADSCENE, function()
    local map = Orvex.MapMgr.Instance.EnterMapId
    for id, row in pairs(t_status) do
        -- The next map may have the same scene, in which the statues of this one still stand.
        local last = SceneObject.Find('Status' .. id)
        if last then SceneObject.Destroy(last) end
        if row.map == map then CommonTools.LoadStatus(id):ShowModel(row.model, 0, 0, 0, 0, row.job) end
    end
    for id, row in ipairs(t_campmark) do
        if row.map == map then
            Raise(events.GE_CAMP_ENER, {longParameter = id, intParameter1 = row.x * 1000, intParameter2 = row.z * 1000,
                                        floatParameter = row.size, intParameter = row.camp})
        end
    end
end, false)

-- Doors with the condition "wolf" open when the player sees one die.
local wolves = {[10001] = true, [10002] = true}
core.gEventMgr:AddListener(events.GE_SC_OBJ_DEAD, function(_, parameter)
    local actor = core.gActorMgr:GetActorByServerID(parameter.msgParameter.ID)
    if actor and wolves[actor.ConfigID] then Raise(events.GE_DOOR_CONDITION, {stringParameter = 'wolf'}) end
end, false)
