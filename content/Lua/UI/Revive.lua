-- Asks a fallen player to come back to life. Injected: box.
function Awake()
    Panel.Part(box, 'Answers/Cancel'):SetActive(false)
    Panel.Click(box, 'Answers/OK', Revival.Rise, {'GE_SC_REVIVE'})
    -- Somebody else may have helped.
    Panel.Hear(self, 'GE_EVENT_REBORN', function(event)
        if event.objParameter == Orvex.CoreEntry.gActorMgr.MainPlayer then self:Close() end
    end)
end

-- `killer` is another player's name.
function Tell(killer)
    Panel.Text(box, 'Title', Common.GetDoc(1))
    Panel.Text(box, 'Message', killer and Common.Phrase(10016, {Community.Plain(killer)}) or Common.GetDoc(10010))
end

function OnShow() Tell() end
