-- The page of the settings for the account and for messages to the device. Injected: page.
local service = Orvex.SDKMgr.Instance
local links, pushes = {'Google', 'Facebook'}, {'Server', 'Night', 'Local'}
local isShowing = false

local function Show()
    isShowing = true
    Panel.Text(page, 'Account/Value', Account.Name(service:GetLoginType()))
    for kind, name in ipairs(links) do
        local isLinked = service:IsLinked(kind)
        Panel.Text(page, name .. '/Value', isLinked and Common.GetDoc(10620) or '')
        Panel.Part(page, name .. '/Link'):SetActive(not isLinked)
    end
    for kind, name in ipairs(pushes) do
        Panel.Part(page, name .. '/Choice'):GetComponent('Toggle').isOn = service:GetPushState(kind)
    end
    isShowing = false
end

local function Logout()
    Common.ShowTipDlg(Common.GetDoc(1), Common.GetDoc(10615), function() service:Logout() end, nil, Common.GetDoc(2),
                      Common.GetDoc(3))
end

function Awake()
    for kind, name in ipairs(links) do
        Panel.Click(page, name .. '/Link', function() service:Link(kind) end)
    end
    for kind, name in ipairs(pushes) do
        Panel.Part(page, name .. '/Choice'):GetComponent('Toggle').onValueChanged:AddListener(function(isOn)
            if not isShowing then service:SetPushState(kind, isOn) end
        end)
    end
    local calls = {
        Logout = Logout,
        Delete = function() service:Delete() end,
        Terms = function() service:ShowTerms() end,
        Privacy = function() service:ShowPrivacy() end,
        Notice = function() service:ShowNotice() end,
        Help = function() service:ShowHelp() end,
        Refund = function() service:showRefund() end,
        Community = function() service:ShowNaverCafer() end,
    }
    for name, call in pairs(calls) do Panel.Click(page, name, call) end
    Panel.Hear(self, 'GE_THIRDPARTY_BINDACCOUNT', Show)
end

OnEnable = Show
