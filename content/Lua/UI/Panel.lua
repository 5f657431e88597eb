-- What the scripts of panels do with the parts of a template. `path` leads from `object` to the part; without one it is
-- the object itself.
Panel = {}

function Panel.Part(object, path) return path and object.node:Find(path).object or object end

-- `colour` is a name of the palette.
function Panel.Text(object, path, words, colour)
    local text = Panel.Part(object, path):GetComponent('Text')
    text.text = words
    if colour then text.color = Palette.Find(colour) end
end

-- The words in that colour, for a part of a text.
function Panel.Coloured(words, colour)
    local is = Palette.Find(colour)
    return ('<color=#%02X%02X%02X>%s</color>'):format(math.floor(is.r * 255 + 0.5), math.floor(is.g * 255 + 0.5),
                                                      math.floor(is.b * 255 + 0.5), words)
end

-- `sprite` is "Atlas:name"; without one nothing is shown.
function Panel.Icon(object, path, sprite)
    local part = Panel.Part(object, path)
    part:SetActive(sprite ~= nil)
    if sprite then part:GetComponent('Image').sprite = Orvex.AtlasManager.Instance:GetSprite(sprite) end
end

function Panel.Click(object, path, call) Panel.Part(object, path):GetComponent('Button').onClick:AddListener(call) end

-- One copy of the holder's first part for each item; `show` gets the copy, the item and its number.
function Panel.Fill(holder, items, show)
    local node = holder.node
    for i, item in ipairs(items) do
        local part = i <= node.childCount and node:GetChild(i - 1).object or
                     SceneObject.Instantiate(node:GetChild(0).object, node)
        part:SetActive(true)
        show(part, item, i)
    end
    for i = #items + 1, node.childCount do node:GetChild(i - 1).object:SetActive(false) end
end

-- Answers with the function that fills a `List`, `TallList` or `Grid` with items; without any it shows the present ones
-- again, where they are. `show` gets each row or slot that comes into sight, its item and its number; `empty` is said
-- when there are none.
function Panel.List(list, show, empty)
    local rows, items = Panel.Part(list, 'Viewport/Content'):GetComponent('Orvex.ReuseTable'), {}
    rows:AddItemUpdateListener(function(index, row) show(row.object, items[index + 1], index + 1) end)
    Panel.Text(list, 'Empty', empty or '')
    return function(new)
        if not new then return rows:RefreshAllItem() end
        items = new
        rows.Count = #new
        Panel.Part(list, 'Empty'):SetActive(#new == 0)
    end
end

function Panel.Choose(row, isChosen) Panel.Part(row, 'On'):GetComponent('Image').enabled = isChosen end

-- What a `Slot` shows: icon, quality, count, and whether it is locked, better than what is worn, chosen, new or closed.
function Panel.Slot(slot, item)
    item = item or {}
    Panel.Icon(slot, 'Icon', item.icon and 'ItemIco:' .. item.icon)
    Panel.Text(slot, 'Count', item.count and tostring(item.count) or '')
    local colour = (item.quality or 0) > 0 and 'quality' .. item.quality or 'slotEdge'
    Panel.Part(slot, 'Edge'):GetComponent('Image').color = Palette.Find(colour)
    Panel.Part(slot, 'Lock'):SetActive(item.locked == true)
    Panel.Part(slot, 'Better'):SetActive(item.better == true)
    Panel.Part(slot, 'Chosen'):SetActive(item.chosen == true)
    Panel.Part(slot, 'RedMark'):SetActive(item.new == true)
    Panel.Part(slot, 'Closed'):SetActive(item.closed == true)
end
