-- A duel that breaks off: by a lost link, which ends it at once, and by a logout. Afterwards the player walks by tap, as
-- ever.
local core, panels, maps = Orvex.CoreEntry, Orvex.MainPanelMgr.Instance, Orvex.MapMgr.Instance
local arena = Orvex.ArenaMgr.Instance
local function AtHome()
    return maps.EnterMapId == 1001 and not maps.IsLoading and panels:IsShow('UIMain') and core.gActorMgr.MainPlayer
end

local function Fight()
    arena.SendReqArenaList(1)
    Show.Wait(1)
    arena.SendReqChallenge(arena.ChallengeList[#arena.ChallengeList].Rank)
    Show.WaitFor('the duel', function() return panels:IsShow('UIArenaFight') end, 60)
    Show.Wait(6)
end

local function Walk()
    Show.WaitFor('home', AtHome, 60)
    Show.Wait(2)
    Show.Log('a duel is on: ' .. tostring(arena.IsArenaFight))
    local from = core.gActorMgr.MainPlayer:GetPosition()
    Show.Touch({x = from.x + 3, y = from.y, z = from.z + 1})
    Show.Wait(0.1)
    Show.Touch()
    Show.WaitFor('a walk by tap', function()
        local at = core.gActorMgr.MainPlayer:GetPosition()
        return (at.x - from.x) ^ 2 + (at.z - from.z) ^ 2 > 4
    end)
end

Show.WaitFor('the player', AtHome, 60)
Fight()
Show.Order('me cut')
Show.WaitFor('its end', function() return panels:IsShow('UIArenaSuccess') end, 30)
Show.Picture('build/play/duel_cut.png')
Show.Wait(0.5)
Show.Tap('UIArenaSuccess', 'Frame/Back')
Walk()

Fight()
Common.Hear('GE_SC_LEAVE_GAME', function() Tween.Wait(0.5):OnDone(Login.Again) end)
Orvex.NetLogicGame.Instance:SendReqLeaveGame()
Show.Wait(3)
Walk()
Show.Picture('build/play/duel_left.png')
