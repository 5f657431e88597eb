-- Where a role fights alone, dungeons, trials and duels: the ways out, and how they end.
Trials = {}

local core = Orvex.CoreEntry
local arena, stages, requests = Orvex.ArenaMgr.Instance, Orvex.ResLevelData.Instance, Orvex.NetLogicGame.Instance
local secret, experience = Orvex.SecretDuplDataMgr.Instance, Orvex.ExpFuBenDataMgr.Instance
local treasure, bosses = Orvex.TreasureFuBenDataMgr.Instance, Orvex.BossFuBenDataMgr.Instance
local secretType, experienceType, treasureType, trialType, lairType = 12, 14, 45, 32, 20  -- of their maps

local isLeaving = false  -- until the next map

function Trials.LeaveArena()
    isLeaving = true
    arena.IsArenaFight = false
    arena.SendReqExitArena()
end

local ways = {  -- by the type of the map
    [6] = Trials.LeaveArena,
    [secretType] = function() requests:SendReqExitSimpleSecrectDupl() end,
    [experienceType] = function() requests:SendReqWaterDungeonExit() end,
    [lairType] = function() requests:SendReqQuitPersonalBoss() end,
    [trialType] = stages.SendQuitRequest,
    [treasureType] = function() requests:SendQuitTreasureDupl() end,
}

-- What leads out of that map, or of the player's own; none where it is free to go.
function Trials.WayOut(map)
    map = map or t_map[Orvex.MapMgr.Instance:GetCurSceneID()]
    return map and ways[map.type]
end

function Trials.Leave()
    local leave = Trials.WayOut()
    isLeaving = leave ~= nil
    if leave then leave() end
end

-- Of the treasure dungeon, which nothing ends but its time.
local function IsGuardianBeaten()
    local map = t_map[Orvex.MapMgr.Instance:GetCurSceneID()]
    return map ~= nil and map.type == treasureType and treasure.BossInfo.bossState ~= 0
end

-- Nothing is lost once the guardian is beaten.
function Trials.AskToLeave()
    Common.ShowTipDlg(Common.GetDoc(1), Common.GetDoc(IsGuardianBeaten() and 10761 or 10501), Trials.Leave, nil,
                      Common.GetDoc(2), Common.GetDoc(3))
end

-- How the dungeon goes in which the player is: its name, a few words, what a tap on them does, and whether they change
-- with the time; nothing elsewhere, and once a trial is over.
local told = 0  -- when the treasure dungeon's time was
local progress = {
    [secretType] = function()
        return t_secretdupl[secret.EnterID], Common.GetDoc(10434, tostring(math.min(secret.num + 1, #secret.rates)))
    end,
    [experienceType] = function()
        return t_liushuifuben[1], Common.GetDoc(10435, experience.monster .. '&' .. Panel.Number(experience.exp))
    end,
    [trialType] = function()
        local stage = t_zhiyuanfb[stages.CurID]
        if stage then return stage, Common.GetDoc(10822) end
    end,
    [lairType] = function()
        local lair = t_personalboss[bosses.EnterId]
        if lair then return lair, Common.GetDoc(10823, t_monster[math.tointeger(lair.bossId)].name) end
    end,
    [treasureType] = function()
        local row, left = t_treasuredupl[treasure.EnterId], math.max(0, treasure:GetRemainTime() - (os.time() - told))
        if IsGuardianBeaten() then return row, Common.GetDoc(11070), true, Trials.AskToLeave end
        return row, Common.GetDoc(10433, Orvex.UiUtil.GetTimeString(left, false)), true, Trials.SeekGuardian
    end,
}
function Trials.Progress()
    local map = t_map[Orvex.MapMgr.Instance:GetCurSceneID()]
    if not map or not progress[map.type] then return end
    local row, words, runs, go = progress[map.type]()
    if not words then return end
    return {name = row and row.name or map.name, words = words, runs = runs,
            go = go or function() core.gAutoAIMgr.AutoFight = true end}
end

function Trials.SeekGuardian()
    local boss, places = t_treasuredupl[treasure.EnterId].bossId, {}
    for _, monster in ipairs(core.gGameDBMgr:GetEntities(Orvex.MapMgr.Instance.EnterMapId,
                                                         Orvex.EntityConfigType.ECT_MONSTER)) do
        places[monster.configID] = monster.position
    end
    treasure.monsterPostion = places
    treasure:MoveToMonster(boss)
end

-- What the main screen shows of them has to be known for each role.
ModelManager.TrialsModel = {InitPlayerData = function()
    stages.SendInitRequest()
    core.netMgr:send(Orvex.NetMsgDef.C_TongJiInfo)
    requests:SendReqSimpleSecrectDuplInfo()
    requests:SendReqWaterDungeonInfo()
end}

Common.Hear('GE_CLEANUP_USER_DATA', function() arena.IsArenaFight = false end)

-- A lost link has cleared the scene: nobody is left to duel with, and the end of the duel comes at once. It may have
-- taken the wish to leave along, too.
function Trials.OnLinkBack()
    arena.SendReqArenaInfo()  -- an entry may have been bought
    if isLeaving then
        Trials.Leave()
    elseif arena.IsArenaFight and not Orvex.MapMgr.Instance.IsLoading then
        arena:DoSkipFight()
    end
end

local function Reward(row)
    return {{Common.GetDoc(10469), tostring(row.exp)}, {Common.GetDoc(10483), tostring(row.gold)}}
end

-- A cut-scene may belong to the end: the result comes after it, unless the player leaves the map.
local scenes, maps, ended = Orvex.PlotAniMgr.Instance, Orvex.MapMgr.Instance, nil
local function ShowResult()
    if not ended or scenes.CurID ~= 0 then return end
    if not maps.IsLoading and not isLeaving then Panel.Open('UITrialResult').Tell(table.unpack(ended)) end
    ended = nil
end
Common.Hear('GE_CC_StoryEnd', ShowResult)

local function TellResult(...)
    ended = {...}
    Tween.Wait(0.1):OnDone(ShowResult)  -- the cut-scene begins with the same event
end

local function TellEnd(row, isWon)
    if row then TellResult(isWon, row.name, isWon and Reward(row) or {}) end
end

-- A boss who is met alone makes an entrance, once the player can see it.
local isShown, isAwaited = false, false  -- the map, and the entrance
local function MakeEntrance()
    if not isShown or not isAwaited then return end
    isAwaited = false
    Common.Raise('GE_FuBen_BossRefresh')
end
Common.Hear('GE_BEGIN_LOADSCENE', function() isShown, isAwaited, isLeaving = false, false, false end)
Common.Hear('GE_FRIST_UI_LOADED', function()
    isShown = true
    MakeEntrance()
end)
Common.Hear('GE_MONSTER_LOADED', function(event)
    local map = t_map[Orvex.MapMgr.Instance:GetCurSceneID()]
    if not event or not event.objParameter.IsBoss or not map or map.type ~= lairType then return end
    isAwaited = true
    MakeEntrance()
end)
Common.Hear('GE_CC_StoryBossName', function()
    local boss = core.gActorMgr:GetBoss()
    local row = boss and t_monster[boss.ConfigID]
    if row then Panel.Open('UIBossName').Tell(row.name) end
end)

Common.Hear('GE_PersonalBossResult', function(event)
    local result = event and event.msgParameter
    TellEnd(result and t_personalboss[bosses.EnterId], result and result.result == 0)
end)
Common.Hear('GE_SimpleSecrectDuplCom', function(event)
    TellEnd(t_secretdupl[secret.EnterID], event and event.msgParameter.result == 0)
end)
Common.Hear('GE_WaterDungeonResult', function(event)
    local result = event and event.msgParameter
    if not result then return end
    TellResult(result.result == 0, t_liushuifuben[1].name, {
        {Common.GetDoc(10427), tostring(result.wave)}, {Common.GetDoc(10469), Panel.Number(result.exp)},
    })
end)
Common.Hear('GE_TreasureRemainTime', function() told = os.time() end)
Common.Hear('GE_RESLEVEL_END', function(event)
    TellEnd(event and t_zhiyuanfb[event.intParameter1], event and event.intParameter == 1)
end)
