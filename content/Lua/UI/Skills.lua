-- What the role can do, and could learn; its model shows the chosen one. Injected: list, picture, page, money, raise.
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

local function Level(row) return Learnt(row) == 0 and 1 or skills:GetSkillLv(row.id) end

-- The row of its next level; none after the last one, before it is learnt, nor for a skill that hits nobody.
local function NextLevel(row) return Learnt(row) ~= 0 and t_effect[row.effect_1] and t_skilllevel[Level(row) + 1] end

-- In percent of the role's attack.
local function Damage(row, level) return math.floor((row.power or 1) * (100 + t_skilllevel[level].gain) + 0.5) end

local function Figures(row)
    local figures, effect, next = {}, t_effect[row.effect_1], NextLevel(row)
    if effect then
        local damage = Damage(row, Level(row))
        figures = {
            {Common.GetDoc(10038), damage .. ' %', next and ('+%d %%'):format(Damage(row, next.id) - damage)},
            {Common.GetDoc(10039), tostring(effect.max_num)},
        }
    end
    figures[#figures + 1] = {Common.GetDoc(10040), Common.GetDoc(10041, tostring(row.cd // 1000))}
    return figures
end

local function ShowRaise(row)
    local isNew, next = Learnt(row) == 0, NextLevel(row)
    Panel.Text(raise, 'Label', isNew and Common.GetDoc(10042) or next and Common.GetDoc(10770, tostring(next.gold)) or
                               Common.GetDoc(10984))
    Panel.Enable(raise, nil, isNew or next ~= nil)
end

local function ShowPage(row, i)
    if chosen ~= row then View.ShowSkill(row.id) end
    chosen, number = row, i
    Panel.Heading(page, 'Heading', {icon = row.icon}, row.name, Note(row))
    Panel.Text(page, 'Words', row.words)
    Panel.Figures(page, 'Figures', Figures(row))
    ShowRaise(row)
end

local function Learn() skills.SendLearnRequest(chosen.id) end
local function Raise()
    local missing = Growth.Missing(NextLevel(chosen))
    if missing then return Common.ShowTips(missing) end
    skills.SendLevelUpRequest(chosen.id)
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
    Panel.Money(self, money)
    fill = Panel.List(list, ShowRow, Common.GetDoc(10044), ShowPage)
    -- Each tap raises it once more, also before the last answer: the server refuses what can't be paid.
    Panel.Click(raise, nil, function()
        if Learnt(chosen) == 0 then Panel.Ask(Learn, {'GE_SKILL_LEARN'}, raise) else Raise() end
    end)
    for _, event in ipairs {'LIST', 'ADD', 'REMOVE'} do Panel.Hear(self, 'GE_SKILL_' .. event, Show) end
    for _, event in ipairs {'LEARN', 'LEVEL_UP'} do
        Panel.Hear(self, 'GE_SKILL_' .. event, function(answer)
            if answer.intParameter ~= 0 then
                local next = NextLevel(chosen)
                Common.ShowTips(next and Growth.Missing(next) or Common.GetDoc(10052))
            end
            Show()
        end)
    end
end
