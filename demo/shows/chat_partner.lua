-- Hears what the player of demo/shows/chat.lua says, and talks to it in private.
local Core = Orvex.CoreEntry
local chat = Orvex.PlayerData.Instance.ChatData
local lines = 'Frame/Lines/Viewport/Content/'
local function Picture(name) Show.Picture('build/play/chat_partner_' .. name .. '.png') end

Show.WaitFor('the player', function() return Core.gActorMgr.MainPlayer ~= nil end, 60)
Core.gAutoAIMgr.IsSuspend = true
Show.WaitFor('a line of somebody', function() return chat:GetMessages(2) ~= nil end, 120)
Show.Wait(0.5)
Picture('main')
Show.Tap('UIMain', 'ChatInfo')
Show.Tap('UIChat', 'Frame/Tabs/Tab2')
Picture('heard')

-- So far right of where the words begin.
local function TapWords(units)
    local panels = Orvex.MainPanelMgr.Instance
    local shown = panels:GetLoadedPanel('UIChat')
    local at = panels.uiCamera:WorldToScreen(Panel.Part(shown.object, lines .. 'Line1/Words').node.position)
    local x, y = at.x + units * shown.Canvas.scaleFactor, at.y - 14 * shown.Canvas.scaleFactor
    Show.Drag({{x, y, x, y}}, 0.1)
    Show.Wait(0.6)
end
TapWords(130)
Picture('item')
Orvex.MainPanelMgr.Instance:Close('UIItemTip')
TapWords(280)
Show.Wait(2)
Picture('walk')

Show.Tap('UIMain', 'ChatInfo')
Show.Tap('UIChat', 'Frame/Tabs/Tab2')
Show.Tap('UIChat', lines .. 'Line1/Who')
Picture('player')
Show.Tap('UIPlayerMenu', 'Frame/Deeds/10360')
Panel.Part(Orvex.MainPanelMgr.Instance:GetPanel('UIChat').object, 'Frame/Input/Field')
    :GetComponent('InputField').text = 'Come to the gate!'
Show.Tap('UIChat', 'Frame/Input/Send')
Picture('private')
Show.WaitFor('the answer', function() return Chat.CountUnread() > 0 or #(chat:GetMessages(0) or {}) > 3 end, 60)
Show.Wait(1)
Picture('answer')
