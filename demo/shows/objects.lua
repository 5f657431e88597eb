-- The player opens a gate by stepping up to it, goes through the portal, and rides the next map's lift up and back.
local core, maps = Orvex.CoreEntry, Orvex.MapMgr.Instance
local function Player() return core.gActorMgr.MainPlayer end
local function Picture(name) Show.Picture('build/play/' .. name .. '.png') end
local function Go(what, x, z)
    Player():MoveToPos({x = x, y = 0, z = z}, true)
    return Show.WaitFor(what, function()
        local at = Player():GetPosition()
        return math.sqrt((at.x - x) ^ 2 + (at.z - z) ^ 2) < 0.5
    end, 30)
end

Show.WaitFor('the player', function() return Player() ~= nil end, 30)
Show.Wait(2)
core.gAutoAIMgr.IsSuspend = true
Picture('village')
local function Gate() return Orvex.DoorObjectMgr.Instance:GetDoor(50001) end
Go('before the gate', 42, 41)
Show.Log('the gate is ' .. (Gate().State == Orvex.DoorState.Open and 'open' or 'closed'))
Picture('gate')
Go('at the gate', 40, 41)
Show.WaitFor('the gate opens', function() return not Gate() end)
Go('behind the gate', 36.5, 40)
Picture('yard')

Go('the way south', 48, 34)
Player():MoveToPos({x = 48, y = 0, z = 20}, true)
Show.WaitFor('the other map', function() return maps.EnterMapId == 1002 and not maps.IsLoading end, 60)
Show.Wait(3)
Picture('hollow')

Player():MoveToPos({x = 42, y = 0, z = 14}, true)
local function Height() return Player():GetPosition().y end
Show.WaitFor('the lift', function() return Height() > 3.4 end, 30)
Picture('lift')
Show.Wait(3)
Picture('half')
Show.WaitFor('the top', function() return Height() > 6.4 end, 30)
Show.Wait(1)
Picture('top')
Show.WaitFor('the ground', function() return Height() < 3.6 end, 30)
Show.Wait(1)
Picture('ground')
