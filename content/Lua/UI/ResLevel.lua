-- The trials: stages that are fought once and can then be swept. Injected: list, page, money, buy, sweep, fight.
local stages = Orvex.ResLevelData.Instance
local fill, chosen, number

local function ChapterOf(row) return row.id // 10000 end
local function Rating(row)
    local state = stages:GetStageInfo(row.id)
    return state and state.Evaluate or 0
end

-- The stage that has to be cleared before; none when the way is free.
local function Missing(row)
    for _, id in ipairs(stages:GetOpenCond(row.id)) do
        if Rating(t_zhiyuanfb[id]) < 1 then return t_zhiyuanfb[id] end
    end
end

local function ShowRow(part, row)
    local missing = Missing(row)
    Panel.Icon(part, 'Icon', 'Common:steps')
    Panel.Text(part, 'Label', row.name)
    Panel.Text(part, 'Note', missing and Common.GetDoc(10481, missing.name) or
                             Common.GetDoc(Rating(row) > 0 and 10478 or 10479))
    Panel.Part(part, 'Lock'):SetActive(missing ~= nil)
end

local function ShowPage(row, i)
    chosen, number = row, i
    local role, chapter = Orvex.PlayerData.Instance.BaseAttr, t_zhiyuanfbbox[ChapterOf(row)]
    local left = stages:GetCfgAllNum() - stages:GetAllNum()
    Panel.Heading(page, 'Heading', {icon = 'Common:steps'}, row.name, chapter.name)
    Panel.Figures(page, 'Figures', {
        {Common.GetDoc(10482), tostring(row.cond)},
        {Common.GetDoc(10484), Panel.Number(row.recom_power)},
        {Common.GetDoc(10457), tostring(left)},
        {Common.GetDoc(10469), tostring(row.exp)},
        {Common.GetDoc(10483), tostring(row.gold)},
    })
    local isOpen = left > 0 and not Missing(row) and role.Level >= row.cond
    Panel.Enable(fight, nil, isOpen)
    Panel.Enable(sweep, nil, isOpen and Rating(row) > 0)
end

local function Show()
    local rows = {}
    for id in pairs(stages.StageInfo) do rows[#rows + 1] = t_zhiyuanfb[id] end
    table.sort(rows, function(one, other) return one.id < other.id end)
    fill(rows, number or 1)
end

function Awake()
    Panel.Money(self, money)
    fill = Panel.List(list, ShowRow, Common.GetDoc(10044), ShowPage)
    Panel.Click(fight, nil, function() stages.SendFightRequest(chosen.id) end, {'GE_BEGIN_LOADSCENE'})
    Panel.Click(sweep, nil, function() stages.SendSweepRequest(chosen.id, 1) end, {'GE_RESLEVEL_SWEEP'})
    Panel.Click(buy, nil, function()
        Panel.Buy(Common.GetDoc(10477), t_constsbyname.entryPrice.val1, function()
            stages.SendBuyNumberRequest(ChapterOf(chosen))
        end)
    end, {'GE_RESLEVEL_BUY_NUMBER'})
    Panel.Hear(self, 'GE_RESLEVEL_INIT', Show)
    Panel.Hear(self, 'GE_RESLEVEL_REFRESH', Show)
    Panel.Hear(self, 'GE_RESLEVEL_FIGHT', function(answer)
        if answer.intParameter ~= 1 then Common.ShowTips(Common.GetDoc(10052)) end
    end)
    Panel.Hear(self, 'GE_RESLEVEL_SWEEP', function(answer)
        if answer.intParameter ~= 0 then return Common.ShowTips(Common.GetDoc(10052)) end
        local row = t_zhiyuanfb[answer.intParameter1]
        if row then Common.ShowTips(Common.GetDoc(10486, row.exp .. '&' .. row.gold)) end
        Show()
    end)
    Panel.Hear(self, 'GE_RESLEVEL_BUY_NUMBER', function(answer)
        if answer.intParameter ~= 0 then return Common.ShowTips(Common.GetDoc(10052)) end
        stages:AddChapterBuyNumber(answer.intParameter1, 1)
        Show()
    end)
end

function OnShow()
    stages.SendInitRequest()
    Show()
end
