-- The player's own role: what it is, wears and fights. Injected: frame, tabs, page, list.
local data, bag, equipment = Orvex.PlayerData.Instance, ModelManager.BagDataModel, Orvex.BagType.ITEM_BAG_TYPE_EQUIP
local chooseTab, fill
local tab = 1

local function Attributes()
    local role, job = data.BaseAttr, t_playerinfo[data.BaseAttr.Prof]
    return {
        {1702, job and job.name or ''}, {1709, role.Attack}, {1710, role.Defence}, {1711, role.MaxHP},
        {1713, role.Hit}, {1714, role.Dodge}, {1715, role.Crit}, {1716, role.Toughness}, {1717, role.CritRatio},
        {1723, role.DamageIncrease}, {1724, role.DamageDecrease}, {1727, role.Speed}, {1707, role.PKValue},
    }
end

-- What it can wear over its equipment.
local function Clothes()
    local rows = {}
    for _, id in ipairs(data.FashionData:GetAllFashion()) do
        local isWorn, row = data.FashionDress == id, t_fashion[id]
        rows[#rows + 1] = row and {icon = 'ItemIco:robe', label = row.name,
                                   note = Common.GetDoc(isWorn and 10221 or 10222), isOn = isWorn, call = function()
            data.FashionData.SendDressRequest(id, isWorn and 0 or 1)
        end}
    end
    if #rows == 0 then return rows end
    local isHidden = data.FashionState ~= 0
    rows[#rows + 1] = {icon = 'ItemIco:coat', label = Common.GetDoc(10985),
                       note = Common.GetDoc(isHidden and 10987 or 10986), isOn = isHidden, call = function()
        data.FashionData.SendSetStateRequest(isHidden and 0 or 1)
    end}
    return rows
end

local function ShowRow(row, it)
    Panel.Icon(row, 'Icon', it.icon)
    Panel.Text(row, 'Label', it.label, it.isOff and 'faint' or 'text')
    Panel.Text(row, 'Note', it.note)
    Panel.Choose(row, it.isOn)
    Panel.OnlyClick(row, nil, it.call)
end

local function Show()
    local role = data.BaseAttr
    if role.Prof == 0 then return end  -- it has left the game
    local needed = t_levelup[role.Level]
    Panel.Text(frame, 'Name', data.Name)
    Panel.Text(frame, 'Power/Change', Panel.Number(role.Power))
    Panel.Text(frame, 'Level', Common.GetDoc(10037, tostring(role.Level)))
    Panel.Bar(frame, 'Experience', needed and role.Exp / needed.exp or 1,
              needed and Panel.Number(role.Exp) .. ' / ' .. Panel.Number(needed.exp) or '')
    Panel.Worn(frame, function(pos) return bag:About(bag:GetItemInfo(equipment, pos)) end)
    page:SetActive(tab == 1)
    list:SetActive(tab ~= 1)
    if tab == 1 then Panel.Attributes(page, Attributes()) else fill(tab == 2 and Clothes() or Panel.Fights()) end
end

function Awake()
    Panel.Money(self, Panel.Part(frame, 'Money'))
    fill = Panel.List(list, ShowRow, Common.GetDoc(10224))
    chooseTab = Panel.Tabs(tabs, function(i)
        tab = i
        Show()
    end)
    for _, event in ipairs {'PLAYER_INFO', 'PLAYER_HP', 'PLAYER_EXP', 'PLAYER_POWER', 'PLAYER_PK_MODE',
                            'FLY_ATTR', 'FASHION_INFO', 'SC_PLAYER_SHOW_CHANGED', 'BAG_INFO', 'BAG_ITEM_ADD',
                            'BAG_ITEM_DEL', 'BAG_ITEM_UPDATE'} do
        Panel.Hear(self, 'GE_' .. event, Show)
    end
end

function OnShow() chooseTab(tab) end
