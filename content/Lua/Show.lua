-- Plays a script that acts for the player and takes pictures of what it shows.
Show = {}

local running

-- For the script: goes on after so many seconds.
function Show.Wait(seconds)
    local waiting = running
    Tween.Wait(seconds):OnDone(function() Show.Resume(waiting) end)
    coroutine.yield()
end

-- For the script: whether the condition came true in time. What it waits for is named in the log.
function Show.WaitFor(what, condition, seconds)
    for _ = 1, (seconds or 10) * 10 do
        if condition() then
            Show.Log(what)
            return true
        end
        Show.Wait(0.1)
    end
    Orvex.LogMgr.LogError('Show: waited in vain for ' .. what)
    return false
end

local finger, isDown = {x = 0, y = 0}, false

-- A finger comes down on that place of the world, or moves there; without a place it goes up.
function Show.Touch(place)
    if place then finger = Orvex.CoreEntry.gCameraMgr.MainCamera:WorldToScreen(place) end
    Orvex.Program.Touch(0, not place and Touch.Ended or isDown and Touch.Moved or Touch.Began, finger)
    isDown = place ~= nil
end

-- What the game server does to those around the player: "wolf monster 10002 50 48", "wolf hit", "me buff 107 5000".
-- demo/Orders.cpp has the list.
function Show.Order(text)
    local order = Orvex.MsgData_GMCommand()
    order.length, order.command = #text, text
    Orvex.CoreEntry.netMgr:send(Orvex.NetMsgDef.C_GMCOMMAND, order)
end

function Show.Picture(file) Orvex.Program.SavePicture(file) end

-- Fingers that move over the screen, each {x, y, toX, toY} in pixels from the lower left corner.
function Show.Drag(fingers, seconds)
    local steps = math.ceil((seconds or 1) * 10)
    local function Move(phase, part)
        for i, way in ipairs(fingers) do
            local at = {x = way[1] + (way[3] - way[1]) * part, y = way[2] + (way[4] - way[2]) * part}
            Orvex.Program.Touch(i, phase, at)
        end
        Show.Wait(0.1)
    end
    Move(Touch.Began, 0)
    for step = 1, steps do Move(Touch.Moved, step / steps) end
    Move(Touch.Ended, 1)
end

-- The middle of a part of a panel, in pixels.
local function Middle(panel, path)
    local panels = Orvex.MainPanelMgr.Instance
    local shown = panels:GetLoadedPanel(panel)
    local node, scale = Panel.Part(shown.object, path).node, shown.Canvas.scaleFactor
    local pivot = panels.uiCamera:WorldToScreen(node.position)
    return pivot.x + (0.5 - node.pivot.x) * node.size.x * scale, pivot.y + (0.5 - node.pivot.y) * node.size.y * scale
end

-- A finger taps a part of a panel: Show.Tap('UIMain', 'FunctionBar/Menu').
function Show.Tap(panel, path)
    local x, y = Middle(panel, path)
    Show.Drag({{x, y, x, y}}, 0.1)
    Show.Wait(0.4)
end

-- A finger moves over it, to the right.
function Show.Swipe(panel, path)
    local x, y = Middle(panel, path)
    Show.Drag({{x - 60, y, x + 60, y}}, 1)
end

function Show.Log(text) Orvex.LogMgr.Log('Show: ' .. text) end

function Show.Resume(script)
    running = script
    local isFine, problem = coroutine.resume(script)
    if not isFine then Orvex.LogMgr.LogError('Show: ' .. tostring(problem)) end
end

function Show.Play(text)
    local script, problem = load(text, '=show')
    if not script then return Orvex.LogMgr.LogError('Show: ' .. problem) end
    Show.Resume(coroutine.create(script))
end
