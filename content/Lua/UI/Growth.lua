-- What the role grows in, and its next steps. Injected: list, money, model, tasks, page, raise.
local data = Orvex.PlayerData.Instance
local fill, fillTasks, chosen, number  -- the way that the page shows, and where it stands in the list

local function Step(way)
    local taken = way.taken()
    return taken == 0 and Common.GetDoc(10529) or Common.GetDoc(10976, taken .. '&' .. #way.steps())
end
-- Ranks and schools have names of their own.
local function Name(way)
    local row = way.steps()[way.taken()]
    return row and (row.title_name or row.name)
end

local function ShowWay(part, way)
    Panel.Icon(part, 'Icon', way.icon)
    Panel.Text(part, 'Label', Common.GetDoc(way.title))
    Panel.Text(part, 'Note', Name(way) or Step(way))
    Panel.Part(part, 'RedMark'):SetActive(Growth.HasNews(way))
end

local function ShowTask(part, task)
    local rank = data.mTitleMgr
    local isReady = Growth.IsReady(task)
    Panel.Icon(part, 'Icon', task.monster == 0 and 'sword' or 'tooth')
    Panel.Text(part, 'Label', ('%s  %d / %d'):format(task.monster == 0 and Common.GetDoc(10977) or
                                                     t_monster[task.monster].name,
                                                     rank:GetCurVitalityCount(task.id), task.count))
    Panel.Text(part, 'Note', rank:IsRewardGet(task.id) and Common.GetDoc(10980) or
                             Common.GetDoc(isReady and 10978 or 10979, task.gold .. '&' .. task.vitality))
    Panel.Part(part, 'RedMark'):SetActive(isReady)
    Panel.OnlyClick(part, nil, isReady and function() rank.Send_CS_HuoYueReward(task.id) end,
                    {'GE_CC_PlayerTitleUpdate'})
end

-- What the steps so far have brought, and what the next one adds.
local function Figures(way, next)
    local figures, steps = {}, way.steps()
    for _, column in ipairs {{'atk', 1709}, {'def', 1710}} do
        local sum, more = 0, next and next[column[1]] or 0
        for i = 1, way.taken() do sum = sum + (steps[i][column[1]] or 0) end
        if sum + more > 0 then
            figures[#figures + 1] = {Common.GetDoc(column[2]), tostring(sum), more > 0 and '+' .. more}
        end
    end
    figures[#figures + 1] = {Common.GetDoc(1708), Panel.Number(data.BaseAttr.Power)}
    return figures
end

local function ShowPrice(next)
    Panel.Part(page, 'Cost'):SetActive(next ~= nil)
    Panel.Part(page, 'Price'):SetActive(next ~= nil)
    if not next then return end
    local isOldEnough = data.BaseAttr.Level >= next.level
    Panel.Text(page, 'Cost', Common.GetDoc(isOldEnough and 10981 or 10532, tostring(next.level)),
               isOldEnough and 'soft' or 'worse')
    Panel.Icon(page, 'Price/Icon', next.vitality and 'power' or 'coin')
    Panel.Text(page, 'Price/Label', next.vitality and ('%d / %d'):format(Growth.Vitality(), next.vitality) or
                                    Panel.Number(next.gold),
               Growth.CanPay(next) and 'text' or 'worse')
end

local function ShowPage(way, i)
    chosen, number = way, i
    local next = Growth.Next(way)
    Panel.Heading(page, 'Heading', {icon = way.icon}, Name(way) or Common.GetDoc(way.title), Step(way))
    Panel.Text(page, 'Words', Common.GetDoc(way.words))
    Panel.Figures(page, 'Figures', Figures(way, next))
    ShowPrice(next)
    Panel.Enable(raise, nil, next ~= nil)
    local hasTasks = i == 1
    tasks:SetActive(hasTasks)
    model:SetActive(not hasTasks)
    if hasTasks then fillTasks(t_huoyue) end
end

local function Show()
    if data.Job == 0 then return end  -- the role has left the game
    fill(Growth.ways, number or 1)
end

local function Raise()
    local next = Growth.Next(chosen)
    local missing = Growth.Missing(next)
    if missing then return Common.ShowTips(missing) end
    chosen.take(next)
end

local answers = {'GE_CC_PlayerTitleUpdate', 'GE_SC_MagicWeaponLevelUp', 'GE_SC_PiFengLevelUp', 'GE_OpenNode'}

function Awake()
    Panel.Money(self, money)
    fill = Panel.List(list, ShowWay, '', ShowPage)
    fillTasks = Panel.List(tasks, ShowTask)
    Panel.Click(raise, nil, Raise, answers)
    for _, way in ipairs(Growth.ways) do
        Panel.Hear(self, way.done, function(event)
            local answer = event.msgParameter
            if (answer.result or 0) ~= 0 then Common.ShowTips(Common.GetDoc(10052)) end
            Show()
        end)
    end
    -- Once the vitality lies in the rank, the role rises. Taps wait for that, too: a frame later, for this answer ends
    -- all waits for its event.
    Panel.Hear(self, 'GE_CC_PlayerTitleUpdate', function(event)
        local rank, levelUp, add = data.mTitleMgr, 2, 1
        if event.intParameter == levelUp and rank.SendType == add and event.msgParameter.result == 0 then
            Tween.Wait(0):OnDone(function()
                Panel.Ask(function() rank:Send_CS_GuanZhiLevelUp(2) end, answers, raise)
            end)
        end
    end)
    for _, event in ipairs {'PLAYER_CURRENCY', 'PLAYER_INFO', 'PLAYER_POWER', 'CC_MagicWeaponInfo', 'CC_PiFengInfo'} do
        Panel.Hear(self, 'GE_' .. event, Show)
    end
end

OnShow = Show
