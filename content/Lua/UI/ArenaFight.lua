-- A duel: who fights, their life, and the way past it. Injected: own, other, count, skip.
local arena = Orvex.ArenaMgr.Instance
local seconds = 3  -- until it begins
local isWaiting, beginning = false, nil

local function Stop()
    if beginning then beginning:Kill(false) end
    isWaiting, beginning = false, nil
end

local function ShowLife()
    local fighters, life = arena.ArenaFighters, arena.CurHP
    for part, i in pairs {[own] = arena.LocalIndex + 1, [other] = 2 - arena.LocalIndex} do
        local whole = fighters[i].HP
        Panel.Bar(part, 'Life', whole > 0 and life[i] / whole or 0, Panel.Number(life[i]))
    end
end

local function ShowFighters()
    local fighters = arena.ArenaFighters
    for part, i in pairs {[own] = arena.LocalIndex + 1, [other] = 2 - arena.LocalIndex} do
        Panel.Text(part, 'Name', Community.Plain(fighters[i].Name))
        Panel.Text(part, 'Power', Common.GetDoc(10456, Panel.Number(fighters[i].Power)))
    end
    ShowLife()
end

local function Count(left)
    Panel.Text(count, nil, left > 0 and tostring(left) or '')
    if left == 0 then return arena:DoFight() end
    beginning = Tween.Wait(1):OnDone(function() Count(left - 1) end)
end

function Awake()
    Panel.Click(skip, nil, function()
        Stop()
        arena:DoSkipFight()
    end)
    Panel.Hear(self, 'GE_ARENA_HP_REFRESH', ShowLife)
    Panel.Hear(self, 'GE_AREAN_SHOW_FIGHT', function()
        Stop()
        ShowFighters()
        isWaiting = true
    end)
end

-- The map may still be loading.
function Update()
    if not isWaiting or Orvex.MapMgr.Instance.IsLoading or not Orvex.CoreEntry.gActorMgr.MainPlayer then return end
    isWaiting = false
    Count(seconds)
end

OnHide, OnDestroy = Stop, Stop
