-- What panels are made of beside the common templates: a chat line with links and pictures, a chat input with an item,
-- a rolling number, a long grid; then the dialog of the game masters, who call a fox.
local Core, panels = Orvex.CoreEntry, Orvex.MainPanelMgr.Instance
local function Picture(name) Show.Picture('build/play/widgets_' .. name .. '.png') end
local function Load(path) return Core.gResLoader:LoadResource(path) end
local function Tap(x, y) Show.Drag({{x, y, x, y}}, 0.1) end

Show.WaitFor('the player', function() return Core.gActorMgr.MainPlayer ~= nil end, 60)
Show.Wait(2)

local window = SceneObject.Instantiate(Load('UI/Prefabs/Window'))
window:SetActive(true)
local frame = Panel.Part(window, 'Frame')
Panel.Text(frame, 'Title', 'Widgets')
local function Put(template, x, y, width, height)
    local part = SceneObject.Instantiate(Load('UI/Prefabs/' .. template), frame.node)
    local node = part.node
    node.anchorMin, node.anchorMax, node.pivot = {x = 0, y = 1}, {x = 0, y = 1}, {x = 0, y = 1}
    if width then node.size = {x = width, y = height} end
    node.anchoredPosition = {x = x, y = -y}
    return part
end
local function Corner(part) return part.node.position.x, part.node.position.y end

-- The link begins near the end of the first line and goes on in the second.
local line, tapped = Put('RichText', 16, 76, 268, 140), {}
Panel.Rich(line, nil, '<color=#7BC4FF>Mira:</color> Meet me at <href param=1001,47,50><color=#F2C14E>the old ' ..
           'northern gate</color></href>, and bring <image name=ItemIco:ring,1.6/> or <image name=ItemIco:sword,1.6/>!',
           function(param) tapped[#tapped + 1] = param end)
Show.Wait(0.5)
local x, y = Corner(line)
Tap(x + 190, y - 12)
Tap(x + 40, y - 34)
Tap(x + 20, y - 12)
Show.Log('the link is tapped twice, the name once: ' .. table.concat(tapped, ' | '))

local field = Put('Field', 16, 240, 268, 48)
local input, chat = field:GetComponent('InputField'), field:AddComponent('Orvex.ChatInput')
input.text = 'Who wants '
chat:AddExtraInfo('[Long bow]', '{1,1003}')
Show.Log('shown: ' .. input.text .. ', sent: ' .. chat:GetSendText())
input.text = 'Who needs [Long bow]'
Show.Log('shown: ' .. input.text .. ', sent: ' .. chat:GetSendText())
input.text = 'Who needs [Long box]'
Show.Log('shown: ' .. input.text .. ', sent: ' .. chat:GetSendText())

local power = Put('Title', 16, 310):AddComponent('Orvex.NumberScrollPower')
power:SetValue(8420, false)
power.ScrollTime = 2
power.Value = 1234567

-- Three of four stars, and the third flashes.
local stars = Put('Note', 16, 360):AddComponent('Orvex.UIStar')
local images = {}
for i = 1, 4 do
    local star = Put('RedMark', 40 * i - 10, 380)
    images[i] = star:GetComponent('Image')
end
stars.StarList, stars.strStarImg, stars.strDefaultImg = images, 'Common:knob', 'Common:mark'
stars:SetCurValue(3)

local slots, icons = {}, {'sword', 'boots', 'plate', 'ring', 'helm'}
for i = 1, 1000 do slots[i] = {icon = icons[i % 5 + 1], count = i, quality = i % 5} end
local grid = Put('Grid', 300, 76)
Panel.List(grid, Panel.Slot) (slots)
local rows = {}
for i = 1, 10000 do rows[i] = 'Row ' .. i end
local list = Put('List', 640, 76, 304, 390)
Panel.List(list, function(row, words) Panel.Text(row, 'Label', words) end, 'Nothing') (rows)
Show.Wait(1)
stars:SetEffectCurValue(3)
Show.Wait(0.2)
Picture('all')
for _, part in ipairs {grid, list} do
    local left, top = Corner(part)
    Show.Drag({{left + 100, top - 300, left + 100, top - 40}}, 0.3)
end
Show.Wait(1.5)
Picture('scrolled')
SceneObject.Destroy(window)

Panel.Open('UIRule').ShowInfo(1)
Show.Wait(0.5)
Picture('rule')
panels:Close('UIRule')

local gm = panels:Open('UIGM')
Show.Wait(0.5)
for _, button in ipairs {'Opened', 'Now', 'Frames'} do Show.Tap('UIGM', 'Frame/' .. button) end
gm.inputField.text = 'fox pet 1 47 50'
Show.Tap('UIGM', 'Frame/Send')
Show.WaitFor('the fox', function() return Core.gActorMgr:GetAllPetActors()[1] ~= nil end)
Show.Wait(1)
Picture('gm')
Show.Tap('UIGM', 'Frame/Close')
Show.WaitFor('the dialog to close', function() return not panels:IsShow('UIGM') end)
