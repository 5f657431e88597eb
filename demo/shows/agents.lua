-- Agents act for actors: the player's fights wolves, a pet's follows the player.
local core = Orvex.CoreEntry
local actors, player = core.gActorMgr, core.gActorMgr.MainPlayer
local function Tell(what, actor)
    local place = actor:GetPosition()
    Show.Log(('%s: state %d at %.1f %.1f'):format(what, actor.curActorState, place.x, place.z))
end

local fallen = 0
Common.Hear('GE_SC_OBJ_DEAD', function(dead)
    if dead.msgParameter.KillerID == player.ServerID then fallen = fallen + 1 end
end)

core.GameStart = true
Show.Order('me place 74 58')
Show.Wait(1)
player.m_bUseAI = true
player.PlayerAgent.enabled = true
Show.WaitFor('its agent has killed', function() return fallen > 0 end, 40)
Tell('player', player)
Show.Picture('build/play/agent.png')
player.PlayerAgent.enabled = false

-- Who is bitten would strike back.
core.gAutoAIMgr.IsSuspend = true

-- A pet that finds its own way stays with the player.
Show.Order('me place 48 46')
Show.Order('fox pet 1 50 46')
local pet
Show.WaitFor('a pet', function()
    for id = 60001, 60010 do pet = pet or actors:GetActorByServerID(id) end
    return pet
end)
pet:InitPetAgent()
player:MoveToPos({x = 48, y = 0, z = 36}, true)
for _ = 1, 5 do
    Show.Wait(1)
    Tell('player', player)
    Tell('pet', pet)
end
Show.Picture('build/play/pet.png')
