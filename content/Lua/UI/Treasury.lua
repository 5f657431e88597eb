-- Treasures that are handed in, map by map. Injected: list, page, one, all.
local treasures, bag = Orvex.TreasureMgr.Instance, Orvex.BagType.ITEM_BAG_TYPE_COMMON
local fill, chosen, hasNews = nil, 1, false

-- Of all maps, each with its map's row.
local function Rows()
    local rows = {}
    for _, map in ipairs(t_zhenbaoMap) do
        for _, id in ipairs(treasures:GetCurMapInfo(map.id)) do
            rows[#rows + 1] = {treasure = t_zhenbao[id], map = map}
        end
    end
    return rows
end

local function Carried(treasure) return ModelManager.BagDataModel:GetItemNumber(bag, treasure.imgUrl) end
local function HandedIn(treasure)
    local state = treasures:GetCurMsg(treasure.id)
    return ('%d / %d'):format(state and state.submitNum or 0, treasure.maxSubmit)
end

local function ShowRow(part, row)
    Panel.Icon(part, 'Icon', t_item[row.treasure.imgUrl].icon)
    Panel.Text(part, 'Label', row.treasure.name)
    Panel.Text(part, 'Note', HandedIn(row.treasure))
end

local function ShowPage(row, i)
    chosen = i
    local treasure, map = row.treasure, row.map
    local state = treasures:GetCurMsg(treasure.id)
    Panel.Heading(page, 'Heading', t_item[treasure.imgUrl], treasure.name, map.name)
    Panel.Figures(page, 'Figures', {
        {Common.GetDoc(10482), tostring(map.unlockLvl)},
        {Common.GetDoc(10437), tostring(Carried(treasure))},
        {Common.GetDoc(10438), HandedIn(treasure)},
        {Common.GetDoc(10469), tostring(treasure.exp)},
    })
    local isAny = treasures:IsHaveSubmitItem(map.id)
    Panel.Enable(all, nil, isAny)
    Panel.Enable(one, nil, isAny and Carried(treasure) > 0 and state ~= nil and state.submitNum < treasure.maxSubmit)
end

local function Show()
    hasNews = false
    fill(Rows(), chosen)
end

function Awake()
    fill = Panel.List(list, ShowRow, Common.GetDoc(10044), ShowPage)
    Panel.Click(one, nil, function()
        local treasure = Rows()[chosen].treasure
        treasures.Send_CS_ZhenBaoGeSpeItem(treasure.id, treasure.imgUrl)
    end, {'GE_CC_ZhenBaoGeUpdate'})
    Panel.Click(all, nil, function() treasures:Send_CS_ZhenBaoGeSubmit(Rows()[chosen].map.id) end,
                {'GE_CC_ZhenBaoGeUpdate'})
    Panel.Hear(self, 'GE_CC_ZhenBaoGeUpdate', function() hasNews = true end)
end

OnShow = Show

function Update()
    if hasNews then Show() end
end
