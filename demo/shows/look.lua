-- The main screen, the bag and the skills, filled with examples.
local Core, panels = Orvex.CoreEntry, Orvex.MainPanelMgr.Instance
local function Picture(name)
    Show.Wait(0.7)
    Show.Picture('build/play/look_' .. name .. '.png')
end
local function Load(path) return Core.gResLoader:LoadResource(path) end

Show.WaitFor('the player', function() return Core.gActorMgr.MainPlayer ~= nil end, 60)
Core.gAutoAIMgr.IsSuspend = true
Show.Wait(2)

-- The player's model, seen by a camera of its own.
local stage = SceneObject.Instantiate(Load('UI/Prefabs/ModelStage'))
local hero = SceneObject.Instantiate(Load('Models/Hero'), stage.node:Find('Model'))
local camera = stage.node:Find('Camera').object
local function ShowModel(part) part:GetComponent('RawImage').texture = camera:GetComponent('Camera').target end

local function Button(entry, it)
    Panel.Icon(entry, 'Icon', 'Common:' .. it[1])
    Panel.Text(entry, 'Label', it[2])
    Panel.Part(entry, 'RedMark'):SetActive(it[3] == true)
end

-- The parts of the main screen that have no work yet.
local main = panels:GetPanel('UIMain').object
Panel.Part(main, 'Travel'):SetActive(false)
local still = {}
for i, name in ipairs {'Stick', 'TaskAndTeam', 'ChatInfo', 'SkillUIParent', 'RightBar', 'ActivityBar', 'Map',
                       'PageRechargeEntry'} do
    still[i] = Panel.Add('UI/Prefabs/UIMain/' .. name, main)
    still[i].name = name
end
main.node:Find('FunctionBar'):SetAsLastSibling()
Panel.Fill(Panel.Part(main, 'TaskAndTeam/Rows/Content'), {
    {'Wolves at the fence', 'Grey wolf ' .. Panel.Coloured('3 / 5', 'accent')},
    {'Moonleaf for the smith', 'Moonleaf ' .. Panel.Coloured('1 / 3', 'accent')},
}, function(row, quest)
    Panel.Text(row, 'Label', quest[1])
    Panel.Text(row, 'Note', quest[2])
end)
Panel.Text(main, 'ChatInfo/Lines', table.concat({
    Panel.Coloured('World', 'experience') .. ' Mira: Any healer?', Panel.Coloured('Team', 'better') .. ' Tarek: Coming!',
    Panel.Coloured('Loot', 'soft') .. ' Wolf tooth x2',
}, '\n'))
Panel.Fill(Panel.Part(main, 'ActivityBar'), {
    {'gate', 'Dungeon'}, {'steps', 'Trials', true}, {'arena', 'Arena'}, {'scroll', 'Bounty'},
}, Button)
Picture('main')
Panel.Part(main, 'ActivityBar'):SetActive(false)
Show.Tap('UIMain', 'FunctionBar/Menu')
Picture('menu')
Show.Tap('UIMain', 'FunctionBar/Menu')
for _, part in ipairs(still) do SceneObject.Destroy(part) end
Panel.Part(main, 'Travel'):SetActive(true)

local function Money(frame)
    Panel.Text(frame, 'Money/Gold/Label', '1,250')
    Panel.Text(frame, 'Money/Diamonds/Label', '1,080')
end

local bag = Panel.Part(panels:Open('UIBag').object, 'Frame')
Money(bag)
ShowModel(Panel.Part(bag, 'Model'))
Panel.Fill(Panel.Part(bag, 'Worn'), {
    {icon = 'sword'}, {icon = 'plate', quality = 2}, {icon = 'gloves', quality = 1}, {icon = 'boots'},
}, Panel.Slot)
Panel.Fill(Panel.Part(bag, 'Jewels'), {
    {icon = 'helm', quality = 1}, {icon = 'neck'}, {icon = 'ring', quality = 3}, {},
}, Panel.Slot)
Panel.Text(bag, 'Power/Change', '8,420')
local FillSets = Panel.List(Panel.Part(bag, 'Sets'), function(row, set, i)
    Panel.Text(row, 'Label', set[1])
    Panel.Text(row, 'Value', set[2])
    Panel.Choose(row, i == 1)
end)
FillSets {{'Wolf hunter', '2 / 4'}, {'Vale guard', '1 / 4'}, {'Stone heart', '0 / 4'}}
Panel.Text(bag, 'Hint', 'Wear 2 for +20 attack')
local goods = {
    {icon = 'fang', quality = 3, better = true, new = true, chosen = true}, {icon = 'potion', count = 24},
    {icon = 'flask', quality = 1, count = 8}, {icon = 'tooth', count = 12}, {icon = 'leaf', quality = 1, count = 3},
    {icon = 'feather', quality = 2, count = 2}, {icon = 'robe', locked = true}, {icon = 'coat'},
    {icon = 'ring', quality = 4, better = true}, {icon = 'plate', quality = 2, locked = true},
    {icon = 'boots', quality = 1}, {icon = 'helm'}, {icon = 'neck', quality = 1},
}
for i = #goods + 1, 30 do goods[i] = i > 25 and {closed = true} or {} end
Panel.Fill(Panel.Part(bag, 'Slots'), goods, Panel.Slot)
Panel.Text(bag, 'Count/Change', '13 / 25')
local page = Panel.Part(bag, 'Page')
Panel.Heading(page, 'Heading', {icon = 'fang', quality = 3}, "Greymane's fang", 'Sword · level 10')
Panel.Figures(page, 'Figures', {{'Attack', '46', '+36'}, {'Critical', '8 %', '+3 %'}, {'Speed', '1.1', '-0.1'}})
Panel.Text(page, 'Price/Label', '120')
Picture('bag')

panels:Open('UISkill')
Picture('skills')
Panel.Open('UIRule').ShowInfo(1)
Picture('rules')
panels:Open('UIMain')
Common.ShowTipDlg('Leave the dungeon?', 'The wolves come back, and your entry for today is used up.', nil, nil, 'Leave',
                  'Stay')
Common.ShowTips('The bag is full')
Picture('question')
panels:Close('UICommonTk')

-- What a panel of settings is made of.
local settings = SceneObject.Instantiate(Load('UI/Prefabs/Window'))
settings:SetActive(true)
local frame = Panel.Part(settings, 'Frame')
Panel.Text(frame, 'Title', 'Settings')
local function Put(template, x, y, width, height, ready)
    local part = SceneObject.Instantiate(Load('UI/Prefabs/' .. template), frame.node)
    local node = part.node
    node.anchorMin, node.anchorMax, node.pivot = {x = 0, y = 1}, {x = 0, y = 1}, {x = 0, y = 1}
    if width then node.size = {x = width, y = height} end
    node.anchoredPosition = {x = x, y = -y}
    if ready then ready(part) end
    return part
end
local function Word(words) return function(part) Panel.Text(part, 'Label', words) end end
Put('Label', 16, 76, 200, 28, function(part) Panel.Text(part, nil, 'Sound and picture') end)
for i, words in ipairs {'Sound', 'Music', 'Other players'} do Put('Row', 16, 58 + i * 54, 456, 48, Word(words)) end
Put('Switch', 396, 114, nil, nil, function(part) part:GetComponent('Toggle').isOn = true end)
Put('Switch', 396, 168)
Put('Slider', 232, 222, nil, nil, function(part) part:GetComponent('Slider').value = 0.7 end)
Put('Field', 488, 112, 300, 48, function(part) Panel.Text(part, 'Hint', 'Say something to all') end)
Put('MainButton', 808, 112, 136, 48, Word('Send'))
Put('Button', 488, 176, 136, 48, Word('Other'))
for i, template in ipairs {'Button', 'MainButton'} do
    Put(template, 488 + i * 152, 176, 136, 48, function(part)
        Panel.Text(part, 'Label', 'Off')
        part:GetComponent('Button').enabled = false
    end)
end
Put('Page', 488, 240, 456, 200)
Panel.List(Put('List', 488, 240, 456, 200), nil, 'No mail yet') {}
for i, words in ipairs {'All', 'World', 'Area'} do
    Put('SideTab', 16, 230 + i * 54, nil, nil, function(part)
        part:GetComponent('Toggle').isOn = i == 1
        Panel.Text(part, 'Label', words, i == 1 and 'accent' or 'soft')
    end)
end
Put('Bar', 180, 290, 260, 20, Word('1,216 / 1,600'))
Put('ThinBar', 180, 320, 260, 7)
Picture('widgets')
