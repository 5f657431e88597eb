-- The last lines of the chat, and how many private ones wait. Injected: part, the whole of it.
local most = 3

local function Line(line)
    local about = Chat.Channel(line.Channel)
    local name = line.ShowType ~= 1 and Community.Plain(line.SenderName) .. ': ' or ''
    return Panel.Coloured(Common.GetDoc(about.name), about.colour) .. ' ' .. name .. Chat.Words(line.Text, 1)
end

local function ShowLines()
    local last = {}
    for _, line in ipairs(Orvex.PlayerData.Instance.ChatData:GetAllMessages(0)) do
        if #last < most then table.insert(last, 1, Line(line)) end
    end
    -- Each is a text of its own: what a player leaves open ends with it.
    Panel.Fill(Panel.Part(part, 'View/Lines'), last, function(label, words) Panel.Rich(label, nil, words) end)
end

local function ShowUnread()
    local count = Chat.CountUnread()
    Panel.Part(part, 'Count'):SetActive(count > 0)
    Panel.Text(part, 'Count/Label', tostring(math.min(count, 99)))
end

function Awake()
    for _, event in ipairs {'GE_CHAT_MESSAGE', 'GE_CHAT_SYSTEM_NOTICE', 'GE_NOTICE'} do
        Panel.Hear(self, event, ShowLines)
    end
    Panel.Hear(self, 'GE_CC_NewPrivateMsg_Count', ShowUnread)
    Panel.Hear(self, 'GE_CHAT_ADD_RECENT', ShowUnread)  -- of a new partner the count comes first
    Panel.Click(part, nil, function()
        local isWaiting = Chat.CountUnread() > 0
        local chat = Panel.Open('UIChat')
        if isWaiting then chat.OpenPrivate() end
    end)
end

function OnShow()
    ShowLines()
    ShowUnread()
end
