-- Over the main screen while a cut-scene plays, and under the panels, so that a talk can be closed. Hides the game's
-- signs, and lets the player skip the scene. Injected: skip.
local panels, scenes = Orvex.MainPanelMgr.Instance, Orvex.PlotAniMgr.Instance

local function ShowSigns(isShown)
    panels:SetOtherUIRootState(isShown)
    local main = panels:GetLoadedPanel('UIMain')
    if main then main.Canvas.enabled = isShown end
    local modules = SceneObject.Find('ModuleRoot')
    if not modules then return end  -- the game ends
    local drops = modules:GetComponent('Orvex.DropTipMgr')
    for _, root in ipairs {drops.DropTextRoot, drops.DropFlyRoot} do
        root.object:GetComponent('Canvas').enabled = isShown
    end
end

function Awake()
    self.object:GetComponent('Canvas').camera = panels.uiCamera
    Panel.Click(skip, nil, function()
        local scene = scenes.m_CurAni
        if not scene then return end
        scenes:SkipCutScene()
        scene.object:GetComponent('Orvex.PlayableEvent'):PlayFinished() -- stopped, it doesn't get to its end
    end)
end

function OnEnable() ShowSigns(false) end
function OnDisable() ShowSigns(true) end
