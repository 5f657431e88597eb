-- What the role can do, and could learn; its model shows the chosen one. Injected: list, picture, page, raise.
local skills = Orvex.PlayerData.Instance.SkillData
local View = Orvex.PlayerModelShowInfo
local fill, chosen, number  -- the row of t_skill that the page shows, and where it stands in the list

-- The skill that the role has in place of that one; 0 while it has learnt none.
local function Learnt(row) return skills:GetSkill(row.group_id) end
local function Note(row)
    return Learnt(row) == 0 and Common.GetDoc(10036) or Common.GetDoc(10037, tostring(skills:GetSkillLv(row.id)))
end

local function ShowRow(part, row)
    Panel.Icon(part, 'Icon', row.icon)
    Panel.Text(part, 'Label', row.name)
    Panel.Text(part, 'Note', Note(row))
end

local function ShowPage(row, i)
    if chosen ~= row then View.ShowSkill(row.id) end
    chosen, number = row, i
    Panel.Heading(page, 'Heading', {icon = row.icon}, row.name, Note(row))
    Panel.Text(page, 'Words', row.words)
    Panel.Figures(page, 'Figures', {
        {Common.GetDoc(10038), ('%d %%'):format((row.power or 1) * 100)},
        {Common.GetDoc(10039), tostring(t_effect[row.effect_1].max_num)},
        {Common.GetDoc(10040), Common.GetDoc(10041, tostring(row.cd // 1000))},
    })
    Panel.Text(raise, 'Label', Common.GetDoc(Learnt(row) == 0 and 10042 or 10043))
end

local function Raise()
    if Learnt(chosen) == 0 then skills.SendLearnRequest(chosen.id) else skills.SendLevelUpRequest(Learnt(chosen)) end
end

local function Show()
    local job, rows = Orvex.PlayerData.Instance.BaseAttr.Prof, {}
    for _, all in ipairs {ConfigData.SkillConfig.NormalAttack, ConfigData.SkillConfig.SkillList} do
        for _, row in ipairs(all[job] or {}) do rows[#rows + 1] = t_skill[Learnt(row)] or row end
    end
    fill(rows, number or 1)
end

function OnShow()
    View.ShowPlayerModel()
    picture:SetActive(true)
    chosen = nil
    Show()
end

function OnHide()
    picture:SetActive(false)
    View.HideModel()
end

function Awake()
    fill = Panel.List(list, ShowRow, Common.GetDoc(10044), ShowPage)
    Panel.Click(raise, nil, Raise, {'GE_SKILL_LEARN', 'GE_SKILL_LEVEL_UP'})
    for _, event in ipairs {'LIST', 'ADD', 'REMOVE'} do Panel.Hear(self, 'GE_SKILL_' .. event, Show) end
    for _, event in ipairs {'LEARN', 'LEVEL_UP'} do
        Panel.Hear(self, 'GE_SKILL_' .. event, function(answer)
            if answer.intParameter ~= 0 then Common.ShowTips(Common.GetDoc(10052)) end
            Show()
        end)
    end
end
