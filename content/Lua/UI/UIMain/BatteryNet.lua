-- The time, how long the game server takes to answer, and the battery. Injected: time, delay, battery.
local slow = 200  -- milliseconds
local low = 20    -- percent

-- Without a battery nothing is shown.
local function ShowBattery()
    local level = Orvex.PlatformTool.GetBatteryLevel()
    battery:SetActive(level >= 0)
    if level < 0 then return end
    Panel.Text(battery, 'Label', level .. ' %', level < low and 'worse' or 'text')
    Panel.Part(battery, 'Icon/Fill'):GetComponent('Image').fillAmount = level / 100
end

local shown
function Update()
    -- The delays come as a new table each time: once a second is enough.
    local now = os.time()
    if now == shown then return end
    shown = now
    local minute = os.date('%H:%M', now)
    if time:GetComponent('Text').text ~= minute then ShowBattery() end
    Panel.Text(time, nil, minute)
    local net = Orvex.CoreEntry.netMgr
    local isAnswering = net:IsNetConnectted() and not Net.isBroken and #net.HearBeatDelay > 0
    local last = isAnswering and Orvex.PlatformTool.GetNetDelay()
    Panel.Text(delay, nil, last and Common.GetDoc(10034, tostring(last)) or '...',
               last and last < slow and 'better' or 'worse')
end
