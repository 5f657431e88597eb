-- The main screen. Its parts have scripts of their own, whose OnShow is called with this one. Injected: travel, the way
-- to the next map.
local function NextMap() return t_map[Orvex.MapMgr.Instance.EnterMapId + 1] or t_map[1001] end

function Awake()
    Panel.Click(travel, nil, function() Travel.To(NextMap().id) end)
end

function OnShow()
    Panel.Text(travel, 'Label', NextMap().name)
    local node = self.object.node
    for i = 0, node.childCount - 1 do
        local part = node:GetChild(i).object:GetComponent('Orvex.LuaBehaviour')
        local script = part and part:GetEnvTable()
        if script and script.OnShow then script.OnShow() end
    end
    Orvex.MainPanelMgr.Instance:ShowDialog('UIGamePad') -- the stick, which other panels close
end

function Update() Orvex.MainPanelMgr.Instance:UpdateMainPlayerPos() end
