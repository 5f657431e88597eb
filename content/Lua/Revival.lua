-- The way back to life. The client calls these when the player has died.
local atOnce, withGold = 1, 1

-- For who fights on its own.
function CommonRevive() Orvex.NetLogicGame.Instance:SendReqRevive(atOnce, withGold) end

function CommonReviveSimple()
    Common.ShowTipDlg(Common.GetDoc(1), Common.GetDoc(10010), CommonRevive, nil, Common.GetDoc(2), '')
end
function CommonPKReviveSimple(killer) CommonReviveSimple() end
