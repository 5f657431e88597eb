-- The main screen, the bag and the skills; then the other panels as they open.
local Core, panels, Text = Orvex.CoreEntry, Orvex.MainPanelMgr.Instance, Common.GetDoc
local function Picture(name)
    Show.Wait(0.7)
    Show.Picture('build/play/look_' .. name .. '.png')
end
local function Load(path) return Core.gResLoader:LoadResource(path) end

Show.WaitFor('the player', function() return Core.gActorMgr.MainPlayer ~= nil end, 60)
Core.gAutoAIMgr.IsSuspend = true
Show.Wait(2)

Picture('main')
Show.Tap('UIMain', 'FunctionBar/Menu')
Picture('menu')
Show.Tap('UIMain', 'FunctionBar/Menu')

panels:Open('UIBag')
Picture('bag')

panels:Open('UISkill')
Picture('skills')
Panel.Open('UIRule').ShowInfo(1)
Picture('rules')
panels:Open('UIMain')
Common.ShowTipDlg(Text(1), Text(10501), nil, nil, Text(2), Text(3))
Common.ShowTips(Text(1602))
Picture('question')
panels:Close('UICommonTk')

-- What a panel of settings is made of.
local settings = SceneObject.Instantiate(Load('UI/Prefabs/Window'))
settings:SetActive(true)
local frame = Panel.Part(settings, 'Frame')
Panel.Text(frame, 'Title', Text(10560))
local function Put(template, x, y, width, height, ready)
    local part = SceneObject.Instantiate(Load('UI/Prefabs/' .. template), frame.node)
    local node = part.node
    node.anchorMin, node.anchorMax, node.pivot = {x = 0, y = 1}, {x = 0, y = 1}, {x = 0, y = 1}
    if width then node.size = {x = width, y = height} end
    node.anchoredPosition = {x = x, y = -y}
    if ready then ready(part) end
    return part
end
local function Word(text) return function(part) Panel.Text(part, 'Label', Text(text)) end end
Put('Label', 16, 76, 200, 28, function(part) Panel.Text(part, nil, Text(10561)) end)
for i, text in ipairs {10562, 10563, 10569} do Put('Row', 16, 58 + i * 54, 456, 48, Word(text)) end
Put('Switch', 396, 114, nil, nil, function(part) part:GetComponent('Toggle').isOn = true end)
Put('Switch', 396, 168)
Put('Slider', 232, 222, nil, nil, function(part) part:GetComponent('Slider').value = 0.7 end)
Put('Field', 488, 112, 300, 48, function(part) Panel.Text(part, 'Hint', Text(10369)) end)
Put('MainButton', 808, 112, 136, 48, Word(10368))
Put('Button', 488, 176, 136, 48, Word(10471))
for i, template in ipairs {'Button', 'MainButton'} do
    Put(template, 488 + i * 152, 176, 136, 48, function(part)
        Panel.Text(part, 'Label', Text(10042))
        part:GetComponent('Button').enabled = false
    end)
end
Put('Page', 488, 240, 456, 200)
Panel.List(Put('List', 488, 240, 456, 200), nil, Text(10365)) {}
for i, text in ipairs {10370, 10371, 10372} do
    Put('SideTab', 16, 230 + i * 54, nil, nil, function(part)
        part:GetComponent('Toggle').isOn = i == 1
        Panel.Text(part, 'Label', Text(text))
    end)
end
Put('Bar', 180, 290, 260, 20, function(part) Panel.Text(part, 'Label', '1,216 / 1,600') end)
Put('ThinBar', 180, 320, 260, 7)
Picture('widgets')
SceneObject.Destroy(settings)

-- All others as they open, but those of the way into the game and the talk, which has a show of its own.
local known = {UIMain = true, UIBag = true, UISkill = true, UIRule = true, UICommonTk = true, LoginPanel = true,
               UIRoleSelect = true, UILuaEnter = true, NPCCommonTkPanel = true}
local special = {
    TipsDialog = function() Orvex.TipsDialog.SetSimpleTipsDialog(Text(10011), function() end) end,
    TipAutoClose = function()
        Orvex.TipAutoClose.Show(9, '', function(left) return Text(1415, tostring(math.ceil(left))) end)
    end,
    UIItemTip = function() Panel.Open('UIItemTip').Show(5301) end,
    UIPlayerMenu = function() Community.Open(1, t_robot[0].name) end,
    UIBossName = function() Panel.Open('UIBossName').Tell(t_monster[10005].name) end,
    UITrialResult = function() Panel.Open('UITrialResult').Tell(true, t_zhiyuanfb[10001].name, {}) end,
}
for _, row in pairs(t_MainPanelUI) do
    local name = row.panelName
    if not known[name] then
        panels:Open('UIMain')
        if special[name] then special[name]() else panels:Open(name) end
        Picture(name)
        panels:Close(name)
    end
end
panels:Open('UIMain')
Show.Log('the end')
