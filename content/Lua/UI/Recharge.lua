-- Diamonds for money. Injected: packages, money.
local function ShowMoney()
    local role = Orvex.PlayerData.Instance
    Panel.Text(money, 'Gold/Label', Panel.Number(role.UnbindGold))
    Panel.Text(money, 'Diamonds/Label', Panel.Number(role.UnbindMoney))
end

function Awake()
    Panel.Fill(packages, t_diamond, function(part, package)
        Panel.Text(part, 'Count', Panel.Number(package.diamond))
        Panel.Text(part, 'Buy/Label', Account.Price(package))
        Panel.Click(part, 'Buy', function() Orvex.SDKMgr.Instance:Pay(package.id) end)
    end)
    Panel.Hear(self, 'GE_PLAYER_CURRENCY', ShowMoney)
end

OnShow = ShowMoney
