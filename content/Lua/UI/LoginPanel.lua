-- The player picks a server and says who logs in. Injected: list, account, enter, status.
local chosen, fill

local function Tell(text, isOver)
    Panel.Text(status, nil, text)
    if isOver then Panel.Enable(enter, nil, true) end
end

local function Enter()
    local name = account:GetComponent('InputField').text:match('^%s*(.-)%s*$')
    if not chosen or not enter:GetComponent('Button').enabled then return end
    if name == '' then return Pointers.Select(account) end
    Panel.Enable(enter, nil, false)
    Login.Start(chosen, name, Tell, Orvex.Program.account == '')
end

local function FillList()
    if not self.IsShown then return end
    local servers, best = {}, nil
    for _, server in ipairs(Orvex.ServerList.Instance.ServersList) do
        if server.show then servers[#servers + 1] = server end
        if server.show and server.advice then best = best or #servers end
    end
    fill(servers, best or 1)
    if Orvex.Program.account ~= '' then Enter() end
end

function Awake()
    fill = Panel.List(list, function(row, server) Panel.Text(row, 'Label', server.name) end, '',
                      function(server) chosen = server end)
    account:GetComponent('InputField').text = Orvex.Program.account
    account:GetComponent('InputField').onSubmit:AddListener(Enter)
    Panel.Click(enter, nil, Enter)
    Panel.Hear(self, 'GE_SERVERLIST_FINISH', FillList)
end

function OnShow()
    Orvex.MapMgr.Instance.IsLoading = false
    Tell('', true)
    Orvex.ServerList.Instance:LoadServerList('')
end
