-- The player picks a server and says who logs in, or logs in through the publisher's service. Injected: list, account,
-- member, leave, enter, status.
local service = Orvex.SDKMgr.Instance
local hasService, visitor = service.HasService, Orvex.Program.account
local chosen, fill

local function Busy(isBusy)
    for _, button in ipairs {enter, leave} do Panel.Enable(button, nil, not isBusy) end
end

local function Tell(text, isOver)
    Panel.Text(status, nil, text)
    if isOver then Busy(false) end
end

local function IsKnown() return not hasService or service:IsSDKLogin() end

local function Enter()
    if not IsKnown() then return Account.Enter() end
    local name = hasService and Account.Tell 'TP_UID' or
                 account:GetComponent('InputField').text:match('^%s*(.-)%s*$')
    if not chosen or not enter:GetComponent('Button').enabled then return end
    if name == '' then return Pointers.Select(account) end
    Busy(true)
    Login.Start(chosen, name, Tell, visitor == '')
end

local function EnterVisitor()
    if visitor ~= '' and chosen and IsKnown() then Enter() end
end

local function ShowMember()
    local isIn = service:IsSDKLogin()
    leave:SetActive(isIn)
    if not hasService then return end
    Panel.Text(member, nil, isIn and Common.GetDoc(10608, Account.Name(service:GetLoginType())) or '')
    Panel.Text(enter, 'Label', Common.GetDoc(isIn and 10006 or 10606))
    EnterVisitor()
end

local function FillList()
    if not self.IsShown then return end
    local servers, best, last = {}, nil, Login.Last()
    for _, server in ipairs(Orvex.ServerList.Instance.ServersList) do
        if server.show then servers[#servers + 1] = server end
        if server.show and server.advice then best = best or #servers end
        if server.show and last and server.id == last.id then best = #servers end
    end
    fill(servers, best or 1)
    EnterVisitor()
end

function Awake()
    fill = Panel.List(list, function(row, server) Panel.Text(row, 'Label', Translate.Word(server.name)) end, '',
                      function(server) chosen = server end)
    account:SetActive(not hasService)
    account:GetComponent('InputField').text = select(2, Login.Last()) or visitor
    account:GetComponent('InputField').onSubmit:AddListener(Enter)
    Panel.Click(enter, nil, Enter)
    Panel.Click(leave, nil, function() service:Logout() end)
    Panel.Hear(self, 'GE_SERVERLIST_FINISH', FillList)
    Panel.Hear(self, 'GE_THIRDPARTY_LOGIN', ShowMember)
    Panel.Hear(self, 'GE_THIRDPARTY_LOGOUT', ShowMember)
end

function OnShow()
    Orvex.MapMgr.Instance.IsLoading = false
    Tell(Login.Reason(), true)
    ShowMember()
    if not IsKnown() then Account.Enter() end
    local settings = Orvex.UpSetting.Instance
    Orvex.ServerList.Instance:LoadServerList(
        (settings:GetStringValue('ServerUrl') or settings:GetStringValue('RootUrl') or '') .. 'ServerList.xml')
end
