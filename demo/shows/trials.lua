-- What a role does alone, from the main screen's buttons to the way home: duels that are won, lost and skipped, the
-- trials, the dungeons, a bounty, and treasures that are handed in.
local core, panels, maps = Orvex.CoreEntry, Orvex.MainPanelMgr.Instance, Orvex.MapMgr.Instance
local function Picture(name)
    Show.Wait(0.5)
    Show.Picture('build/play/trials_' .. name .. '.png')
end
local function IsIn(map)
    return function()
        return maps.EnterMapId == map and not maps.IsLoading and panels:IsShow('UIMain') and core.gActorMgr.MainPlayer
    end
end
local function Open(panel)
    Show.Tap('UIMain', 'ActivityBar/' .. panel)
    Show.WaitFor(panel, function() return panels:IsShow(panel) end)
    Show.Wait(0.5)
end
local function Close(panel) Show.Tap(panel, 'Frame/Close') end

Show.WaitFor('the player', IsIn(1001), 60)
Show.Wait(2)
Picture('main')

local arena = Orvex.ArenaMgr.Instance
local function Duel(name, rank, isSkipped)
    Open('UIArena')
    if rank then Show.Tap('UIArena', 'Frame/List/Viewport/Content/' .. rank) end
    Picture(name)
    Show.Tap('UIArena', 'Frame/Challenge')
    Show.WaitFor('the duel', function() return panels:IsShow('UIArenaFight') end, 60)
    Show.Wait(isSkipped and 1 or 8)
    Picture(name .. '_fight')
    if isSkipped then Show.Tap('UIArenaFight', 'Skip') end
    local result = arena.FightResult == 0 and 'UIArenaSuccess' or 'UIArenaFail'
    Show.WaitFor('its end', function() return panels:IsShow(result) end, 120)
    Picture(name .. '_result')
    Show.Tap(result, 'Frame/Back')
    Show.WaitFor('home', IsIn(1001), 60)
    Show.Log('a duel is on: ' .. tostring(arena.IsArenaFight))
end
Duel('won')
Duel('lost', 1)
arena.SendReqBuyCD()
Duel('skipped', nil, true)

Open('UIResLevel')
Picture('stages')
Show.Tap('UIResLevel', 'Frame/Fight')
Show.WaitFor('the hunting ground', IsIn(1006), 60)
core.gAutoAIMgr.AutoFight = true
Show.WaitFor('its end', function() return panels:IsShow('UITrialResult') or panels:GetDialog('UITrialResult') end, 120)
Picture('cleared')
Show.Tap('UITrialResult', 'Frame/Back')
Show.WaitFor('home', IsIn(1001), 60)
Open('UIResLevel')
Show.Tap('UIResLevel', 'Frame/Sweep')
Picture('swept')
Close('UIResLevel')

-- What is behind a tab of the dungeons: by its buttons there, and home by the menu's or the result's.
local function Enter(tab, map)
    Open('DungeonPanel')
    Show.Tap('DungeonPanel', 'Frame/ToggleGroup/' .. tab)
    Picture(tab)
    Show.Tap('DungeonPanel', 'Frame/Enter')
    Show.WaitFor(tab .. ': there', IsIn(map), 60)
end
local function Leave()
    Show.Tap('UIMain', 'FunctionBar/Menu')
    Show.Tap('UIMain', 'FunctionBar/FunctionBarHolder/Leave')
    Picture('leave')
    Show.Tap('UICommonTk', 'Frame/Answers/OK')
    Show.WaitFor('home', IsIn(1001), 60)
end
local function Win(tab)
    core.gAutoAIMgr.AutoFight = true
    Show.Wait(8)
    Picture(tab .. '_fight')
    Show.WaitFor(tab .. ': the end', function() return panels:GetDialog('UITrialResult') end, 180)
    Picture(tab .. '_end')
    Show.Tap('UITrialResult', 'Frame/Back')
    Show.WaitFor('home', IsIn(1001), 60)
end
Enter('Bosses', 1005)
Leave()
Enter('Secret', 1008)
Win('Secret')
Open('DungeonPanel')
Show.Tap('DungeonPanel', 'Frame/ToggleGroup/Secret')
Show.Tap('DungeonPanel', 'Frame/Other')
Picture('secret_sweep')
Close('DungeonPanel')
Enter('Experience', 1009)
Win('Experience')
Enter('Treasure', 1010)
Show.Tap('UIMain', 'TaskAndTeam/Pages/Quests/Content/Quest')
Show.Wait(3)
Picture('guardian')
Leave()

Open('UITongJi')
Show.Tap('UITongJi', 'Frame/Go')
Picture('bounty')
Close('UITongJi')
local bounty = 'TaskAndTeam/Pages/Quests/Content/Bounty'
Show.Tap('UIMain', bounty)
Show.WaitFor('the hunt', function() return core.gAutoAIMgr.AutoFight end, 60)
Picture('hunt')
Show.WaitFor('the bounty', function() return Orvex.TongJiMgr.Instance.info.state == 2 end, 180)
Show.WaitFor('the board', function() return panels:IsShow('UITongJi') end)
Picture('fulfilled')
Show.Tap('UITongJi', 'Frame/Go')
Picture('paid')
Close('UITongJi')

-- What the wolves have left.
local treasures = Orvex.TreasureMgr.Instance
Open('UIZhenBaoGe')
Picture('treasury')
if treasures:IsHaveSubmitItem(1) then
    Show.Tap('UIZhenBaoGe', 'Frame/All')
    Show.WaitFor('a treasure handed in', function() return treasures:GetCurMsg(1).submitNum > 0 end)
    Picture('handed_in')
end
Close('UIZhenBaoGe')

-- The route has no panel.
core.netMgr:send(Orvex.NetMsgDef.C_DominateRoute)
Show.WaitFor('the route', function() return Orvex.LevelFuBenDataMgr.Instance.enterNum == 2 end)
Show.Log('the end')
