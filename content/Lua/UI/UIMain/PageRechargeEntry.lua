-- The role's diamonds, and the way to more. Without the publisher's service there is no shop. Injected: button.
local function Show() Panel.Text(button, 'Label', Panel.Number(Orvex.PlayerData.Instance.UnbindMoney)) end

function Awake()
    button:SetActive(Orvex.SDKMgr.Instance.HasService)
    Panel.Click(button, nil, function() Panel.Open('UIRecharge') end)
    Panel.Hear(self, 'GE_PLAYER_CURRENCY', Show)
end

OnShow = Show
