-- The chat: a tab for each channel, one of them for talks with a single player. Injected: tabs, partners, lines,
-- content, input, choice, merged.
local chat, Channels = Orvex.PlayerData.Instance.ChatData, Orvex.ChatChannel
local whisper = Channels.CHAT_CHANNEL_WHISPER
local most, pictures = 50, 1.5  -- lines that are shown; the size of their pictures
local isShown = false
local tab = 1
local channel, partner  -- of the tab, and whom the role talks to
local listed = {}       -- with whom it can
local rows = {}         -- the oldest line first
local written = {}      -- the line that each row shows
local shown             -- whose lines they show: a channel's or a partner's
local chooseTab, fillPartners, fillChoice

local function Lines()
    if channel == whisper then return partner and chat:GetPrivateMessage(partner.RoleID) or {} end
    return channel == Channels.CHAT_CHANNEL_ALL and chat:GetAllMessages(0) or chat:GetMessages(channel) or {}
end

local function ShowLine(row, line)
    local about, isSaid = Chat.About(line)
    -- Notices are known by what stands beside the words, where those of a player don't reach.
    Panel.Icon(row, 'Who/Icon', isSaid and 'Common:role' or 'Common:scroll')
    Panel.Part(row, 'Name'):SetActive(isSaid)
    Panel.Text(row, 'Name', isSaid and Community.Plain(line.SenderName) or '', about.colour)
    local words, top = Panel.Part(row, 'Words'), isSaid and 22 or 12
    words.node.anchoredPosition = {x = 56, y = -top}
    Panel.Rich(words, nil, Chat.Words(line.Text, pictures, isSaid), Chat.Follow)
    Panel.OnlyClick(row, 'Who', isSaid and function()
        Chat.OpenMenu {id = line.SenderID, name = line.SenderName, job = line.Content.SenderIcon,
                       level = line.Content.SenderLevel}
    end)
    return math.max(top + words:GetComponent('Orvex.RichLable').TextHeight, 44) + 10
end

-- Who reads older lines goes on there, all others see the newest. What stands there already isn't written anew.
local function ShowLines()
    local view, whose = lines:GetComponent('ScrollView'), channel == whisper and partner and partner.RoleID or channel
    local below = view.normalizedPosition.y * (content.node.size.y - view.viewportSize.y)
    local isSame = shown == whose
    local isReading = isSame and below > 20
    shown = whose
    local all = Lines()
    local count, height, gone = math.min(#all, most), 8, 0
    if isSame and count == most and written[rows[2]] == all[count] then  -- each moves on by one: so does its row
        gone = rows[1].node.anchoredPosition.y - rows[2].node.anchoredPosition.y
        table.insert(rows, table.remove(rows, 1))
    end
    for i = 1, count do
        local row, line = rows[i] or Panel.Add('UI/Prefabs/Chat/ChatLine', content), all[count + 1 - i]
        rows[i], row.name = row, 'Line' .. i
        row:SetActive(true)
        if not isSame or written[row] ~= line then
            written[row], line.ShowHeight = line, ShowLine(row, line)
        end
        row.node.anchoredPosition = {x = 0, y = -height}
        height = height + line.ShowHeight
    end
    for i = count + 1, #rows do rows[i]:SetActive(false) end
    Panel.Part(lines, 'Empty'):SetActive(count == 0)
    content.node.size = {x = content.node.size.x, y = height}
    if isReading then
        local place = content.node.anchoredPosition
        content.node.anchoredPosition = {x = place.x, y = place.y - gone}
    else
        view:StopMovement()
        view.normalizedPosition = {x = 0, y = 0}
    end
end

-- Only the player chooses to whom it writes. Others who whisper neither push that one out nor move the rows below the
-- finger: until the tab is opened again, new ones come last.
local function ShowPartners(isOpened)
    local all, known = {}, {}
    local function Add(one)
        if not known[one.RoleID] then all[#all + 1] = one end
        known[one.RoleID] = true
    end
    if not isOpened then
        for _, one in ipairs(listed) do Add(one) end
    elseif partner then
        Add(partner)
    end
    for _, one in ipairs(chat.RecentPrivateChatList) do Add(one) end
    listed = all
    local chosen = isOpened and #all == 1 and 1
    for i, one in ipairs(all) do
        if partner and one.RoleID == partner.RoleID then chosen = i end
    end
    fillPartners(all, chosen)
    if not partner then ShowLines() end
end

local function ShowUnread()
    for i, about in ipairs(Chat.channels) do
        if about.id == whisper then
            Panel.Part(tabs.node:GetChild(i - 1).object, 'RedMark'):SetActive(Chat.CountUnread() > 0)
        end
    end
    fillPartners()
end

local function ShowTab(i)
    local about = Chat.channels[i]
    tab, channel, shown = i, about.id, nil
    local isPrivate, isWritten = channel == whisper, channel ~= Channels.CHAT_CHANNEL_SYSTEM
    local left = isPrivate and 456 or 172
    partners:SetActive(isPrivate)
    lines.node.anchoredPosition = {x = left, y = -76}
    lines.node.size = {x = 944 - left, y = 436}
    input:SetActive(isWritten)
    choice:SetActive(false)
    merged:SetActive(channel ~= Channels.CHAT_CHANNEL_ALL)
    Panel.Part(merged, 'Switch'):GetComponent('Toggle').isOn = chat:GetChannelSwitch(channel)
    if isPrivate then ShowPartners(true) else ShowLines() end
end

local function Send()
    local field = Panel.Part(input, 'Field')
    Pointers.Select(field)  -- for the next line
    local words = field:GetComponent('Orvex.ChatInput'):GetSendText()
    if not words:find('%S') or channel == whisper and not partner then return end
    if #chat.GetSendMessage(words) > Chat.longest then return Common.ShowTips(Common.GetDoc(10381)) end
    local data = Orvex.PlayerData.Instance
    local lacks = channel == Channels.CHAT_CHANNEL_TEAM and data.TeamData.TeamID == 0 and 10345 or
                  channel == Channels.CHAT_CHANNEL_GUILD and data.GuildData.GuildID == 0 and 10303
    if lacks then return Common.ShowTips(Common.GetDoc(lacks)) end
    local isAll = channel == Channels.CHAT_CHANNEL_ALL
    chat:SendChatMessageRequest(isAll and Channels.CHAT_CHANNEL_WORLD or channel,
                                channel == whisper and partner.RoleID or 0, words)
    field:GetComponent('InputField').text = ''
    choice:SetActive(false)
    shown = nil  -- the own line is wanted in sight
    if channel == whisper then ShowLines() end  -- the server doesn't send it back
end

-- What is shown in the field, and what it stands for.
local function Put(shown, tag)
    local field = Panel.Part(input, 'Field')
    field:GetComponent('Orvex.ChatInput'):AddExtraInfo(shown, tag)
    local text = field:GetComponent('InputField')
    text.text = text.text .. ' '
    choice:SetActive(false)
    Pointers.Select(field)
end

-- Opens or closes the choice; each item has `put`, the arguments of Put.
local offered
local function Offer(kind, items)
    local isOpen = not choice.active or offered ~= kind
    offered = kind
    choice:SetActive(isOpen)
    if isOpen then fillChoice(items) end
end

local function OfferFaces()
    local faces = {}
    for name, picture in pairs(t_emoji) do
        faces[#faces + 1] = {icon = picture, put = {'{' .. name .. '}', '{' .. name .. '}'}}
    end
    table.sort(faces, function(one, other) return one.icon < other.icon end)
    Offer('faces', faces)
end

local function OfferItems()
    local items = {}
    for slot = 0, Orvex.BagData.Instance:GetBagInfo(0).Size - 1 do
        local item = ModelManager.BagDataModel:GetItemInfo(0, slot)
        local row = item and Chat.ItemRow(item.ID)
        if row then
            items[#items + 1] = {icon = row.icon, quality = row.quality, count = item.Count,
                                 put = {'[' .. row.name .. ']', ('<0-%d>'):format(slot)}}
        end
    end
    Offer('items', items)
end

local function PutPlace()
    local place = Orvex.CoreEntry.gActorMgr.MainPlayer.object.node.position
    local map, x, z = Orvex.MapMgr.Instance.EnterMapId, math.floor(place.x), math.floor(place.z)
    Put(('[%s %d,%d]'):format(t_map[map].name, x, z), ('(%d,%d,%d)'):format(map, x, z))
end

-- With somebody who may be new to the role.
function Talk(player)
    chat:AddRecentPrivateChat(player.id, player.job, player.name, player.level)
    partner = chat:GetRecentPrivateChat(player.id)
    OpenPrivate()
end

function OpenPrivate()
    for i, about in ipairs(Chat.channels) do
        if about.id == whisper then chooseTab(i) end
    end
end

local function OnLine(event)
    if not isShown then return end
    if event.intParameter == whisper and channel == whisper then return ShowPartners() end
    if channel == event.intParameter or channel == Channels.CHAT_CHANNEL_ALL then ShowLines() end
end

function Awake()
    Panel.Fill(tabs, Chat.channels, function(tab, about, i)
        tab.name = 'Tab' .. i
        Panel.Text(tab, 'Label', Common.GetDoc(about.name))
    end)
    chooseTab = Panel.Tabs(tabs, ShowTab)
    fillPartners = Panel.List(partners, function(row, one)
        Panel.Text(row, 'Label', Community.Plain(one.Name))
        Panel.Part(row, 'RedMark'):SetActive(chat:GetNewPrivateMsgCount(one.RoleID) > 0)
    end, Common.GetDoc(10378), function(one)
        partner = one
        ShowLines()
    end)
    fillChoice = Panel.List(Panel.Part(choice, 'Grid'), function(slot, item)
        Panel.Slot(slot, item)
        Panel.OnlyClick(slot, nil, function() Put(table.unpack(item.put)) end)
    end, Common.GetDoc(10379))
    Panel.Click(input, 'Faces', OfferFaces)
    Panel.Click(input, 'Items', OfferItems)
    Panel.Click(input, 'Place', PutPlace)
    Panel.Click(input, 'Send', Send)
    Panel.Part(input, 'Field'):GetComponent('InputField').onSubmit:AddListener(Send)
    Panel.Part(merged, 'Switch'):GetComponent('Toggle').onValueChanged:AddListener(function(isOn)
        chat:SetChannelSwitch(channel, isOn)
    end)
    for _, event in ipairs {'GE_CHAT_MESSAGE', 'GE_CHAT_SYSTEM_NOTICE', 'GE_NOTICE'} do
        Panel.Hear(self, event, OnLine)
    end
    Panel.Hear(self, 'GE_CC_NewPrivateMsg_Count', ShowUnread)
    Panel.Hear(self, 'GE_CHAT_ADD_RECENT', ShowUnread)  -- of a new partner the count comes first
    Panel.Hear(self, 'GE_CLEANUP_USER_DATA', function() partner = nil end)
end

function OnShow()
    isShown = true
    ShowUnread()
    chooseTab(tab)
end

function OnHide() isShown = false end
