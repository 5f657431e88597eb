-- What the role carries. The client asks this model for potions when the character fights on its own. Requests,
-- events and the bags' sizes are the client's own: Orvex.BagData.
local Ids, Data = Orvex.NetMsgDef, Orvex.BagData

local Bag = {items = {}, rests = {}}  -- by bag and slot; of each group `from` when and `till` when it rests
ModelManager.BagDataModel = Bag

local Shop = {}
ModelManager.ShopModel = Shop

local buying = 3039  -- the scripts' own message: what, and how many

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

local fields = {'UID', 'ID', 'Count', 'Bag', 'Pos', 'UseCount', 'TodayUse', 'CanUseVal', 'Flag'}
local function Put(item)
    local held = {}
    for _, field in ipairs(fields) do held[field] = item[field] end
    Slots(item.Bag)[item.Pos] = item.Count > 0 and held or nil
end

-- What is worn lies in a bag of its own, by its slot.
local worn, mounts = Orvex.BagType.ITEM_BAG_TYPE_EQUIP, Orvex.BagType.ITEM_BAG_TYPE_RIDE

-- No more slots than can be bought: the panels count them all.
local function Size(size)
    return math.max(math.min(size, ConfigData.ItemConfig.BagInitSize + math.max(#t_packetcost, #t_storagecost)), 0)
end

Hear(Ids.S_QUERY_ITEM_RESULT, 'MsgData_sQueryItemResult', function(all)
    local bag = Data.Instance:GetBagInfo(all.Bag)
    if not bag then return end
    bag.Size, bag.OpenLastTime = Size(all.Size), all.OpenLastTime
    Bag.items[all.Bag] = {}
    for _, item in ipairs(all.ItemInfoList) do Put(item) end
    Data.TriggerEventBagInfo(all.Bag)
end)
Hear(Ids.S_ITEM_ADD, 'MsgData_sItemAdd', function(item)
    Put(item)
    Data.TriggerEventItemAdd(item.Bag, item.Pos, item.ID, item.Count)
    if item.Bag == worn then Data.ShowEquipChange(item.ID) end
end)
Hear(Ids.S_ITEM_UPDATE, 'MsgData_sItemUpdate', function(item)
    local old = Slots(item.Bag)[item.Pos] or {UID = 0, ID = 0, Count = 0}
    Put(item)
    Data.TriggerEventItemUpdate(item.Bag, item.Pos, item.ID, item.Count - old.Count, item.Pos, old.ID, old.UID)
    if item.Bag == worn then Data.ShowEquipChange(item.ID) end
end)
Hear(Ids.S_ITEM_DEL, 'MsgData_sItemDel', function(item)
    local old = Slots(item.Bag)[item.Pos]
    if not old then return end
    Slots(item.Bag)[item.Pos] = nil
    Data.TriggerEventItemDel(1, item.Bag, item.Pos, old.UID, old.ID)
end)

-- The slots have exchanged what lies in them.
local function Swap(swap)
    local from, to = Slots(swap.SrcBag), Slots(swap.DstBag)
    local moved, back = from[swap.SrcPos], to[swap.DstPos]
    if moved == back then return end
    from[swap.SrcPos], to[swap.DstPos] = back, moved
    if moved then moved.Bag, moved.Pos = swap.DstBag, swap.DstPos end
    if back then back.Bag, back.Pos = swap.SrcBag, swap.SrcPos end
    if moved and (swap.DstBag == worn or swap.DstBag == mounts) then
        Orvex.CoreEntry.gAudioMgr:PlayUISound(900011, nil)
        if swap.DstBag == worn then Data.ShowEquipChange(moved.ID) end
    end
    if moved and back then
        Data.TriggerEventItemUpdate(back.Bag, back.Pos, back.ID, back.Count, moved.Pos, moved.ID, moved.UID)
        Data.TriggerEventItemUpdate(moved.Bag, moved.Pos, moved.ID, moved.Count, back.Pos, back.ID, back.UID)
    elseif back then
        Data.TriggerEventItemAdd(back.Bag, back.Pos, back.ID, back.Count)
        Data.TriggerEventItemDel(2, swap.DstBag, swap.DstPos, back.UID, back.ID)
    else
        Data.TriggerEventItemDel(2, swap.SrcBag, swap.SrcPos, moved.UID, moved.ID)
        Data.TriggerEventItemAdd(moved.Bag, moved.Pos, moved.ID, moved.Count)
    end
end
Hear(Ids.S_SWAP_ITEM_RESULT, 'MsgData_sSwapItemResult', function(swap)
    if swap.Result == 0 then Swap(swap) end
    Common.Raise('GE_CC_BAGCHANGEOVER', {msgParameter = swap})
end)

Hear(Ids.S_USE_ITEM_RESULT, 'MsgData_sUseItemResult', function(used)
    local row = t_item[used.ID]
    if used.Result == 0 and row and row.cd then
        local now = os.time()
        Bag.rests[row.groupcd] = {from = now, till = now + row.cd / 1000 + 1}
    end
    Common.Raise('GE_BAG_USE_ITEM', {intParameter = used.Result, intParameter1 = used.ID, intParameter2 = used.Count})
end)
Hear(Ids.S_SELL_ITEM_RESULT, 'MsgData_sSellItemResult', function(sold)
    Common.Raise('GE_BAG_SELLITEM_RESULT', {intParameter = sold.Result})
end)
Hear(Ids.S_FAST_SELL_ITEM_RESULT, 'MsgData_sSellItemListResult', function(sold)
    Common.Raise('GE_BAG_FAST_SELL', {objParameter = sold})
end)

-- A slot can be had for nothing once its time has come.
Hear(Ids.S_EXPAND_BAG_TIPS, 'MsgData_sExpandBagTips', function(tip)
    local bag = Data.Instance:GetBagInfo(tip.Bag)
    if bag then Data.Instance:SendExpandBagRequest(tip.Bag, bag.Size + 1, 0) end
end)
Hear(Ids.S_EXPAND_BAG_RESULT, 'MsgData_sExpandBagResult', function(grown)
    local bag = Data.Instance:GetBagInfo(grown.Bag)
    if grown.Result ~= 0 then return Common.ShowTips(Common.GetDoc(10052)) end
    if not bag then return end
    local old, new = bag.Size, Size(grown.NewSize)
    bag.Size = new
    local next = grown.Bag == 0 and t_packetcost[new - ConfigData.ItemConfig.BagInitSize + 1]
    bag.OpenLastTime = next and next.autoTime * 60 or 0  -- seconds until the next slot opens by itself
    Data.TriggerEventBagSize(grown.Bag, old, new)
    if grown.Bag == 0 then Common.ShowTips(Common.GetDoc(1603, tostring(new - old))) end
end)

-- The next role has its own.
function Bag:Reset() self.items, self.rests = {}, {} end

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

-- Of the slot, not of what is worn there.
function Bag:GetEquipName(pos) return pos >= 0 and pos < 10 and Common.GetDoc(10250 + pos) or '' end

-- What the dialog "UIItemTip" shows of an item: `id`, how a piece of equipment was improved, and its slot.
function Bag:About(item)
    if not item then return end
    local pieces = Orvex.PlayerData.Instance.EquipMgr
    return {id = item.ID, equip = t_equip[item.ID] and (pieces:EquipAttrInfo(item.UID) or Orvex.EquipAttInfo()),
            slot = item.Bag == worn and pieces:GetEquipPosInfo(item.Pos) or nil}
end

-- How many pieces of that set are worn.
function Bag:GetEquipCurGroupNum(group)
    local count = 0
    for _, item in pairs(Slots(worn)) do
        local equip = self:About(item).equip  -- none for what the tables lack
        if equip and equip.groupId == group then count = count + 1 end
    end
    return count
end

-- A link to the item as it is now, for a line of the chat; nothing for an empty slot.
function Bag:GetChatDataItemInfoString(bag, pos)
    local item = self:GetItemInfo(bag, pos)
    return item and Chat.ItemLink(item, self:About(item)) or ''
end

-- The clock shows whole seconds: never too short. A clock that was set back ends the rest.
function Bag:GetItemInfoCD(uid)
    local item, now = self:GetItemInfoByUID(uid), os.time()
    local row = item and t_item[item.ID]
    local rest = row and self.rests[row.groupcd]
    return rest and now >= rest.from and math.max(0, rest.till - now) or 0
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

function Bag:SendUseItemRequest(...) Data.SendUseItemRequest(...) end

function Shop:SendShoppingRequest(id, count)
    Orvex.CoreEntry.netMgr:send(buying, {Pack = function(_, writer)
        writer:WriteInt32(id)
        writer:WriteInt32(count)
    end})
end
