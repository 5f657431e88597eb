-- The role at a glance. Injected: part, the whole of it, and head.
local function Show()
    local data = Orvex.PlayerData.Instance
    local role = data.BaseAttr
    local needed = t_levelup[role.Level]
    Panel.Text(part, 'Name', Login.role and Login.role.name or '')
    Panel.Text(part, 'Level/Label', ('%d'):format(role.Level))
    Panel.Bar(part, 'Life', role.MaxHP > 0 and role.CurHP / role.MaxHP or 0,
              Panel.Number(role.CurHP) .. ' / ' .. Panel.Number(role.MaxHP))
    Panel.Bar(part, 'Experience', needed and role.Exp / needed.exp or 0)
    Panel.Text(part, 'Gold/Label', Panel.Number(data.UnbindGold))
    Panel.Text(part, 'Power/Label', Panel.Number(role.Power))
end

-- One picture of each role, taken by a camera of its own.
local pictured
local function ShowHead()
    local role = Orvex.PlayerData.Instance
    local row = t_playerinfo[role.BaseAttr.Prof]
    if not row or pictured == role.RoleID then return end
    pictured = role.RoleID
    local load = Orvex.CoreEntry.gResLoader
    local stage = SceneObject.Instantiate(load:LoadResource('UI/Prefabs/ModelStage'))
    SceneObject.Instantiate(load:LoadResource(t_model[row.model].skl), stage.node:Find('Model'))
    local picture = head:GetComponent('RawImage')
    picture.texture = stage.node:Find('Camera').object:GetComponent('Camera').target
    picture.uvRect = {x = 0.31, y = 0.705, width = 0.38, height = 0.2}
    SceneObject.Destroy(stage, 0.5)
end

function Awake()
    Panel.Click(part, nil, function() Orvex.MainPanelMgr.Instance:Open('UIRole') end)
    for _, event in ipairs {'INFO', 'HP', 'EXP', 'POWER', 'CURRENCY'} do
        Panel.Hear(self, 'GE_PLAYER_' .. event, Show)
    end
end

function OnShow()
    Show()
    ShowHead()
end
