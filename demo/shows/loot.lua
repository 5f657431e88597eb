-- The player kills a wolf, loses the link, walks over what lies there, and dresses.
local core, bag, Data = Orvex.CoreEntry, ModelManager.BagDataModel, Orvex.BagData
local role = Orvex.PlayerData.Instance
local function Player() return core.gActorMgr.MainPlayer end
local function Picture(name, after)
    Show.Wait(after or 1)
    Show.Picture('build/play/loot_' .. name .. '.png')
end

Show.WaitFor('the player', function() return Player() ~= nil and not Orvex.MapMgr.Instance.IsLoading end, 90)
Show.WaitFor('the bag', function() return bag:GetItemNumber(0, 1001) > 0 end)

local drops, comings, picked = {}, {}, 0  -- how often each drop has come
Common.Hear('GE_OBJ_ITEM_ENTER', function(event)
    local drop = event.objParameter
    if drop.Owner ~= Player().ServerID then return end
    if not comings[drop.Guid] then drops[#drops + 1] = {x = drop.PosX / 1000, y = 0, z = drop.PosY / 1000} end
    comings[drop.Guid] = (comings[drop.Guid] or 0) + 1
end)
Common.Hear('GE_ITEM_PICKUP', function(event)
    for _, drop in ipairs(event.msgParameter.Data) do
        if drop.Result == 0 then picked = picked + 1 end
    end
end)
local function AllHaveCome(times)
    for _, count in pairs(comings) do
        if count ~= times then return false end
    end
    return true
end

core.gAutoAIMgr.AutoFight = true
Show.WaitFor('loot', function() return #drops > 1 end, 120)
core.gAutoAIMgr.AutoFight = false
core.gAutoAIMgr.IsSuspend = true
Picture('falls', 0.3)
local x, z = drops[1].x, drops[1].z
Show.Order(('me place %.0f %.0f'):format(x + (x > 48 and -9 or 9), z))  -- out of reach
Picture('lies')

local gold = role.UnbindGold
Show.Order('me cut')
Show.WaitFor('the lost link', function() return not core.netMgr:IsNetConnectted() end)
Show.WaitFor('the link and each drop once more', function() return AllHaveCome(2) end, 30)
Picture('lies_again', 2)
for _, drop in ipairs(drops) do
    Player():MoveToPos(drop, true)
    Show.Wait(3)
end
Show.WaitFor('all of it in the bag', function() return picked == #drops and role.UnbindGold > gold end, 20)
Picture('picked', 0)

Data.SendSwapItemRequest(0, 1, 1, 2)
Show.WaitFor('armour', function() return role.BaseAttr.Dress == 5112 end)
Picture('dressed')
Show.Log('the end')
