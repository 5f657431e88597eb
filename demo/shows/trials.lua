-- What a role does alone, from the main screen's buttons to the way home: duels that are won, lost and skipped, a boss,
-- the trials, and a bounty.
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
ModelManager.TrialsModel.InitPlayerData()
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

Open('UIDungeon')
Picture('dungeons')
Show.Tap('UIDungeon', 'Frame/Enter')
Show.WaitFor('the lair', IsIn(1005), 60)
Picture('lair')
Show.Tap('UIMain', 'FunctionBar/Menu')
Show.Tap('UIMain', 'FunctionBar/FunctionBarHolder/Leave')
Picture('leave')
Show.Tap('UICommonTk', 'Frame/Answers/OK')
Show.WaitFor('home', IsIn(1001), 60)

Open('UITongJi')
Show.Tap('UITongJi', 'Frame/Go')
Picture('bounty')
Close('UITongJi')
core.gAutoAIMgr.AutoFight = true
Show.WaitFor('the bounty', function() return Orvex.TongJiMgr.Instance.info.state == 2 end, 180)
Open('UITongJi')
Show.Tap('UITongJi', 'Frame/Go')
Picture('paid')
Close('UITongJi')

-- The features without a panel.
local treasures, requests = Orvex.TreasureMgr.Instance, Orvex.NetLogicGame.Instance
Show.Log('treasures to hand in: ' .. tostring(treasures:IsHaveSubmitItem(1)))
treasures:Send_CS_ZhenBaoGeSubmit(1)
Show.WaitFor('a treasure handed in', function() return treasures:GetCurMsg(1).submitNum == 1 end)
Orvex.SecretDuplDataMgr.Instance:SendInitDataInfo()
Show.WaitFor('the secret dungeon', function() return Orvex.SecretDuplDataMgr.Instance.tili > 0 end)
requests:SendReqWaterDungeonInfo()
Show.WaitFor('the dungeon of experience', function() return Orvex.ExpFuBenDataMgr.Instance.Info.exp > 0 end)
core.netMgr:send(Orvex.NetMsgDef.C_DominateRoute)
Show.WaitFor('the route', function() return Orvex.LevelFuBenDataMgr.Instance.enterNum == 2 end)
local entry = Orvex.MsgData_cEnterTreasureDupl()
entry.id = 3
core.netMgr:send(Orvex.NetMsgDef.C_EnterTreasureDupl, entry)
Show.WaitFor('the treasure dungeon', function() return Orvex.TreasureFuBenDataMgr.Instance.EnterId == 3 end)
Show.Log('the end')
