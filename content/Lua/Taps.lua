-- The player walks to where the ground is touched. Injected: taps, the object that hears of touches.
function Start()
    Orvex.CoreEntry.enterFight()
    taps:GetComponent('Orvex.TouchMove'):SetCallbackMoveFun(function(place, changes)
        local player = Orvex.CoreEntry.gActorMgr.MainPlayer
        if not player then return end
        Orvex.CoreEntry.gAutoAIMgr.AutoFight = false
        player:MoveToPos(place, changes)
    end)
end
