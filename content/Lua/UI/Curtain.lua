-- Hides how the place that the player is in becomes another one. Injected: label.
local Events = Orvex.GameEvent

local function Open() self:Close() end

function Awake() Orvex.CoreEntry.gEventMgr:AddListener(Events.GE_FRIST_UI_LOADED, Open, false) end

function OnShow()
    local map = t_map[Orvex.MapMgr.Instance.EnterMapId]
    label:GetComponent('Text').text = map and map.name or ''
end

function OnDestroy() Orvex.CoreEntry.gEventMgr:RemoveListener(Events.GE_FRIST_UI_LOADED, Open) end
