-- What the role makes of its equipment: attributes rolled anew, sets, stronger slots, and gold for what nobody needs.
-- Injected: list, money, page, set, smelt, cultivate, take, leave, raise. What is worn isn't smelted: there `smelt`
-- strengthens its slot.
local data, bag, hub = Orvex.PlayerData.Instance, ModelManager.BagDataModel, Orvex.NetLogicGame.Instance
local Pieces = Orvex.EquipDataMgr
local cultivation = t_constsbyname.cultivation  -- its price, and up to where it leads
local common, equipment = Orvex.BagType.ITEM_BAG_TYPE_COMMON, Orvex.BagType.ITEM_BAG_TYPE_EQUIP
local fill, chosen, number  -- the item that the pages show, and where it stands in the list
local offered               -- the uid of the piece for which new values were rolled

-- What is worn comes first.
local function All()
    local items = {}
    local function Add(from, size)
        for pos = 0, size - 1 do
            local item = bag:GetItemInfo(from, pos)
            if item and t_equip[item.ID] then items[#items + 1] = item end
        end
    end
    Add(equipment, 10)
    Add(common, Orvex.BagData.Instance:GetBagInfo(common).Size)
    return items
end

local function Place(item)
    return item.Bag == equipment and bag:GetEquipName(item.Pos) or Common.GetDoc(10266)
end

local function ShowRow(part, item)
    local row = t_equip[item.ID]
    Panel.Icon(part, 'Icon', row.icon)
    Panel.Text(part, 'Label', row.name, row.quality > 0 and 'quality' .. row.quality or 'text')
    Panel.Text(part, 'Note', Place(item))
end

-- With the rolled values, as far as they differ.
local function Extras(equip)
    local new, figures = {}, {}
    if offered == chosen.UID then
        for _, extra in ipairs(Pieces.Instance.PeiYangitems) do new[extra.id] = extra.wash end
    end
    for _, extra in ipairs(equip.NewSuperitems) do
        if extra.id ~= 0 then
            local more = (new[extra.id] or extra.wash) - extra.wash
            figures[#figures + 1] = {data.BaseAttr.GetBasicAttrName(extra.id), tostring(extra.wash),
                                     more ~= 0 and ('%+d'):format(more)}
        end
    end
    return figures
end

-- The next level of the slot in which the chosen piece is worn; none after the last one.
local function NextLevel() return t_slotlevel[Pieces.Instance:GetEquipPosInfo(chosen.Pos).level + 1] end

local function ShowSmelt()
    if chosen.Bag == common then
        Panel.Text(smelt, 'Label', Common.GetDoc(10261))
        return Panel.Enable(smelt, nil, true)
    end
    local next = NextLevel()
    Panel.Text(smelt, 'Label', next and Common.GetDoc(10983, tostring(next.gold)) or Common.GetDoc(10984))
    Panel.Enable(smelt, nil, next ~= nil)
end

-- A piece without attributes never could be cultivated, one with the best values no longer can.
local function ShowCultivate(equip)
    local hasAny, canGrow = false, false
    for _, extra in ipairs(equip.NewSuperitems) do
        if extra.id ~= 0 then hasAny, canGrow = true, canGrow or extra.wash < cultivation.val2 end
    end
    Panel.Text(cultivate, 'Label', hasAny and not canGrow and Common.GetDoc(10984) or
                                   Common.GetDoc(10262, tostring(cultivation.val1)))
    Panel.Enable(cultivate, nil, canGrow)
end

-- What the slot adds to the piece.
local function SlotFigure()
    local now, next = t_slotlevel[Pieces.Instance:GetEquipPosInfo(chosen.Pos).level], NextLevel()
    local gain = now and now.gain or 0
    return {Common.GetDoc(10238), '+' .. gain, next and '+' .. next.gain - gain}
end

local function ShowSet(equip)
    local row = t_equipgroup[equip.groupId]
    Panel.Text(set, 'Name', row and row.name or Common.GetDoc(10241))
    Panel.Text(set, 'Words', row and Common.GetDoc(10268, row.need .. '&' .. row.atk) or Common.GetDoc(10267))
    Panel.Figures(set, 'Figures', row and {
        {Common.GetDoc(10269), ('%d / %d'):format(bag:GetEquipCurGroupNum(row.id), row.need)},
        {Common.GetDoc(10245), ('%d / %d'):format(equip.group2Level, row.most)},
    } or {})
    local canRise = row ~= nil and equip.group2Level < row.most
    Panel.Part(set, 'Cost'):SetActive(canRise)
    Panel.Part(set, 'Price'):SetActive(canRise)
    Panel.Text(set, 'Price/Label', row and Panel.Number(row.price) or '')
    Panel.Enable(leave, nil, row ~= nil)
    Panel.Enable(raise, nil, canRise)
end

local function ShowPages(item, i)
    chosen, number = item, i
    local row, equip = t_equip[item.ID], bag:About(item).equip
    local extras = Extras(equip)
    Panel.Heading(page, 'Heading', row, row.name, Place(item))
    Panel.Text(page, 'Words', Common.GetDoc(#extras > 0 and 10270 or 10271))
    Panel.Figures(page, 'Figures', item.Bag == equipment and {SlotFigure(), table.unpack(extras)} or extras)
    ShowSmelt()
    ShowCultivate(equip)
    Panel.Enable(take, nil, offered == item.UID)
    ShowSet(equip)
end

local function Show()
    local items = All()
    for _, part in ipairs {page, set, smelt, cultivate, take, leave, raise} do part:SetActive(#items > 0) end
    fill(items, math.min(number or 1, #items))
end

local function Strengthen()
    local missing = Growth.Missing(NextLevel())
    if missing then return Common.ShowTips(missing) end
    hub:SendEquipPosLevelUp(chosen.Pos, 0, 0)
end

local function Cultivate()
    local missing = Growth.Missing {level = 1, gold = cultivation.val1}
    if missing then return Common.ShowTips(missing) end
    hub:SendEquipPeiYang(chosen.UID)
end

local function Smelt()
    if chosen.Bag == equipment then return Strengthen() end
    local uid = chosen.UID
    Common.ShowTipDlg(Common.GetDoc(10261), Common.GetDoc(10265, t_equip[chosen.ID].name), function()
        Pieces.Send_CS_EquipSmelt(0, uid, 1)
    end, nil, Common.GetDoc(2), Common.GetDoc(3))
end

function Awake()
    Panel.Money(self, money)
    fill = Panel.List(list, ShowRow, Common.GetDoc(10215), ShowPages)
    Panel.Click(smelt, nil, Smelt, {'GE_SC_EquipSmelt', 'GE_EQUIP_POSLEVELUP'})
    Panel.Click(cultivate, nil, Cultivate, {'GE_EquipPeiYang'})
    Panel.Click(take, nil, function() hub:SendEquipPeiYangSet(chosen.UID) end, {'GE_EquipPeiYangSet'})
    Panel.Click(leave, nil, function() Pieces.Send_CS_EquipGroupPeel(chosen.UID) end, {'GE_CC_EquipGroupUpdate'})
    Panel.Click(raise, nil, function() Pieces.Send_CS_EquipGroupLvlUp(chosen.UID, 0) end, {'GE_CC_EquipGroupUpdate'})

    -- An answer tells with `result` whether it was done.
    local function Answer(event, done)
        Panel.Hear(self, event, function(parameter)
            local answer = parameter.msgParameter
            if answer.result ~= 0 then Common.ShowTips(Common.GetDoc(10052)) elseif done then done(answer) end
            Show()
        end)
    end
    Answer('GE_SC_EquipSmelt')
    Answer('GE_EQUIP_POSLEVELUP')
    Answer('GE_CC_EquipGroupUpdate')
    Answer('GE_EquipPeiYang', function(answer) offered = answer.id end)
    Answer('GE_EquipPeiYangSet', function() offered = nil end)
    for _, event in ipairs {'BAG_INFO', 'BAG_ITEM_ADD', 'BAG_ITEM_DEL', 'BAG_ITEM_UPDATE', 'PLAYER_CURRENCY',
                            'EQUIP_POSLEVELUPUI'} do
        Panel.Hear(self, 'GE_' .. event, Show)
    end
end

OnShow = Show
