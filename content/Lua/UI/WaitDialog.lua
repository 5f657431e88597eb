-- Takes all touches while something is awaited, and says so once that takes long. Injected: box.
local patience, calls = 0.4, 0  -- seconds

function OnShow()
    calls = calls + 1
    local call = calls
    box:SetActive(false)
    Tween.Wait(patience):SetOwner(self):OnDone(function()
        if self.IsShown and call == calls then box:SetActive(true) end
    end)
end
