-- The player steers by fingers alone: walks by stick and by tap, talks, gathers, and kills a wolf with the skill buttons.
local Core, panels = Orvex.CoreEntry, Orvex.MainPanelMgr.Instance
local function Player() return Core.gActorMgr.MainPlayer end
local function Picture(name) Show.Picture('build/play/steering_' .. name .. '.png') end
local function Far(place)
    local here = Player():GetPosition()
    return math.sqrt((here.x - place.x) ^ 2 + (here.z - place.z) ^ 2)
end
local function TapWorld(place)
    Show.Touch(place)
    Show.Wait(0.1)
    Show.Touch()
end
local function Stand(x, z)
    Show.Order(('me place %g %g'):format(x, z))
    Show.WaitFor('the place', function() return Far {x = x, z = z} < 0.5 end)
    Show.Wait(1.5)
end

Show.WaitFor('the player', function() return Player() ~= nil end, 60)
Show.Wait(2)

local start = Player():GetPosition()
Orvex.Program.Touch(1, Touch.Began, {x = 100, y = 130})
for y = 130, 185, 11 do
    Show.Wait(0.05)
    Orvex.Program.Touch(1, Touch.Moved, {x = 100, y = y})
end
Show.Wait(1)
Picture 'stick'
Orvex.Program.Touch(1, Touch.Ended, {x = 100, y = 185})
Show.Log(('by stick: %.1f'):format(Far(start)))

Stand(51, 48)
TapWorld {x = 51, y = 1, z = 52}
Show.WaitFor('the elder talks', function() return panels:IsShow('NPCCommonTkPanel') end)
Show.Wait(0.5)
Picture 'talk'
panels:ReturnPrePanel()

-- What lives and grows here, nearest first to that place.
local function Nearest(all, x, z)
    local nearest, least
    for _, one in ipairs(all) do
        local place = one:GetPosition()
        local far = (place.x - x) ^ 2 + (place.z - z) ^ 2
        if not least or far < least then nearest, least = one, far end
    end
    return nearest
end
local function TapBody(body)
    local place = body:GetPosition()
    TapWorld {x = place.x, y = place.y + 0.4, z = place.z}
end

t_collection[30001].taskType = 0  -- or only its quest would let the player pick it
Stand(62, 32)
TapBody(Nearest(Core.gEntityMgr:GetAllCollections(), 60, 36))
Show.WaitFor('the moonleaf is picked', function() return Player().curActorState == 16 end)
Picture 'gather'
Show.Wait(2.5)

Stand(70, 63)
local wolf = Nearest(Core.gActorMgr:GetAllMonsterActors(), 70, 67)
TapBody(wolf)
Show.Wait(0.3)
Show.Log('selected: ' .. tostring(Player().m_SelectTargetObject.ServerID == wolf.ServerID))
Show.WaitFor('the wolf is dead', function()
    Show.Tap('UIMain', 'SkillUIParent/Row/Slot2')
    Show.Tap('UIMain', 'SkillUIParent/Row/AttackBtn')
    return wolf.IsDeath
end, 6)
Picture 'fight'
