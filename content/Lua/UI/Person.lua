-- What panels on the template `Person` have in common: somebody's equipment, name and power; whom the role fights.

-- `get` gives for each slot what the dialog "UIItemTip" shows of the piece there, or nothing.
function Panel.Worn(frame, get)
    for first, column in pairs {[0] = 'Worn', [5] = 'Jewels'} do
        local pieces = {}
        for i = 1, 5 do pieces[i] = get(first + i - 1) or {} end
        Panel.Fill(Panel.Part(frame, column), pieces, function(slot, piece)
            local row = piece.id and Chat.ItemRow(piece.id)
            Panel.Slot(slot, row and {icon = row.icon, quality = row.quality})
            Panel.OnlyClick(slot, nil, row and function() Panel.Open('UIItemTip').Show(piece) end)
        end)
    end
end

-- Lines for `Panel.Figures`: how a piece was improved, and the slot where it is worn. `about` as "UIItemTip" shows it.
function Panel.Improvements(about)
    local lines, equip, slot = {}, about.equip, about.slot
    local NameOf = Orvex.PlayerData.Instance.BaseAttr.GetBasicAttrName
    local function Add(text, value)
        if value ~= 0 then lines[#lines + 1] = {text, Common.GetDoc(10242, tostring(value))} end
    end
    if equip then
        Add(Common.GetDoc(10238), equip.strenLvl)
        for _, extra in ipairs(equip.Superitems) do Add(NameOf(extra.id), extra.val) end
        for _, extra in ipairs(equip.NewSuperitems) do Add(NameOf(extra.id), extra.wash) end
        local set = t_equipgroup[equip.groupId]
        if set then lines[#lines + 1] = {Common.GetDoc(10241), set.name} end
        Add(Common.GetDoc(10245), equip.group2Level)
    end
    if slot then
        local row = t_slotlevel[slot.level]
        Add(Common.GetDoc(10240), row and row.gain or 0)
        Add(Common.GetDoc(10239), slot.starLevel)
    end
    return lines
end

-- A page of attributes: `all` has {text's number, value} each. What is 0 isn't shown.
function Panel.Attributes(page, all)
    local figures = {}
    for _, it in ipairs(all) do
        local value = it[2]
        if type(value) == 'number' and value ~= 0 then
            value = math.tointeger(value) and Panel.Number(value) or ('%.1f'):format(value)
        end
        if value ~= 0 and value ~= '' then figures[#figures + 1] = {Common.GetDoc(it[1]), '', value} end
    end
    Panel.Figures(page, 'Figures', figures)
end

-- Whom the role can attack.
local Modes = Orvex.PKModeType
local modes = {
    {id = Modes.PK_MODE_PEACE, icon = 'heart', name = 10736, note = 10742},
    {id = Modes.PK_MODE_TEAM, icon = 'team', name = 10737, note = 10743},
    {id = Modes.PK_MODE_GUILD, icon = 'guild', name = 10738, note = 10744},
    {id = Modes.PK_MODE_ALLY, icon = 'role', name = 10739, note = 10745},
    {id = Modes.PK_MODE_EVIL, icon = 'arena', name = 10740, note = 10746},
    {id = Modes.PK_MODE_ALL, icon = 'skill', name = 10741, note = 10747},
}

-- The rows of a list in which the player chooses one. Each map allows some.
function Panel.Fights()
    local data, rows = Orvex.PlayerData.Instance, {}
    local allowed = ',' .. t_map[Orvex.MapMgr.Instance.EnterMapId].can_changePK .. ','
    for i, mode in ipairs(modes) do
        local isOn = data.CurPKMode == mode.id
        local isOff = not isOn and not allowed:find(',' .. mode.id .. ',', 1, true)
        rows[i] = {icon = 'Common:' .. mode.icon, label = Common.GetDoc(mode.name), isOn = isOn, isOff = isOff,
                   note = Common.GetDoc(isOff and 10749 or mode.note), value = isOn and Common.GetDoc(10748) or '',
                   call = not isOff and function() data:SendSetPKRuleRequest(mode.id) end or nil}
    end
    return rows
end
