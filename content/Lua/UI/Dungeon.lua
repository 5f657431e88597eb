-- The dungeons that a role fights alone, a tab for each kind. Injected: frame.
local bosses, secret = Orvex.BossFuBenDataMgr.Instance, Orvex.SecretDuplDataMgr.Instance
local experience, treasure = Orvex.ExpFuBenDataMgr.Instance, Orvex.TreasureFuBenDataMgr.Instance
local requests = Orvex.NetLogicGame.Instance
local mostStamina, mostTime = 100, 600  -- what can be bought

local function Time(seconds) return Orvex.UiUtil.GetTimeString(seconds, false) end
local function Pay(row) return {Common.GetDoc(10469), tostring(row.exp)}, {Common.GetDoc(10483), tostring(row.gold)} end

-- The best that the role has done there; 0 for nothing.
local function Rating(layer)
    for _, known in ipairs(secret.list) do
        if known.dupid == layer then return known.nGrade end
    end
    return 0
end

local function Sweep(row)
    if secret.second == 0 then
        local canSweep = Rating(row.id) > 0 and secret.tili >= row.tili
        return {Common.GetDoc(10476), canSweep, function() requests:SendReqSecretDungeonSweep(row.id, 1) end}
    end
    local left = secret:GetRemainTime()
    return {left > 0 and Common.GetDoc(10772, Time(left)) or Common.GetDoc(10425), left == 0, function()
        requests:SendReqSecretDungeonSweepReward(secret.EnterLayer)
    end}
end

-- `ask()` asks the server for the role's state. Of a row: `left(row)` are its entries, `note(row)` what is said in
-- place of them, `about(row)` is said on its page, where `figures(row)` stand. `enter(row)` goes there; `other(row)`
-- and, to the left of it, `more(row)` are further buttons: words, whether they are on, and what they do.
local kinds = {
    {
        title = 10418, icon = 'gate', rows = t_personalboss,
        left = function(row) return math.max(0, bosses:GetStagevo(row.id).leftNum) end,
        about = function(row) return t_monster[math.tointeger(row.bossId)].name end,
        figures = Pay,
        enter = function(row) requests:SendReqEnterPersonalBoss(row.id) end,
    },
    {
        title = 10419, icon = 'steps', rows = t_secretdupl,
        ask = function() requests:SendReqSimpleSecrectDuplInfo() end,
        left = function(row) return row.id <= secret.simpleMaxLayerCount and secret.counts or 0 end,
        note = function(row)
            local isLocked = row.id > secret.simpleMaxLayerCount
            return isLocked and Common.GetDoc(10481, t_secretdupl[row.id - 1].name) or nil
        end,
        figures = function(row)
            return {Common.GetDoc(10422), Common.GetDoc(10423, tostring(Rating(row.id)))},
                   {Common.GetDoc(10421), tostring(secret.tili)}, Pay(row)
        end,
        enter = function(row) requests:SendReqEnterSimpleSecrectDupl(row.id, 0, 0) end,
        other = Sweep,
        more = function()
            return {Common.GetDoc(10424), secret.tili < mostStamina, function()
                Panel.Buy(Common.GetDoc(10424), t_constsbyname.staminaPrice.val1, function()
                    requests:SendReqBuySecrectDuplTili(0)
                end)
            end}
        end,
    },
    {
        title = 10469, icon = 'arena', rows = t_liushuifuben,
        ask = function() requests:SendReqWaterDungeonInfo() end,
        left = function()
            return math.max(0, t_constsbyname.jingyanfubencishu.val1 + experience.Info.buyCount - experience.Info.time)
        end,
        figures = function()
            return {Common.GetDoc(10426), Panel.Number(experience.Info.exp)},
                   {Common.GetDoc(10427), tostring(experience.Info.monster)}
        end,
        enter = function() requests:SendReqWaterDungeonEnter() end,
    },
    {
        title = 10420, icon = 'chest', rows = t_treasuredupl,
        left = function() return treasure:GetRemainTime() end,
        note = function() return Common.GetDoc(10433, Time(treasure:GetRemainTime())) end,
        about = function(row) return t_monster[row.bossId].name end,
        figures = function(row)
            return {Common.GetDoc(10430), Common.GetDoc(treasure.BossInfo.bossState == 0 and 10431 or 10432)},
                   {Common.GetDoc(10483), tostring(row.bossGold)}
        end,
        enter = function(row) requests:SendEnterTreasureDupl(row.id) end,
        other = function(row)
            return {Common.GetDoc(10429), treasure.addedTimer < mostTime, function()
                Panel.Buy(Common.GetDoc(10429), t_constsbyname.timePrice.val1, function()
                    requests:SendReqTreasureAddTime(row.id, 1)
                end)
            end}
        end,
    },
}

local kind, chosen = nil, 1
local fill, choose, shownSweep, hasNews

local function Note(row) return kind.note and kind.note(row) or Common.GetDoc(10487, tostring(kind.left(row))) end

local function ShowRow(part, row)
    Panel.Icon(part, 'Icon', 'Common:' .. kind.icon)
    Panel.Text(part, 'Label', row.name)
    Panel.Text(part, 'Note', Note(row))
    Panel.Part(part, 'Lock'):SetActive(kind.left(row) == 0)
end

local function ShowButton(name, button)
    local part = Panel.Part(frame, name)
    part:SetActive(button ~= nil)
    if not button then return end
    Panel.Text(part, 'Label', button[1])
    Panel.Enable(part, nil, button[2])
end

local function ShowPage(row, i)
    chosen = i
    Panel.Heading(frame, 'Page/Heading', {icon = 'Common:' .. kind.icon}, row.name,
                  kind.about and kind.about(row) or Note(row))
    Panel.Figures(frame, 'Page/Figures', {{Common.GetDoc(10482), tostring(row.level)}, kind.figures(row)})
    Panel.Enable(frame, 'Enter', kind.left(row) > 0)
    ShowButton('Other', kind.other and kind.other(row))
    ShowButton('More', kind.more and kind.more(row))
    shownSweep = secret:GetRemainTime()
end

local function Show() fill(kind.rows, chosen) end

function Awake()
    Panel.Money(self, Panel.Part(frame, 'Money'))
    fill = Panel.List(Panel.Part(frame, 'List'), ShowRow, Common.GetDoc(10044), ShowPage)
    local tabs = Panel.Part(frame, 'ToggleGroup')
    for i, it in ipairs(kinds) do Panel.Text(tabs.node:GetChild(i - 1).object, 'Label', Common.GetDoc(it.title)) end
    choose = Panel.Tabs(tabs, function(i)
        kind, chosen = kinds[i], 1
        if kind.ask then kind.ask() end
        Show()
    end)
    Panel.Click(frame, 'Enter', function()
        local row = kind.rows[chosen]
        Orvex.MonsterLoaderMgr.Instance.EnterID = row.id -- its monsters are loaded on the way
        kind.enter(row)
    end, {'GE_BEGIN_LOADSCENE'})
    Panel.Click(frame, 'Other', function() kind.other(kind.rows[chosen])[3]() end,
                {'GE_SecretDungeonSweepInfo', 'GE_TreasureTodayAddedTimer'})
    Panel.Click(frame, 'More', function() kind.more(kind.rows[chosen])[3]() end, {'GE_UpdateSecrectDuplTili'})
    for _, event in ipairs {'CC_PersonalBossList', 'ResSimpleSecrectDuplInfo', 'SecretDungeonSweepInfo',
                            'WaterDungeonInfo', 'TreasureRemainTime', 'TreasureTodayAddedTimer',
                            'TreasureUpdateBoss'} do
        Panel.Hear(self, 'GE_' .. event, function() hasNews = true end)
    end
    for _, event in ipairs {'BackEnterResultPersonalBoss', 'ResEnterSimpleSecrectDupl', 'WaterDungeonEnterResult',
                            'EnterTreasureDupl', 'SecretDungeonSweep', 'SecretDungeonSweepReward'} do
        Panel.Hear(self, 'GE_' .. event, function(answer)
            if answer.msgParameter.result ~= 0 then Common.ShowTips(Common.GetDoc(10052)) end
        end)
    end
    Panel.Hear(self, 'GE_SecretDungeonSweepReward', function(answer)
        local reward = answer.msgParameter
        local row = reward.result == 0 and t_secretdupl[reward.id]
        if row then Common.ShowTips(Common.GetDoc(10486, row.exp * reward.num .. '&' .. row.gold * reward.num)) end
    end)
end

function OnShow() choose(1) end

-- What the server tells is shown once all of the client has heard it.
function Update()
    if not kind or not hasNews and (not kind.other or shownSweep == secret:GetRemainTime()) then return end
    hasNews = false
    Show()
end
