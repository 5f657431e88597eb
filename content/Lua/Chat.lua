-- What chat lines and notices hold: coloured names, links, and where a tap on a link leads.
Chat = {}

local Types = Orvex.ChatParamType
Chat.longest = 4000  -- bytes of a line that are sent and shown

-- The channels in the order of their tabs, with a colour of the palette.
local Channels = Orvex.ChatChannel
Chat.channels = {
    {id = Channels.CHAT_CHANNEL_ALL, name = 10370},
    {id = Channels.CHAT_CHANNEL_WORLD, name = 10371, colour = 'chatWorld'},
    {id = Channels.CHAT_CHANNEL_SCENE, name = 10372, colour = 'text'},
    {id = Channels.CHAT_CHANNEL_CAMP, name = 10373, colour = 'soft'},
    {id = Channels.CHAT_CHANNEL_GUILD, name = 10374, colour = 'chatGuild'},
    {id = Channels.CHAT_CHANNEL_TEAM, name = 10375, colour = 'better'},
    {id = Channels.CHAT_CHANNEL_WHISPER, name = 10376, colour = 'chatPrivate'},
    {id = Channels.CHAT_CHANNEL_SYSTEM, name = 10377, colour = 'accent'},
}
-- The one under which a line stands, and whether somebody has said it. What is said never counts as the system's,
-- whatever channel it names; notices on channels without a tab do.
function Chat.About(line)
    local isSaid, world, system = line.ShowType ~= 1, Chat.channels[2], Chat.channels[#Chat.channels]
    for _, channel in ipairs(Chat.channels) do
        if channel.id == line.Channel and not (isSaid and channel == system) then return channel, isSaid end
    end
    return isSaid and world or system, isSaid
end

-- Private lines that the role hasn't read yet.
function Chat.CountUnread()
    local chat, count = Orvex.PlayerData.Instance.ChatData, 0
    for _, partner in ipairs(chat.RecentPrivateChatList) do
        count = count + chat:GetNewPrivateMsgCount(partner.RoleID)
    end
    return count
end

function Common.GetQualityColor(name, quality) return Panel.Coloured(name, 'quality' .. math.min(quality, 4)) end

-- Parameters that only the scripts have the names for.
local named = {
    [Types.CHAT_PARAM_DUNGEONS] = t_map, [Types.CHAT_PARAM_JUEXUE] = t_skill, [Types.CHAT_PARAM_HONGYAN] = t_hero,
}
function Common.GetChatParamValue(param)
    local kind, id = param:match('^(%d+),(%d+)$')
    local rows = kind and named[tonumber(kind)]
    local row = rows and rows[tonumber(id)]
    return row and row.name or param
end

function Chat.ItemRow(id) return t_item[id] or t_equip[id] end

-- What a link to an item holds, one record after the other: the stack, and of equipment also the piece and its slot.
local Codec = Orvex.EquipTipInfo

function Chat.ItemLink(item, about)
    local stack, writer = Orvex.ItemInfo(), Codec.CacheWriter
    for field, value in pairs(item) do stack[field] = value end
    writer:Reset()
    stack:Pack(writer)
    if about.equip then about.equip:Pack(writer) end
    if about.slot then about.slot:Pack(writer) end
    local row = Chat.ItemRow(item.ID)
    return ('<href param=%d,%d,%s>%s</href>'):format(Types.CHAT_PARAM_ITEM, item.ID, Codec.ConvertWriterToString(),
                                                     Common.GetQualityColor('[' .. row.name .. ']', row.quality))
end

-- What the link tells, as the dialog "UIItemTip" shows it. It may come from anybody: what can't be read is left out.
local function ReadItem(id, text)
    local about = {id = id}
    if not text then return about end
    Codec.InitCacheReader(text)
    pcall(function()
        local stack, equip, slot = Orvex.ItemInfo(), Orvex.EquipAttInfo(), Orvex.EquipPosInfo()
        stack:Uppack(Codec.CacheReader)
        if stack.ID ~= id or not t_equip[id] then return end
        equip:Uppack(Codec.CacheReader)
        about.equip = equip
        if stack.Bag ~= Orvex.BagType.ITEM_BAG_TYPE_EQUIP then return end
        slot:Uppack(Codec.CacheReader)
        about.slot = slot
    end)
    return about
end

local faces = {}
for _, picture in pairs(t_emoji) do faces[picture] = true end

-- The line as panels show it. It may come from anybody: no letters of other sizes, pictures of `size` alone, as a
-- multiple of the letters', and no tag that only appears once another one within it has gone. What players say has no
-- pictures but faces, or it could bring the signs of the interface.
function Chat.Words(text, size, isSaid)
    if #text > Chat.longest then text = text:sub(1, Chat.longest):gsub('[\xC0-\xFF][\x80-\xBF]*$', '') end
    return (text:gsub('%c', ' '):gsub('<[^<]*', function(piece)
        -- The tag first: a pattern with two open ends would try each pair of places in a long line.
        local tag, rest = piece:match('^(<[^>]*>)(.*)')
        if not tag then return Community.Plain(piece) end
        if tag:find('^</?color') or tag:find('^</?href') then return piece end
        local picture = tag:sub(-2) == '/>' and tag:match('^<image name=([^,/>]+)')
        if picture and (faces[picture] or not isSaid) then
            return ('<image name=%s,%s/>%s'):format(picture, size, rest)
        end
        return tag:find('^</?size') and rest or Community.Plain(piece)
    end))
end

local function Walk(map, x, z)
    if not t_map[map] or not x or not z then return end
    Quests.GiveUp()
    Orvex.CoreEntry.gAutoPathFindMgr:AutoMoveToPos({x = x, y = 0, z = z}, map, nil)
    Orvex.MainPanelMgr.Instance:Open('UIMain')
end

-- A link can name a function. It is called only where a notice of ours has exactly this link.
local function CallScript(param)
    for _, rows in ipairs {t_notice, t_sysnotice} do
        for _, row in pairs(rows) do
            local link = ('%d,%s,%s'):format(Types.CHAT_PARAM_NOTICE, row.linkScript, row.linkParam)
            if row.linkScript and param == link then
                local call = _G
                for name in row.linkScript:gmatch('[^.]+') do call = call[name] end
                return call(row.linkParam)
            end
        end
    end
end

-- Follows a link that was tapped.
function Chat.Follow(param)
    local fields = {}
    for field in (param .. ','):gmatch('(.-),') do fields[#fields + 1] = math.tointeger(tonumber(field)) or false end
    if fields[1] == Types.CHAT_PARAM_ITEM then
        if Chat.ItemRow(fields[2]) then
            Panel.Open('UIItemTip').Show(ReadItem(fields[2], param:match('^%d+,%d+,([^,]+)$')))
        end
    elseif fields[1] == Types.CHAT_PARAM_MAP_POS then
        Walk(fields[3], fields[4], fields[5])
    elseif fields[1] == Types.CHAT_PARAM_NOTICE then
        CallScript(param)
    end
end

-- The menu behind the name of who said something: {id, name, job, level}.
local last = {}
function Chat.OpenMenu(player)
    last = player
    Community.Open(player.id, player.name)
end
table.insert(Community.deeds, 1, {text = 10360, call = function(id, name)
    Panel.Open('UIChat').Talk(last.id == id and last or {id = id, name = name, job = 1, level = 1})
end})
