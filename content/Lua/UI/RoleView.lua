-- The role as a live model in a panel, and clothes that it could put on: a tap tries them on, another takes them off.
-- Injected: picture, clothes.
local View, data = Orvex.PlayerModelShowInfo, Orvex.PlayerData.Instance
local tried, isOpen  -- a fashion's id

local function ShowClothes()
    local rows = {}
    for _, id in ipairs(data.FashionData:GetAllFashion()) do
        if data.FashionDress ~= id then rows[#rows + 1] = t_fashion[id] end
    end
    Panel.Fill(clothes, rows, function(slot, row)
        Panel.Slot(slot, {icon = 'robe', chosen = row.id == tried})
        Panel.OnlyClick(slot, nil, function()
            tried = row.id ~= tried and row.id or nil
            if tried then View.TryFashion(tried) else View.Refresh() end
            ShowClothes()
        end)
    end)
end

-- In what the role wears now.
local function Show()
    if not isOpen then return end
    tried = nil
    View.Refresh()
    View.HangZhenFa(data.BaseAttr.ZhenFa)
    ShowClothes()
end

function Awake()
    Panel.Follow(self, function()
        isOpen = true
        View.ShowPlayerModel()
        View.PlayAnimation('standby')  -- so that the weapon is seen
        picture:SetActive(true)
        Show()
    end, function()
        isOpen = false
        picture:SetActive(false)
        View.HideModel()
    end)
    Panel.Hear(self, 'GE_SC_PLAYER_SHOW_CHANGED', function(event)
        if event.msgParameter.RoleID == data.RoleID then Show() end
    end)
    Panel.Hear(self, 'GE_FASHION_INFO', Show)
end
