-- Effects, the settings and what the picture quality changes at once: with pictures of each.
local core = Orvex.CoreEntry
local panels = Orvex.MainPanelMgr.Instance
local function Picture(name) Show.Picture('build/play/effects_' .. name .. '.png') end

Show.WaitFor('the player', function() return core.gActorMgr.MainPlayer ~= nil end, 60)
Show.Wait(2)
core.gAutoAIMgr.IsSuspend = true
local camera = core.gCameraMgr.MainCamera.object:GetComponent('Orvex.CameraFollow')
local function Effect(path, seconds)
    local effect = SceneObject.Instantiate(core.gResLoader:LoadResource('Effect/' .. path))
    effect.node.position = core.gActorMgr.MainPlayer:GetPosition()
    SceneObject.Destroy(effect, seconds)
end

-- By finger through the settings: picture, sound, auto-fight.
Show.Tap('UIMain', 'FunctionBar/Menu')
Show.Tap('UIMain', 'FunctionBar/FunctionBarHolder/UISettings')
Show.Wait(0.7)
Picture('settings')
for i, level in ipairs {'First', 'Second', 'Third'} do
    Show.Tap('UISettings', 'Frame/Pages/Picture/Quality/Choice/' .. level)
    Show.Log(('Quality %d: low is %s'):format(Orvex.SettingMgr.Instance.PicSetting, tostring(i == 1)))
end
Show.Tap('UISettings', 'Frame/Pages/Picture/Players/Choice')
Picture('settings_players')
Show.Tap('UISettings', 'Frame/ToggleGroup/Sound')
Show.Tap('UISettings', 'Frame/Pages/Sound/Sound/Choice')
Picture('settings_sound')
Show.Log('The volume is ' .. Orvex.SoundMgr.Volume)
Show.Tap('UISettings', 'Frame/Pages/Sound/Sound/Choice')
Show.Tap('UISettings', 'Frame/ToggleGroup/Fight')
Show.Tap('UISettings', 'Frame/Pages/Fight/BuyPotion/Choice')
Picture('settings_fight')
Show.Log('Potions are bought: ' .. tostring(core.gAutoAIMgr.Config.BuyPotion))
Show.Tap('UISettings', 'Frame/Pages/Fight/BuyPotion/Choice')
panels:Open('UIMain')

-- The gate and a ring of fire at each quality.
Show.Order('me place 48 40')
camera:SetDistance(9)
Show.Wait(1)
for level = 1, 3 do
    QualityManager.SetQuality(level)
    Effect('skill/attack/fx_huohuan', 1)
    Effect('scence/cs_zc_02/cs_zc_03chuansongmen', 1.5)
    Show.Wait(0.5)
    Picture('quality' .. level)
    Show.Wait(1.5)
end

Effect('skill/attack/fx_huohuan', 1)
for step = 1, 3 do
    Show.Wait(0.3)
    Picture('fire' .. step)
end
Effect('skill/attack/fx_yingzi', 1.4)
for step = 1, 3 do
    Show.Wait(0.35)
    Picture('shadow' .. step)
end
Show.Log('the end')
Application.Quit()
