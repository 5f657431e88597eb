-- Hides how the place that the player is in becomes another one, until the next panel is shown. Injected: label.
function OnShow()
    local map = t_map[Orvex.MapMgr.Instance.EnterMapId]
    Panel.Text(label, nil, map and map.name or '')
end
