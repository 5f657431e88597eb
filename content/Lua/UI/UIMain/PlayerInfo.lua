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
    Panel.Text(part, 'Gold/Label', Panel.ShortNumber(data.UnbindGold))
    Panel.Text(part, 'Power/Label', Panel.ShortNumber(role.Power))
end

function Awake()
    Panel.Click(part, nil, function() Orvex.MainPanelMgr.Instance:Open('UIRole') end)
    for _, event in ipairs {'INFO', 'HP', 'EXP', 'POWER', 'CURRENCY'} do
        Panel.Hear(self, 'GE_PLAYER_' .. event, Show)
    end
    Panel.Click(head, nil, function() Panel.Open('UIOwnHead') end)
end

function OnShow()
    Show()
    local data = Orvex.PlayerData.Instance
    Head.Show(head, data.RoleID, data.BaseAttr.Prof)
end
