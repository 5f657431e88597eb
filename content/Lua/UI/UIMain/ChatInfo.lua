-- The last lines of the chat, and how many private ones wait. Injected: part, the whole of it.
local most = 3

-- The channel has a column of its own, which the words of a player don't reach.
local function ShowLine(row, line)
    local about, isSaid = Chat.About(line)
    Panel.Text(row, 'Channel', Common.GetDoc(about.name), about.colour)
    local words = Chat.Words(line.Text, 1, isSaid)
    -- Without colours: where it wraps, a part of it would look like a row of its own.
    if isSaid then words = Community.Plain(line.SenderName) .. ': ' .. words:gsub('</?color[^>]*>', '') end
    Panel.Rich(row, 'Words', words)
end

local function ShowLines()
    local rows, last = Panel.Part(part, 'View/Lines'), {}
    for _, line in ipairs(Orvex.PlayerData.Instance.ChatData:GetAllMessages(0)) do
        if #last < most then table.insert(last, 1, line) end
    end
    Panel.Fill(rows, last, ShowLine)
    -- Each has what room the newer ones leave, and ends early rather than late: its end alone could pass for another.
    local room = rows.node.size.y
    for i = #last, 1, -1 do
        local row = rows.node:GetChild(i - 1)
        row.object:SetActive(room >= Panel.Part(row.object, 'Channel').node.size.y)
        local height = math.min(room, Panel.Part(row.object, 'Words'):GetComponent('Text').preferredHeight)
        row.size = {x = row.size.x, y = height}
        room = room - height
    end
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
