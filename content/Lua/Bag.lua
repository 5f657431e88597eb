-- What the role carries. The client asks this model for potions when the character fights on its own.
local Ids, Events = Orvex.NetMsgDef, Orvex.GameEvent

local Bag = {items = {}, ready = {}}  -- by bag and slot; when each group can be used again
ModelManager.BagDataModel = Bag

local Shop = {}
ModelManager.ShopModel = Shop

local buying = 3039  -- the scripts' own message: what, and how many

local function Raise(event, value, value1, value2, more)
    local about = Orvex.EventParameter.Get()
    about.intParameter, about.intParameter1, about.intParameter2 = value, value1, value2
    for name, slot in pairs(more or {}) do about[name] = slot end
    Orvex.CoreEntry.gEventMgr:TriggerEvent(event, about)
end

-- `call` gets the record in which the server's message lies.
local function Hear(id, record, call)
    Net:Listen(id, function(reader)
        local message = Orvex[record]()
        message:unpack(reader)
        call(message)
    end)
end

local function Slots(bag)
    Bag.items[bag] = Bag.items[bag] or {}
    return Bag.items[bag]
end

local function Put(item)
    Slots(item.Bag)[item.Pos] = item.Count > 0 and
        {UID = item.UID, ID = item.ID, Count = item.Count, Bag = item.Bag, Pos = item.Pos} or nil
end

Hear(Ids.S_QUERY_ITEM_RESULT, 'MsgData_sQueryItemResult', function(all)
    Bag.items[all.Bag] = {}
    for _, item in ipairs(all.ItemInfoList) do Put(item) end
    Raise(Events.GE_BAG_INFO, all.Bag, 0, 0)
end)
Hear(Ids.S_ITEM_ADD, 'MsgData_sItemAdd', function(item)
    Put(item)
    Raise(Events.GE_BAG_ITEM_ADD, item.Bag, item.Pos, item.Count, {stringParameter = tostring(item.ID)})
end)
Hear(Ids.S_ITEM_UPDATE, 'MsgData_sItemUpdate', function(item)
    local old = Slots(item.Bag)[item.Pos] or {UID = 0, ID = 0, Count = 0}
    Put(item)
    Raise(Events.GE_BAG_ITEM_UPDATE, item.Bag, item.Pos, item.Count - old.Count,
          {stringParameter = tostring(item.ID), longParameter = old.UID, longParameter1 = item.Pos,
           longParameter2 = old.ID})
end)
Hear(Ids.S_ITEM_DEL, 'MsgData_sItemDel', function(item)
    local old = Slots(item.Bag)[item.Pos]
    if not old then return end
    Slots(item.Bag)[item.Pos] = nil
    Raise(Events.GE_BAG_ITEM_DEL, item.Bag, item.Pos, 1,
          {objParameter = old.UID, longParameter = old.UID, longParameter2 = old.ID})
end)
Hear(Ids.S_USE_ITEM_RESULT, 'MsgData_sUseItemResult', function(used)
    local row = t_item[used.ID]
    if used.Result == 0 and row and row.cd then Bag.ready[row.groupcd] = os.time() + row.cd / 1000 + 1 end
    Raise(Events.GE_BAG_USE_ITEM, used.Result, used.ID, used.Count)
end)

-- The next role has its own.
function Bag:Reset() self.items, self.ready = {}, {} end

function Bag:GetItemInfo(bag, pos) return Slots(bag)[pos] end
function Bag:GetItemInfoByUID(uid)
    for _, slots in pairs(self.items) do
        for _, item in pairs(slots) do
            if item.UID == uid then return item end
        end
    end
end
function Bag:GetItemNumber(bag, id)
    local count = 0
    for _, item in pairs(Slots(bag)) do
        if item.ID == id then count = count + item.Count end
    end
    return count
end

-- What is worn lies in a bag of its own, by its slot.
local worn = 1
function Bag:GetEquipName(pos)
    local item = Slots(worn)[pos]
    return item and t_equip[item.ID] and t_equip[item.ID].name or ''
end

-- How many pieces of that set are worn.
function Bag:GetEquipCurGroupNum(group)
    local count = 0
    for _, item in pairs(Slots(worn)) do
        if t_equip[item.ID] and t_equip[item.ID].group == group then count = count + 1 end
    end
    return count
end

-- The clock shows whole seconds: never too short.
function Bag:GetItemInfoCD(uid)
    local item = self:GetItemInfoByUID(uid)
    local row = item and t_item[item.ID]
    return row and math.max(0, (self.ready[row.groupcd] or 0) - os.time()) or 0
end

-- The weakest one that the role has.
function Bag:GetPotion()
    local found
    for _, item in pairs(Slots(0)) do
        local heals = t_item[item.ID] and t_item[item.ID].hp
        if heals and (not found or heals < t_item[found.ID].hp) then found = item end
    end
    return found
end
Bag.GetPropPotion = Bag.GetPotion

function Bag:GetBuyPotionID() return 1001 end

function Bag:SendUseItemRequest(bag, pos, count, option)
    local request = Orvex.MsgData_cUseItem()
    request.Bag, request.Pos, request.Count, request.XuanZiID = bag, pos, count, option
    Orvex.CoreEntry.netMgr:send(Ids.C_USE_ITEM, request)
end

function Shop:SendShoppingRequest(id, count)
    Orvex.CoreEntry.netMgr:send(buying, {Pack = function(_, writer)
        writer:WriteInt32(id)
        writer:WriteInt32(count)
    end})
end
