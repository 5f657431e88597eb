-- Bosses whom the role meets alone. Injected: list, page, enter.
local bosses = Orvex.BossFuBenDataMgr.Instance
local fill, chosen, number

local function Left(row) return math.max(0, bosses:GetStagevo(row.id).leftNum) end

local function ShowRow(part, row)
    Panel.Icon(part, 'Icon', 'Common:gate')
    Panel.Text(part, 'Label', row.name)
    Panel.Text(part, 'Note', Common.GetDoc(10487, tostring(Left(row))))
end

local function ShowPage(row, i)
    chosen, number = row, i
    local boss = t_monster[math.tointeger(row.bossId)]
    Panel.Heading(page, 'Heading', {icon = 'Common:gate'}, row.name, boss.name)
    Panel.Figures(page, 'Figures', {
        {Common.GetDoc(10482), tostring(row.level)},
        {Common.GetDoc(10457), tostring(Left(row))},
        {Common.GetDoc(10469), tostring(row.exp)},
        {Common.GetDoc(10483), tostring(row.gold)},
    })
    Panel.Enable(enter, nil, Left(row) > 0)
end

function OnShow()
    local rows = {}
    for id, row in ipairs(t_personalboss) do rows[id] = row end
    fill(rows, number or 1)
end

function Awake()
    fill = Panel.List(list, ShowRow, Common.GetDoc(10044), ShowPage)
    Panel.Click(enter, nil, function() Orvex.NetLogicGame.Instance:SendReqEnterPersonalBoss(chosen.id) end)
    Panel.Hear(self, 'GE_CC_PersonalBossList', OnShow)
    Panel.Hear(self, 'GE_BackEnterResultPersonalBoss', function(answer)
        if answer.msgParameter.result ~= 0 then Common.ShowTips(Common.GetDoc(10052)) end
    end)
end
