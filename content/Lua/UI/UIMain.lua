-- The main screen. Its parts have scripts of their own, whose OnShow is called with this one. Injected: map.
function Awake()
    Panel.Click(map, nil, function() Panel.Open('UIMap') end)
end

function OnShow()
    -- A cut-scene may have begun with the map, before the main screen was there.
    self.Canvas.enabled = Orvex.PlotAniMgr.Instance.CurID == 0
    local node = self.object.node
    for i = 0, node.childCount - 1 do
        local part = node:GetChild(i).object:GetComponent('Orvex.LuaBehaviour')
        local script = part and part:GetEnvTable()
        if script and script.OnShow then script.OnShow() end
    end
    Orvex.MainPanelMgr.Instance:ShowDialog('UIGamePad') -- the stick, which other panels close
end

function Update()
    if Orvex.PlotAniMgr.Instance.CurID == 0 then Orvex.MainPanelMgr.Instance:UpdateMainPlayerPos() end
end
