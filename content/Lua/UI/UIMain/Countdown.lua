-- The last seconds before a dungeon's fight, and the clock that runs from then on. Injected: clock, count.
function Awake()
    Panel.Hear(self, 'GE_CC_DungeonStartTimeDown', function(event)
        if not event then return end
        local left = event.intParameter
        Panel.Text(count, nil, left > 0 and tostring(left) or '')
        if left == 0 then Orvex.FubenTimeDown.instance.bStart = true end  -- monsters may have waited for it
    end)
    clock:SetActive(Orvex.CPlayerObject.IsInDungeon())
end
