-- The character fights on its own: it clears a camp, drinks potions and buys more, stops when the player takes over,
-- strikes back when it is attacked, and comes back to life.
local core = Orvex.CoreEntry
local fights, player = core.gAutoAIMgr, core.gActorMgr.MainPlayer
local data = Orvex.PlayerData.Instance
local role = data.BaseAttr

local drunk, spent, fallen = 0, 0, 0
Common.Hear('GE_BAG_USE_ITEM', function(used)
    drunk = drunk + (used.intParameter == 0 and 1 or 0)
    Show.Log(('drinks: result %d'):format(used.intParameter))
end)
-- Potions also lie on the ground: only those of the shop cost gold.
local gold = data.UnbindGold
Common.Hear('GE_PLAYER_CURRENCY', function()
    spent, gold = spent + math.max(0, gold - data.UnbindGold), data.UnbindGold
end)
Common.Hear('GE_SC_OBJ_DEAD', function(dead)
    if dead.msgParameter.KillerID == player.ServerID then fallen = fallen + 1 end
end)
Common.Hear('GE_AUTO_FIGHT', function(switch)
    Show.Log(('auto-fight %s, life %d, %d fallen'):format(switch.intParameter == 1 and 'on' or 'off', role.CurHP, fallen))
end)
local function Picture(name) Show.Picture('build/play/autofight_' .. name .. '.png') end

fights.Config.KeepLifePercent = 0.98
fights.Config.BuyPotion = true
Show.Order('me place 74 58')
Show.Wait(1)
fights.AutoFight = true
Show.WaitFor('the first has fallen', function() return fallen > 0 end, 30)
Picture('camp')
Show.WaitFor('the camp is cleared', function() return fallen > 4 end, 60)
Show.WaitFor('a potion', function() return drunk > 0 end, 60)
Show.WaitFor('more potions', function() return spent > 0 end, 120)
Show.Log(('%d potions for %d gold after %d'):format(ModelManager.BagDataModel:GetItemNumber(0, 1001), spent, drunk))

-- A tap walks there.
Show.Order('me place 36 68')
Show.Wait(1)
for _ = 1, 2 do  -- on the way to a wolf the first tap only says that the way would end
    local place = player:GetPosition()
    Show.Touch {x = place.x, y = place.y, z = place.z + 4}
    Show.Wait(0.1)
    Show.Touch()
    Show.Wait(0.3)
end
Show.WaitFor('the tap ends the fight', function() return not fights.AutoFight end, 1)
Picture('tap')

-- Grey wolves attack who comes near. For five seconds after a touch the player decides.
Show.Wait(3)
Show.Order('me place 27 69')
Show.WaitFor('it strikes back', function() return fights.AutoFight end, 30)
Picture('strikes_back')

fights.Config.Relive = true
Show.Order('me kill')
Show.WaitFor('it has fallen', function() return player.IsDeath end, 5)
Picture('fallen')
Show.WaitFor('it lives again', function() return not player.IsDeath end, 10)
Show.Wait(3)
Picture('lives')
Show.Log(('life %d, auto-fight %s'):format(role.CurHP, tostring(fights.AutoFight)))
