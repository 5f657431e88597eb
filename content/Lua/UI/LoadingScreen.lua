-- How far the next map is. Injected: fill, label.
local Events = Orvex.GameEvent
local fullWidth, height = 698, 8

local function Show(_, parameter)
    if parameter then fill.node.sizeDelta = {x = fullWidth * parameter.floatParameter, y = height} end
end

function OnShow()
    local map = t_map[Orvex.MapMgr.Instance.EnterMapId]
    label:GetComponent('Text').text = map and map.name or ''
    fill.node.sizeDelta = {x = 0, y = height}
end

function Awake()
    Orvex.CoreEntry.gEventMgr:AddListener(Events.GE_LOADSCENE_PROGRESS, Show, false)
end

function OnDestroy() Orvex.CoreEntry.gEventMgr:RemoveListener(Events.GE_LOADSCENE_PROGRESS, Show) end
