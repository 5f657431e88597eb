-- Takes a mail's items, says something to everybody with a face, an item and a place, and answers who talks in private.
-- Beside it, as a second player: demo/shows/chat_partner.lua.
local Core = Orvex.CoreEntry
local chat, mails = Orvex.PlayerData.Instance.ChatData, Orvex.PlayerData.Instance.MailDataMgr
local function Picture(name) Show.Picture('build/play/chat_' .. name .. '.png') end
local function Field() return Panel.Part(Orvex.MainPanelMgr.Instance:GetPanel('UIChat').object, 'Frame/Input/Field') end

Show.WaitFor('the player', function() return Core.gActorMgr.MainPlayer ~= nil end, 60)
Core.gAutoAIMgr.IsSuspend = true
Show.WaitFor('the mails', function() return #mails:GetMail() == 3 end)
Show.Wait(2)
Picture('main')

Show.Tap('UIMain', 'FunctionBar/Menu')
Picture('menu')
Show.Tap('UIMain', 'FunctionBar/FunctionBarHolder/UIMail')
Show.WaitFor('the opened mail', function() return mails:GetMailVo(1).openMail ~= nil end)
Show.Wait(0.5)
Picture('mail')
Show.Tap('UIMail', 'Frame/Take')
Show.WaitFor('the taken items', function() return not mails:IsOneEnclosure(1) end)
Show.Tap('UIMail', 'Frame/Delete')
Show.WaitFor('two mails', function() return #mails:GetMail() == 2 end)
Picture('mail_gone')
Show.Tap('UIMail', 'Frame/Close')

Show.Tap('UIMain', 'ChatInfo')
Field():GetComponent('InputField').text = 'Look! '
Show.Tap('UIChat', 'Frame/Input/Faces')
Picture('faces')
Show.Tap('UIChat', 'Frame/Choice/Grid/Viewport/Content/6')
Show.Tap('UIChat', 'Frame/Input/Items')
Picture('items')
Show.Tap('UIChat', 'Frame/Choice/Grid/Viewport/Content/1')
Show.Tap('UIChat', 'Frame/Input/Place')
Picture('typed')
Show.Tap('UIChat', 'Frame/Input/Send')
Show.WaitFor('the own line', function() return chat:GetMessages(2) ~= nil end)
Show.Wait(0.5)
Picture('sent')
Show.Tap('UIChat', 'Frame/Close')

if Show.WaitFor('a private line', function() return Chat.CountUnread() > 0 end, 60) then
    Show.Wait(0.5)
    Picture('unread')
    Show.Tap('UIMain', 'ChatInfo')
    Field():GetComponent('InputField').text = 'I am coming {smile}'
    Show.Tap('UIChat', 'Frame/Input/Send')
    Picture('private')
    Show.Log('unread now: ' .. Chat.CountUnread())
    Show.Wait(5)
end
