-- What players wear through all that can befall them. Each picture has the player, and Ren beside.
local core = Orvex.CoreEntry
local actors, first = core.gActorMgr, 60001

local function Name(id) return function() return actors:GetActorByServerID(id) ~= nil end end
local function Picture(name, after)
    Show.Wait(after or 1)
    for _, actor in ipairs(actors:GetAllPlayerActors()) do
        if actor == actors.MainPlayer or actor.ServerID >= first and actor.ServerID < first + 99 then
            Show.Log(('%s: %s in state %d plays %s'):format(name, actor.mBaseAttr.Name, actor.curActorState,
                     actor:GetCurPlayAction()))
        end
    end
    Show.Picture('build/play/looks_' .. name .. '.png')
end
local function Both(...)
    for _, order in ipairs {...} do
        Show.Order('me ' .. order)
        Show.Order('ren ' .. order)
    end
end

Show.WaitFor('the player', function() return actors.MainPlayer ~= nil end, 60)
core.gAutoAIMgr.IsSuspend = true
Show.Order('me place 60 50')
Show.Order('ren player 1 58 52')
Show.WaitFor('Ren', Name(first), 20)
core.gCameraMgr.MainCamera.object:GetComponent('Orvex.CameraFollow'):SetRotationY(200)
Both('look 3 5111', 'look 4 5301', 'look 19 2', 'look 47 1', 'look 54 1', 'look 30 1')
Picture('dressed', 2)
Both('look 6 1')
Picture('mounted')
Both('buff 107 4000')
Picture('sheep')
Show.Wait(4)
Picture('after_sheep')
Both('morph 1 5000')
Picture('fox', 2)
Both('unmorph')
Picture('after_fox', 2)
Both('look 6 1', 'kill')
Picture('dead', 2)
Both('revive')
Picture('revived', 2)
actors.MainPlayer:MoveToPos {x = 60, y = 0, z = 30}
Show.Order('ren walk 58 32')
Picture('flying', 3)
Show.Order('ren leave')
Show.Order('ren player 1 60 33')
Show.WaitFor('another one', Name(first + 1), 20)
Picture('another', 2)
