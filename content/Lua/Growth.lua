-- What a role grows in besides its level: a row for each way. `steps` gives the rows of its table, in order, `taken` how
-- many of them the role has, and `take` asks the server for the next one. `done` is the event of the answer.
local data, hub = Orvex.PlayerData.Instance, Orvex.NetLogicGame.Instance

Growth = {}

local function WeaponSteps()
    local rows, first = {}, 100 * data.Job
    while t_shenbing[first + #rows + 1] do rows[#rows + 1] = t_shenbing[first + #rows + 1] end
    return rows
end

-- A row for each node, one school after the other.
local function Nodes()
    local rows = {}
    for _, school in ipairs(t_neigong) do
        for _ = 1, school.nodes do rows[#rows + 1] = school end
    end
    return rows
end
local function OpenNodes()
    local count = 0
    for _, school in pairs(data.NeiGonginDataMgr.mInfo) do count = count + school.NodeId end
    return count
end

Growth.ways = {
    {title = 10966, words = 10970, icon = 'seal', done = 'GE_CC_PlayerTitleUpdate',
     steps = function() return t_guanzhi end,
     taken = function() return data.mTitleMgr.info.id end,
     take = function(next)  -- the vitality is put in first
         local rank = data.mTitleMgr
         rank:Send_CS_GuanZhiLevelUp(rank.info.val < next.vitality and 1 or 2)
     end},
    {title = 10967, words = 10971, icon = 'fang', done = 'GE_SC_MagicWeaponLevelUp', steps = WeaponSteps,
     taken = function() return data.mShenBingMgr.info and data.mShenBingMgr.info.level or 0 end,
     take = function() data.mShenBingMgr.Send_CS_MagicWeaponLevelUp(0) end},
    {title = 10968, words = 10972, icon = 'robe', done = 'GE_SC_PiFengLevelUp',
     steps = function() return t_shield end,
     taken = function() return data.mShieldMgr.info and data.mShieldMgr.info.level or 0 end,
     take = function() data.mShieldMgr.Send_CS_PiFengLevelUp(0, 0) end},
    {title = 10969, words = 10973, icon = 'spark', done = 'GE_OpenNode', steps = Nodes, taken = OpenNodes,
     take = function(next) hub:SendReqOpenNode(next.id) end},
}

-- The row of the next step; none after the last one.
function Growth.Next(way) return way.steps()[way.taken() + 1] end

-- Also what was put into the rank already.
function Growth.Vitality() return data.mTitleMgr.curContValue + data.mTitleMgr.info.val end

function Growth.CanPay(row)
    return (row.gold or 0) <= data.UnbindGold and (row.vitality or 0) <= Growth.Vitality()
end

-- What the role lacks for that row, in words; nothing when it can have it.
function Growth.Missing(row)
    if data.BaseAttr.Level < row.level then return Common.GetDoc(1304, tostring(row.level)) end
    if Growth.CanPay(row) then return end
    if row.vitality then return Common.GetDoc(10975, tostring(row.vitality - Growth.Vitality())) end
    return Common.GetDoc(10974, Panel.Number(row.gold - data.UnbindGold))
end

-- Of the day's tasks: whether the reward waits.
function Growth.IsReady(task)
    local rank = data.mTitleMgr
    return rank:GetCurVitalityCount(task.id) >= task.count and not rank:IsRewardGet(task.id)
end
function Growth.HasReward()
    for _, task in ipairs(t_huoyue) do
        if Growth.IsReady(task) then return true end
    end
    return false
end

-- Whether there is something to do for the player: a step that can be paid, or a reward.
function Growth.HasNews(way)
    local next = Growth.Next(way)
    return next ~= nil and not Growth.Missing(next) or way == Growth.ways[1] and Growth.HasReward()
end

Panel.News('UIGrowth', function()
    for _, way in ipairs(Growth.ways) do
        if Growth.HasNews(way) then return true end
    end
    return false
end, 'GE_PLAYER_CURRENCY', 'GE_PLAYER_INFO', 'GE_CC_PlayerTitleUpdate', 'GE_CC_MagicWeaponInfo', 'GE_CC_PiFengInfo',
     'GE_NeiGongInfo', 'GE_OpenNode')
