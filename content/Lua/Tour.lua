-- Tries what the game server offers, one after the other, and tells the log what comes back. Ends where it began.
local Events = Orvex.GameEvent

Tour = {}

-- What is asked for, how, and the event that answers.
local steps = {
    {'mails', 'GE_GetMailResult', function(hub) hub:SendReqGetMailList() end},
    {'a mail', 'GE_OpenMailResult', function(hub) hub:SendReqOpenMail(1) end},
    {'its item', 'GE_GetMailItemResult', function(hub) hub:SendReqGetMailItem({1}) end},
    {'bounties', 'GE_SC_TongJiInfo', function() Orvex.CoreEntry.netMgr:send(Orvex.NetMsgDef.C_TongJiInfo) end},
    {'a dungeon', 'GE_ResEnterSimpleSecrectDupl', function(hub) hub:SendReqEnterSimpleSecrectDupl(1, 0, 0) end},
    {'its sweep', 'GE_SecretDungeonSweep', function(hub) hub:SendReqSecretDungeonSweep(1, 1) end},
    {'the way out', 'GE_ResExitSimpleSecrectDupl', function(hub) hub:SendReqExitSimpleSecrectDupl() end},
    {'a team room', 'GE_SC_TimeDungeonRoomInfo', function(hub) hub:SendCreateRoom(1) end},
    {'a better slot', 'GE_EQUIP_POSLEVELUP', function(hub) hub:SendEquipPosLevelUp(0, 0, 0) end},
}

local function Log(text) Orvex.LogMgr.Log('Tour: ' .. text) end

local current = 0

-- Nothing leads away from a map that loads, as it does behind the dungeon.
local function Leave()
    if Orvex.MapMgr.Instance.IsLoading then return Tween.Wait(0.5):OnDone(Leave) end
    Orvex.NetLogicGame.Instance:SendReqLeaveGame()
end

local function Next()
    current = current + 1
    local step = steps[current]
    if not step then return Leave() end
    step[3](Orvex.NetLogicGame.Instance)
end

function Tour.Start()
    local events = Orvex.CoreEntry.gEventMgr
    for i, step in ipairs(steps) do
        events:AddListener(Events[step[2]], function()
            if i ~= current then return end
            Log(step[1] .. ': ' .. step[2])
            Next()
        end, false)
    end
    events:AddListener(Events.GE_SC_LEAVE_GAME, function()
        if current > #steps then Tween.Wait(0.5):OnDone(Login.Again) end
        current = 0
    end, false)
    Next()
end
