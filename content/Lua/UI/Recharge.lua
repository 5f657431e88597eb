-- Diamonds for money. Injected: packages, money.
function Awake()
    Panel.Money(self, money)
    Panel.Fill(packages, t_diamond, function(part, package)
        Panel.Text(part, 'Count', Panel.Number(package.diamond))
        Panel.Text(part, 'Buy/Label', Account.Price(package))
        Panel.Click(part, 'Buy', function() Account.Buy(package.id) end)
    end)
end
