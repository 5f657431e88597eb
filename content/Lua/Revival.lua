-- The way back to life. The client calls these when the player has died.
local atOnce, withGold = 1, 1

-- For who fights on its own.
function CommonRevive() Orvex.NetLogicGame.Instance:SendReqRevive(atOnce, withGold) end

local question
function CommonReviveSimple()
    question = Common.ShowTipDlg(Common.GetDoc(1), Common.GetDoc(10010), CommonRevive, nil, Common.GetDoc(2), '')
end
function CommonPKReviveSimple(killer) CommonReviveSimple() end

-- Somebody else may have helped.
Orvex.CoreEntry.gEventMgr:AddListener(Orvex.GameEvent.GE_EVENT_REBORN, function(_, event)
    if question and event.objParameter == Orvex.CoreEntry.gActorMgr.MainPlayer then
        question.Close()
        question = nil
    end
end, false)
