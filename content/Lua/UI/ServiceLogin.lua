-- With which account the player logs in. Injected: kinds.
local google, facebook, naver, guest, apple = 1, 2, 3, 4, 5

function Awake()
    Panel.Fill(kinds, {google, apple, facebook, naver, guest}, function(button, kind)
        Panel.Text(button, 'Label', Account.Name(kind))
        Panel.Click(button, nil, function() Orvex.SDKMgr.Instance:LoginByType(kind) end)
    end)
end
