-- Where a role fights alone, dungeons, trials and duels: the ways out, and how they end.
Trials = {}

local core, events = Orvex.CoreEntry, Orvex.GameEvent
local arena, stages = Orvex.ArenaMgr.Instance, Orvex.ResLevelData.Instance

function Trials.LeaveArena()
    arena.IsArenaFight = false
    arena.SendReqExitArena()
end

local ways = {  -- by the type of the map
    [6] = Trials.LeaveArena,
    [20] = function() Orvex.NetLogicGame.Instance:SendReqQuitPersonalBoss() end,
    [32] = stages.SendQuitRequest,
}

-- What leads out of that map, or of the player's own; none where it is free to go.
function Trials.WayOut(map)
    map = map or t_map[Orvex.MapMgr.Instance:GetCurSceneID()]
    return map and ways[map.type]
end

local function Hear(event, call)
    core.gEventMgr:AddListener(events[event], function(_, parameter) call(parameter) end, false)
end

-- What the main screen shows of them has to be known for each role.
ModelManager.TrialsModel = {InitPlayerData = function()
    stages.SendInitRequest()
    core.netMgr:send(Orvex.NetMsgDef.C_TongJiInfo)
end}

Hear('GE_CLEANUP_USER_DATA', function() arena.IsArenaFight = false end)

-- A lost link has cleared the scene: nobody is left to fight with.
local isCut = false
Hear('GE_EVENT_NET_RECONNECT_START', function()
    isCut = arena.IsArenaFight
    arena.IsArenaFight = false
end)
function Trials.OnLinkBack()
    if isCut then Trials.LeaveArena() end
    isCut = false
end

local function Reward(row)
    return {{Common.GetDoc(10469), tostring(row.exp)}, {Common.GetDoc(10483), tostring(row.gold)}}
end

local function TellEnd(row, isWon)
    if row then Panel.Open('UITrialResult').Tell(isWon, row.name, isWon and Reward(row) or {}) end
end

Hear('GE_PersonalBossResult', function(event)
    local result = event and event.msgParameter
    TellEnd(result and t_personalboss[Orvex.BossFuBenDataMgr.Instance.EnterId], result and result.result == 0)
end)
Hear('GE_RESLEVEL_END', function(event)
    TellEnd(event and t_zhiyuanfb[event.intParameter1], event and event.intParameter == 1)
end)
