-- What can happen to a monster and to the player. After each the player walks on.
local actors = Orvex.CoreEntry.gActorMgr
local function Player() return actors.MainPlayer end
Show.WaitFor('the player', function() return Player() ~= nil end, 60)
Show.Order('me place 48 40')
Show.Wait(2)

local count = 0
local function Look(what, who)
    local place = who:GetPosition()
    Show.Log(('%s: state %d plays %s at %.2f %.2f %.2f'):format(what, who.curActorState, who:GetCurPlayAction(),
             place.x, place.y, place.z))
    count = count + 1
    Show.Picture(('build/play/states%02d_%s.png'):format(count, what))
end

-- To and fro.
local side = 1
local function WalksOn(after)
    side = -side
    Orvex.CoreEntry.gAutoAIMgr.AutoFight = false  -- who was hit fights back
    local goal = {x = 48 + 1.5 * side, y = 0, z = 41}
    Player():MoveToPos(goal, true)
    return Show.WaitFor('walks on after ' .. after, function()
        local place = Player():GetPosition()
        return math.abs(place.x - goal.x) < 1 and math.abs(place.z - goal.z) < 1
    end, 8)
end

Show.Order('ren player 2 46 45')
Show.Order('wolf monster 10002 48 45')
local function Wolf() return actors:GetActorByServerID(60002) end
Show.WaitFor('a wolf', function() return Wolf() ~= nil end)
Show.Wait(1.5)
for _, act in ipairs {{'push 50 48', 'pushed', 1}, {'hit 1003', 'hit_back', 1}, {'hit 9003', 'hit_down', 1},
                      {'hit 1002', 'thrown_up', 4}} do
    Show.Order('wolf ' .. act[1])
    Show.Wait(0.25)
    for _ = 1, act[3] do
        Look(act[2], Wolf())
        Show.Wait(0.4)
    end
    Show.WaitFor('the wolf stands again', function() return Wolf().curActorState == 2 end)
end
Show.Order('wolf kill')
for _ = 1, 8 do
    Show.Wait(0.6)
    if Wolf() then Look('wolf_dies', Wolf()) end
end
Show.Order('wolf leave')
Show.WaitFor('the wolf is gone', function() return Wolf() == nil end)

-- The player: what, for how long, and whether it is freed early.
for _, kind in ipairs {{2, 'stunned'}, {124, 'rooted'}, {122, 'frozen'}, {126, 'asleep'}, {129, 'blown'}, {107, 'sheep'},
                       {109, 'afraid'}, {111, 'disarmed'}, {113, 'cold'}, {101, 'giant'}, {102, 'glowing'},
                       {105, 'protected'}, {106, 'stealth'}, {108, 'polished'}, {110, 'charmed'}, {112, 'strong'},
                       {114, 'flag'}} do
    local row, name = kind[1], kind[2]
    Show.Order(('me buff %d 30000'):format(row))
    Show.Wait(0.7)
    Look(name, Player())
    Show.Order(('me free %d'):format(row))
    Show.Wait(0.3)
    WalksOn(name)
end

-- A buff that runs out by itself, later than it first said.
Show.Order('me buff 2 1500')
Show.Order('me prolong 2 3000')
Show.Wait(2)
Look('stunned_longer', Player())
Show.WaitFor('the stun runs out', function() return Player().curActorState == 2 end)
WalksOn('a stun that ran out')

Show.Order('me hit 1001 20')
Show.Wait(0.2)
Look('hit', Player())
WalksOn('a hit')

Show.Order('me push 48 37')
Show.Wait(0.3)
Look('pushed', Player())
WalksOn('a push')

Show.Order('me kill')
Show.Wait(1.5)
Look('dead', Player())
Show.Order('me revive')
Show.Wait(0.5)
Look('revived', Player())
WalksOn('death')

Show.Order('me buff 102 60000')
Show.Order('me morph 1')
Show.Wait(0.4)
Look('morphing', Player())
Show.Wait(1)
Look('morphed', Player())
WalksOn('the morph')
Look('a_fox_walks', Player())
Show.Order('me unmorph')
Show.Wait(0.5)
Look('itself_again', Player())
Show.Order('me free 102')
WalksOn('the morph back')

Show.Order('ren morph 1')
Show.Wait(1)
Look('ren_morphed', actors:GetActorByServerID(60001))
Show.Order('ren walk 46 42')
Show.Wait(1)
Look('ren_walks', actors:GetActorByServerID(60001))
Show.Order('ren unmorph')
Show.Wait(1)
Look('ren_again', actors:GetActorByServerID(60001))

local plant
for _, thing in ipairs(Orvex.CoreEntry.gEntityMgr:GetAllCollections()) do plant = plant or thing end
local place = plant:GetPosition()
Show.Order(('me place %g %g'):format(place.x - 5, place.z))
Show.Wait(1)
CommonTools.RunToCollect(plant.ServerID)
Show.WaitFor('gathers', function() return Player().curActorState == 16 end)
Show.Wait(0.7)
Look('gathers', Player())
Show.WaitFor('has gathered', function() return Player().curActorState == 2 end)
Look('has_gathered', Player())
