-- The player walks to where the ground is tapped; a finger that drags turns the view. Injected: taps, the object that
-- finds the place.
local Events = Orvex.GameEvent

local function Walk() taps:GetComponent('Orvex.TouchMove'):MoveTo(Input.pointer) end

function Start()
    Orvex.CoreEntry.enterFight()
    Orvex.CoreEntry.gEventMgr:AddListener(Events.GE_TOUCH_CLICK_OUT_UI, Walk, false)
    taps:GetComponent('Orvex.TouchMove'):SetCallbackMoveFun(function(place, changes)
        local player = Orvex.CoreEntry.gActorMgr.MainPlayer
        if not player then return end
        Orvex.CoreEntry.gAutoAIMgr.AutoFight = false
        player:MoveToPos(place, changes)
    end)
end

function OnDestroy() Orvex.CoreEntry.gEventMgr:RemoveListener(Events.GE_TOUCH_CLICK_OUT_UI, Walk) end
