-- What the game puts into the maps by itself, and what their doors wait for.
local core, events = Orvex.CoreEntry, Orvex.GameEvent

local function Raise(event, fields)
    local parameter = Orvex.EventParameter.Get()
    for name, value in pairs(fields) do parameter[name] = value end
    core.gEventMgr:TriggerEvent(event, parameter)
end

-- In a map the player fights and steers.
core.gEventMgr:AddListener(events.GE_AFTER_LOADSCENE, function()
    core.enterFight()
    core.gJoystickMgr.IsShow = true -- who has just been made hears no event yet
    Raise(events.GE_JOYSTICK_STATE, {intParameter = 0, intParameter1 = 1})
end, false)

local function MarkCamps()
    for id, row in ipairs(t_campmark) do
        if row.map == Orvex.MapMgr.Instance.EnterMapId and not core.gEntityMgr:GetCampByServerID(id) then
            Raise(events.GE_CAMP_ENER, {longParameter = id, intParameter1 = row.x * 1000, intParameter2 = row.z * 1000,
                                        floatParameter = row.size, intParameter = row.camp})
        end
    end
end

-- After a reconnect the server sends all that is in the map anew, but for these. Who hears of the event clears the map:
-- the marks come a moment later.
core.gEventMgr:AddListener(events.GE_OBJ_CLEAR, function()
    Tween.Wait(0.1):OnDone(function()
        if not Orvex.MapMgr.Instance.IsLoading then MarkCamps() end
    end)
end, false)

core.gEventMgr:AddListener(events.GE_AFTER_LOADSCENE, function()
    local map = Orvex.MapMgr.Instance.EnterMapId
    for id, row in pairs(t_status) do
        -- The next map may have the same scene, in which the statues of this one still stand.
        local last = SceneObject.Find('Status' .. id)
        if last then SceneObject.Destroy(last) end
        if row.map == map then CommonTools.LoadStatus(id):ShowModel(row.model, 0, 0, 0, 0, row.job) end
    end
    MarkCamps()
end, false)

-- Doors with the condition "wolf" open when the player sees one die.
local wolves = {[10001] = true, [10002] = true}
core.gEventMgr:AddListener(events.GE_SC_OBJ_DEAD, function(_, parameter)
    local actor = parameter and core.gActorMgr:GetActorByServerID(parameter.msgParameter.ID)
    if actor and wolves[actor.ConfigID] then Raise(events.GE_DOOR_CONDITION, {stringParameter = 'wolf'}) end
end, false)
