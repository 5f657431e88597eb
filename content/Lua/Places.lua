-- What the game puts into the maps by itself, and what their doors wait for.
local core = Orvex.CoreEntry

-- In a map the player fights and steers.
Common.Hear('GE_AFTER_LOADSCENE', function()
    core.enterFight()
    core.gJoystickMgr.IsShow = true -- who has just been made hears no event yet
    Common.Raise('GE_JOYSTICK_STATE', {intParameter = 0, intParameter1 = 1})
end)

local function MarkCamps()
    for id, row in ipairs(t_campmark) do
        if row.map == Orvex.MapMgr.Instance.EnterMapId and not core.gEntityMgr:GetCampByServerID(id) then
            Common.Raise('GE_CAMP_ENER', {longParameter = id, intParameter1 = row.x * 1000,
                                          intParameter2 = row.z * 1000, floatParameter = row.size,
                                          intParameter = row.camp})
        end
    end
end

-- After a reconnect the server sends all that is in the map anew, but for these. Who hears of the event clears the map:
-- the marks come a moment later.
Common.Hear('GE_OBJ_CLEAR', function()
    Tween.Wait(0.1):OnDone(function()
        if not Orvex.MapMgr.Instance.IsLoading then MarkCamps() end
    end)
end)

Common.Hear('GE_AFTER_LOADSCENE', function()
    local map = Orvex.MapMgr.Instance.EnterMapId
    for id, row in pairs(t_status) do
        -- The next map may have the same scene, in which the statues of this one still stand.
        local last = SceneObject.Find('Status' .. id)
        if last then SceneObject.Destroy(last) end
        if row.map == map then CommonTools.LoadStatus(id):ShowModel(row.model, 0, 0, 0, 0, row.job) end
    end
    MarkCamps()
end)

-- Doors with the condition "wolf" open when the player sees one die.
local wolves = {[10001] = true, [10002] = true}
Common.Hear('GE_SC_OBJ_DEAD', function(parameter)
    local actor = parameter and core.gActorMgr:GetActorByServerID(parameter.msgParameter.ID)
    if actor and wolves[actor.ConfigID] then Common.Raise('GE_DOOR_CONDITION', {stringParameter = 'wolf'}) end
end)
