-- The way back to life. The client calls the global functions when the player has died, and CommonRevive again for each
-- tap until a dialog asks.
Revival = {}

local atOnce, withGold = 1, 1
function Revival.Rise() Orvex.NetLogicGame.Instance:SendReqRevive(atOnce, withGold) end

function CommonRevive()
    if Orvex.ArenaMgr.Instance.IsArenaFight then return end  -- the loser of a duel lies until the way home
    local fights = Orvex.CoreEntry.gAutoAIMgr
    if fights.AutoFight and fights.Config.Relive then return Revival.Rise() end
    CommonReviveSimple()
end

function CommonReviveSimple() Panel.Open('UIRevive') end
function CommonPKReviveSimple(killer) Panel.Open('UIPKRevive').Tell(killer) end
