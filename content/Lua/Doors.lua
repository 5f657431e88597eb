-- What doors wait for (`trigger_param` of t_door): here a wolf's death, wherever the player sees it.
local wolves = {[10001] = true, [10002] = true}

Orvex.CoreEntry.gEventMgr:AddListener(Orvex.GameEvent.GE_SC_OBJ_DEAD, function(_, parameter)
    local actor = Orvex.CoreEntry.gActorMgr:GetActorByServerID(parameter.msgParameter.ID)
    if not actor or not wolves[actor.ConfigID] then return end
    local condition = Orvex.EventParameter.Get()
    condition.stringParameter = 'wolf'
    Orvex.CoreEntry.gEventMgr:TriggerEvent(Orvex.GameEvent.GE_DOOR_CONDITION, condition)
end, false)
