-- What a guest risks, and the way out: a linked account. Injected: google, facebook.
function Awake()
    for kind, button in ipairs {google, facebook} do
        Panel.Click(button, nil, function() Orvex.SDKMgr.Instance:Link(kind) end)
    end
    Panel.Hear(self, 'GE_THIRDPARTY_BINDACCOUNT', function() self:Close() end)
end
