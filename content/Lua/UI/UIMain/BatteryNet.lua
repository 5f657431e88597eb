-- The time, and how long the game server takes to answer. Injected: time, delay.
local slow = 200  -- milliseconds

local shown
function Update()
    -- The delays come as a new table each time: once a second is enough.
    local now = os.time()
    if now == shown then return end
    shown = now
    Panel.Text(time, nil, os.date('%H:%M', now))
    local net = Orvex.CoreEntry.netMgr
    local delays = net.HearBeatDelay
    local last = net:IsNetConnectted() and not Net.isBroken and (delays[#delays] or 0)
    Panel.Text(delay, nil, last and Common.GetDoc(10034, tostring(last)) or '...',
               last and last < slow and 'better' or 'worse')
end
