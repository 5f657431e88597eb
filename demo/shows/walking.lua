-- The player walks by taps: round a house and out of a pen. Then along a fence by the stick, as others walk by, and to
-- another map.
local function Player() return Orvex.CoreEntry.gActorMgr.MainPlayer end
local function Place() return Player():GetPosition() end
local function Tell(what)
    local place = Place()
    Show.Log(('%s: state %d at %.2f %.2f'):format(what, Player().curActorState, place.x, place.z))
end
local function Far(x, z)
    local place = Place()
    return math.sqrt((place.x - x) ^ 2 + (place.z - z) ^ 2)
end
local function Picture(name) Show.Picture('build/play/walking_' .. name .. '.png') end

Show.WaitFor('the player', function() return Player() ~= nil end, 60)
Show.Wait(1)

-- The camera looks from behind, so the goal is on the screen. It lies beside the house or fence that is in the way: a tap
-- on those leads nowhere.
local function Tap(name, fromX, fromZ, x, z)
    Show.Order(('me place %g %g'):format(fromX, fromZ))
    Show.WaitFor(name .. ' begins', function() return Far(fromX, fromZ) < 0.5 end)
    Show.Wait(1.5)
    Show.Touch {x = x, y = CommonTools.GetTerrainHeight({x = x, y = 0, z = z}), z = z}
    Show.Wait(0.1)
    Show.Touch()
    Tell(name .. ' sets out')
    for step = 1, 3 do
        Show.Wait(1)
        Picture(name .. step)
        Tell(name)
    end
    Show.WaitFor(name .. ' ends', function() return Far(x, z) < 1.5 end, 30)
    Tell(name)
    Picture(name .. '_end')
end
Tap('house', 67, 46, 76, 57)
Tap('pen', 43, 28.5, 45, 33.5)

-- Into a fence, which turns the way aside.
Show.Order('me place 36.5 32')
Show.WaitFor('the fence', function() return Far(36.5, 32) < 0.5 end)
Tell('steers ahead')
for step = 1, 24 do
    Player():MoveToDir {x = 0.6, y = 0, z = 0.8}
    if step % 8 == 0 then
        Tell('slides')
        Picture('fence' .. step // 8)
    end
    Show.Wait(0.05)
end
Player():StopMove(true)

-- Round a door of light, and through it once it is open.
local door, wanted = 50002, {x = 34.2, y = 0, z = 79.2}
local function Corners(what)
    Show.Order('me place 34.2 73')
    Show.WaitFor(what, function() return Far(34.2, 73) < 0.5 end)
    Show.Wait(1)
    Player():MoveToPos(wanted, true)
    Show.Log(('%s: %d corners'):format(what, #Player():GetRestPathPos()))
    Show.Wait(1)
    Picture(what)
    Show.WaitFor('behind the door', function() return Far(wanted.x, wanted.z) < 1 end, 30)
end
Corners('closed')
Common.Raise('GE_DOOR_TRIGGER_STATE', {intParameter = door, intParameter1 = 1})
Corners('open')

-- Others walk, stop and turn as the server says.
Show.Order('me place 48 38')
Show.Order('ren player 1 44 44')
Show.Order('wolf monster 10002 52 44')
Show.Wait(2)
local function Others(what)
    Show.Wait(1.5)
    local actors = Orvex.CoreEntry.gActorMgr
    for _, id in ipairs {60001, 60002} do
        local actor = actors:GetActorByServerID(id)
        if actor then
            local place, turn = actor:GetPosition(), actor.node.euler.y
            Show.Log(('%s: %d state %d at %.2f %.2f, to %.0f'):format(what, id, actor.curActorState, place.x, place.z, turn))
        else
            Show.Log(what .. ': ' .. id .. ' is missing')
        end
    end
    Picture(what)
end
Show.Order('ren walk 51 48')
Show.Order('wolf walk 46 47')
Others('others walk')
Show.Order('ren stop 50 47 3.14159')
Others('others stop')
Show.Order('ren turn 1.5708')
Others('others turn')
Show.Order('ren leave')
Show.Order('wolf leave')

-- To the second map: once the player is led astray, once it arrives.
local routes, result = Orvex.CoreEntry.gAutoPathFindMgr, nil
local function Travel() routes:AutoMoveToPos({x = 52, y = 0, z = 34}, 1002, function(how) result = how end, nil, 1.5) end
Travel()
Show.Wait(1.5)
for _ = 1, 2 do  -- the first tap only says that the route would end
    Show.Touch {x = 44, y = 0, z = 44}
    Show.Wait(0.1)
    Show.Touch()
    Show.Wait(0.3)
end
Show.WaitFor('another way', function() return result == 1 end)
result = nil
Travel()
Show.WaitFor('the other map', function() return Orvex.MapMgr.Instance.EnterMapId == 1002 end, 30)
Show.WaitFor('the goal', function() return result ~= nil end, 60)
Show.Log('the route gave ' .. tostring(result))
Tell('there')
Picture('there')
