-- How far the next map is. Injected: fill, label.
local fullWidth, height = 698, 8
local begin = 0  -- the scripts have filled a part on the way from the login

local function Show(share) fill.node.sizeDelta = {x = fullWidth * (begin + (1 - begin) * share), y = height} end

function OnShow()
    local maps = Orvex.MapMgr.Instance
    local map = t_map[maps.EnterMapId]
    Panel.Text(label, nil, map and map.name or '')
    begin = maps.LastMapType < 1 and 0.3 or 0
    Show(0)
end

function Awake()
    Panel.Hear(self, 'GE_LOADSCENE_PROGRESS', function(event)
        if event then Show(event.floatParameter) end
    end)
end
