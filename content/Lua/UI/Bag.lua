-- What the role carries and wears. Injected: tabs, money, worn, jewels, power, sets, slots, count, sort, expand, page,
-- sell, use.
local Data, bag, View = Orvex.BagData, ModelManager.BagDataModel, Orvex.PlayerModelShowInfo
local common, equipment = 0, 1                        -- bags
local gear = 5                                        -- the `main` of what is worn
-- Requests name things by their place: each waits for the answer to the one before.
local answers = {'GE_CC_BAGCHANGEOVER', 'GE_BAG_USE_ITEM', 'GE_BAG_SELLITEM_RESULT', 'GE_CC_EquipGroupUpdate',
                 'GE_BAG_INFO'}
local kinds = {function() return true end, function(row) return row.main == gear end,
               function(row) return row.main ~= gear end}
local fill, chooseTab, kind, chosen                   -- `chosen` is an item's uid

local function RowOf(item) return t_item[item.ID] or t_equip[item.ID] end

local Choose
-- `item` is empty for an empty slot.
local function ShowItem(slot, item)
    local row = item.ID and RowOf(item)
    Panel.Slot(slot, row and {icon = row.icon, quality = row.quality, count = item.Count > 1 and item.Count or nil,
                              chosen = item.UID == chosen})
    Panel.OnlyClick(slot, nil, row and function() Choose(item) end)
end

-- What the piece gives, and how much more that is than what is worn in its place.
local function Figures(item, row)
    if row.hp then return {{Common.GetDoc(10212), tostring(row.hp)}} end
    local other = item.Bag == common and bag:GetItemInfo(equipment, row.pos)
    local now, all = other and RowOf(other) or {}, {}
    for _, figure in ipairs {{'atk', 1709}, {'def', 1710}} do
        local value = row[figure[1]]
        local more = value and other and value - (now[figure[1]] or 0) or 0
        if value then
            all[#all + 1] = {Common.GetDoc(figure[2]), tostring(value), more ~= 0 and ('%+d'):format(more)}
        end
    end
    for _, line in ipairs(Panel.Improvements(bag:About(item))) do all[#all + 1] = line end
    return all
end

-- Whom the piece fits, with what the role lacks in red, and whether the role can wear it.
local function Wearer(row)
    local role, words, fits = Orvex.PlayerData.Instance.BaseAttr, {}, true
    local function Ask(text, isMet)
        words[#words + 1] = isMet and text or Panel.Coloured(text, 'worse')
        fits = fits and isMet
    end
    if row.job then Ask(t_playerinfo[row.job].name, row.job == role.Prof) end
    if row.level then Ask(Common.GetDoc(10037, tostring(row.level)), role.Level >= row.level) end
    return table.concat(words, ' · '), fits
end

-- What is used, worn or put in; a potion once it has cooled down.
local cooling
local function ShowUse(item, row)
    if cooling then cooling:Kill(false) end
    local rest = bag:GetItemInfoCD(item.UID)
    cooling = rest > 0 and Tween.Wait(1):SetOwner(self):OnDone(function() ShowUse(item, row) end) or nil
    local _, fits = Wearer(row)
    Panel.Enable(use, nil, rest == 0 and (fits or item.Bag == equipment))
    Panel.Text(use, 'Label', rest > 0 and Common.GetDoc(10041, tostring(math.ceil(rest))) or
                             Common.GetDoc(item.Bag == equipment and 10210 or row.main == gear and 10209 or
                                           row.use_param_1 and 10246 or 10211))
end

local function ShowPage(item)
    local row = item and RowOf(item)  -- none for what the tables lack
    for i = 1, page.node.childCount do page.node:GetChild(i - 1).object:SetActive(row ~= nil) end
    sell:SetActive(row ~= nil and item.Bag == common and row.sell ~= nil)
    use:SetActive(row ~= nil and (row.main == gear or row.hp ~= nil or row.use_param_1 ~= nil))
    if not row then return end
    Panel.Heading(page, 'Heading', row, row.name, (Wearer(row)))
    Panel.Figures(page, 'Figures', Figures(item, row))
    Panel.Text(page, 'Price/Label', Panel.Number((row.sell or 0) * item.Count))
    ShowUse(item, row)
end

-- Those of which something is worn, and from how many pieces on they help.
local function ShowSets()
    local lines = {}
    for id, set in ipairs(t_equipgroup) do
        local worn = bag:GetEquipCurGroupNum(id)
        if worn > 0 then lines[#lines + 1] = {set.name, '', ('%d / %d'):format(worn, set.need)} end
    end
    Panel.Figures(sets, nil, lines)
end

local function Show()
    -- Who has chosen nothing reads of the weapon.
    local item = bag:GetItemInfoByUID(chosen) or bag:GetItemInfo(equipment, 0)
    chosen = item and item.UID
    local size, taken, items = Data.Instance:GetBagInfo(common).Size, 0, {}
    for pos = 0, size - 1 do
        local item = bag:GetItemInfo(common, pos)
        if item then taken = taken + 1 end
        local row = item and RowOf(item)
        if kind == 1 or row and kinds[kind](row) then items[#items + 1] = item or {} end
    end
    fill(items)
    for first, column in pairs {[0] = worn, [5] = jewels} do
        local pieces = {}
        for i = 1, 5 do pieces[i] = bag:GetItemInfo(equipment, first + i - 1) or {} end
        Panel.Fill(column, pieces, ShowItem)
    end
    Panel.Text(count, 'Change', ('%d / %d'):format(taken, size))
    ShowSets()
    local role = Orvex.PlayerData.Instance
    Panel.Text(power, 'Change', Panel.Number(role.BaseAttr.Power))
    ShowPage(item)
end

function Choose(item)
    chosen = item.UID
    Show()
end

local function FreeSlot()
    for pos = 0, Data.Instance:GetBagInfo(common).Size - 1 do
        if not bag:GetItemInfo(common, pos) then return pos end
    end
end

-- The first worn piece that belongs to no set yet joins that of the seal.
local function JoinSet(seal)
    for pos = 0, 9 do
        local piece = bag:GetItemInfo(equipment, pos)
        if piece and t_equip[piece.ID] and bag:About(piece).equip.groupId == 0 then
            return Orvex.EquipDataMgr.Send_CS_EquipGroup(piece.UID, seal.UID)
        end
    end
    Common.ShowTips(Common.GetDoc(10247))
end

local function Use()
    local item = bag:GetItemInfoByUID(chosen)
    local row = RowOf(item)
    if row.use_param_1 then return JoinSet(item) end
    if row.main ~= gear then return bag:SendUseItemRequest(common, item.Pos, 1, 0) end
    if item.Bag == common then return Data.SendSwapItemRequest(common, item.Pos, equipment, row.pos) end
    local pos = FreeSlot()
    if not pos then return Common.ShowTips(Common.GetDoc(1602)) end
    Data.SendSwapItemRequest(equipment, item.Pos, common, pos)
end

-- Equipment and rare things ask first.
local function Sell()
    local item = bag:GetItemInfoByUID(chosen)
    local row = RowOf(item)
    local function Send()
        local now = bag:GetItemInfoByUID(item.UID)
        if now then Data.SendSellItemRequest(common, now.Pos) end
    end
    if row.main ~= gear and row.quality < 2 then return Send() end
    local question = Common.Phrase(10756, {row.name, Panel.Number(row.sell * item.Count)})
    Common.ShowTipDlg(Common.GetDoc(10207), question, Send, nil, Common.GetDoc(2), Common.GetDoc(3))
end

local function Expand()
    local slots, price, size = 5, 0, Data.Instance:GetBagInfo(common).Size
    for slot = size, size + slots - 1 do
        local row = t_packetcost[slot - ConfigData.ItemConfig.BagInitSize + 1]
        if not row then return Common.ShowTips(Common.GetDoc(10214)) end
        price = price + row.cost
    end
    Panel.Buy(Common.GetDoc(10206), price, function() Data.Instance:SendExpandBagRequest(common, size + slots, 0) end,
              Common.GetDoc(10213, slots .. '&' .. price))
end

function Awake()
    Panel.Money(self, money)
    fill = Panel.List(slots, ShowItem, Common.GetDoc(10215))
    chooseTab = Panel.Tabs(tabs, function(i)
        kind = i
        Show()
    end)
    Panel.Click(sort, nil, function() Data.SendPackItemRequest(common) end, answers)
    Panel.Click(expand, nil, Expand, {'GE_BAG_SIZE'})
    Panel.Click(sell, nil, Sell, answers)
    Panel.Click(use, nil, Use, answers)
    for _, event in ipairs {'BAG_INFO', 'BAG_ITEM_ADD', 'BAG_ITEM_DEL', 'BAG_ITEM_UPDATE', 'BAG_SIZE', 'PLAYER_POWER',
                            'CC_EquipGroupUpdate', 'EQUIP_EQUIPNEWSUPER'} do
        Panel.Hear(self, 'GE_' .. event, Show)
    end
    Panel.Hear(self, 'GE_BAG_USE_ITEM', function(used)
        if used.intParameter ~= 0 then Common.ShowTips(Common.GetDoc(10052)) end
        Show()
    end)
    Panel.Hear(self, 'GE_CC_BAGCHANGEOVER', function(event)
        if event.msgParameter.Result ~= 0 then Common.ShowTips(Common.GetDoc(10216)) end
    end)
    Panel.Hear(self, 'GE_SC_PLAYER_SHOW_CHANGED', function(event)
        if self.IsShown and event.msgParameter.RoleID == Orvex.PlayerData.Instance.RoleID then View.Refresh() end
    end)
end

function OnShow()
    chooseTab(kind or 1)
    View.ShowPlayerModel()
    View.PlayAnimation('standby')  -- so that the weapon is seen
end
function OnHide() View.HideModel() end
