-- Somebody attacks a player who is in peace mode: only in another mode one can hit back. Injected: box.
local evil = 5  -- the mode in which attackers can be fought

function Awake()
    Panel.Text(box, 'Title', Common.GetDoc(1))
    Panel.Text(box, 'Message', Common.GetDoc(10017))
    Panel.Click(box, 'Answers/Cancel', function() self:Close() end)
    Panel.Click(box, 'Answers/OK', function()
        Orvex.PlayerData.Instance:SendSetPKRuleRequest(evil)
        self:Close()
    end)
end
