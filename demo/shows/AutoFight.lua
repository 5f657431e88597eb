-- The character fights on its own: it clears a camp, drinks, buys potions, and stops when the player takes over.
local core, events = Orvex.CoreEntry, Orvex.GameEvent
local fights = core.gAutoAIMgr
local player = core.gActorMgr.MainPlayer
local role = Orvex.PlayerData.Instance.BaseAttr

local drunk, bought, fallen = 0, 0, 0
local function Count(event, call) core.gEventMgr:AddListener(event, call, false) end
Count(events.GE_BAG_USE_ITEM, function(_, used)
    if used.intParameter == 0 then drunk = drunk + 1 end
    Show.Log('potion: result ' .. used.intParameter .. ', life ' .. role.CurHP)
end)
Count(events.GE_BAG_ITEM_ADD, function(_, item) bought = bought + item.intParameter2 end)
Count(events.GE_SC_OBJ_DEAD, function(_, dead) fallen = fallen + 1 end)
Count(events.GE_AUTO_FIGHT, function(_, switch) Show.Log('auto-fight: ' .. switch.intParameter) end)

fights.Config.KeepLifePercent = 0.8
Orvex.LogMgr.ShowAILog = true
fights.AutoFight = true
Show.WaitFor('the first has fallen', function() return fallen > 0 end, 60)
Show.Picture('build/play/fight.png')
Show.WaitFor('five have fallen', function() return fallen > 4 end, 120)
