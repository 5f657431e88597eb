-- The player kills wolves, walks over what they leave behind, and dresses.
local core, bag, Data = Orvex.CoreEntry, ModelManager.BagDataModel, Orvex.BagData
local function Player() return core.gActorMgr.MainPlayer end
local function Picture(name, after)
    Show.Wait(after or 1)
    Show.Picture('build/play/loot_' .. name .. '.png')
end

Common.ShowTipDlg = function() end  -- nobody is there to answer
Show.WaitFor('the player', function() return Player() ~= nil and not Orvex.MapMgr.Instance.IsLoading end, 90)
Show.WaitFor('the bag', function() return bag:GetItemNumber(0, 1001) > 0 end)

local drops = {}
core.gEventMgr:AddListener(Orvex.GameEvent.GE_OBJ_ITEM_ENTER, function(_, event)
    local drop = event.objParameter
    if drop.Owner == Player().ServerID then drops[#drops + 1] = drop end
end, false)
local picked = 0
core.gEventMgr:AddListener(Orvex.GameEvent.GE_ITEM_PICKUP, function(_, event)
    for _, drop in ipairs(event.msgParameter.Data) do
        if drop.Result == 0 then picked = picked + 1 end
    end
end, false)
core.gAutoAIMgr.AutoFight = true
Show.WaitFor('loot', function() return #drops > 1 end, 120)
core.gAutoAIMgr.AutoFight = false
core.gAutoAIMgr.IsSuspend = true
Picture('falls', 0.5)
Picture('lies', 2)
for _, drop in ipairs(drops) do
    Player():MoveToPos({x = drop.PosX / 1000, y = 0, z = drop.PosY / 1000}, true)
    Show.Wait(2)
end
Show.WaitFor('all of it in the bag', function() return picked >= #drops end, 20)
Picture('picked', 0)

Data.SendSwapItemRequest(0, 1, 1, 2)
Show.WaitFor('armour', function() return Orvex.PlayerData.Instance.BaseAttr.Dress == 5112 end)
Picture('dressed')
Show.Log('the end')
