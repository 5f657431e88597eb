-- The player picks a server and says who logs in. Injected: list, line, account, enter, status.
local Events = Orvex.GameEvent
local chosen
local buttons = {}

local function Show(text) status:GetComponent('Text').text = text end

local function Choose(server)
    chosen = server
    for id, button in pairs(buttons) do
        local alpha = id == server.id and 1 or 0.55
        button:GetComponent('Image').color = {r = 1, g = 1, b = 1, a = alpha}
    end
end

local function Enter()
    local name = account:GetComponent('InputField').text:match('^%s*(.-)%s*$')
    local button = enter:GetComponent('Button')
    if not chosen or not button.enabled then return end
    if name == '' then return Pointers.Select(account) end
    button.enabled = false
    Login.Start(chosen, name, function(text, isOver)
        Show(text)
        if isOver then button.enabled = true end
    end)
end

local function FillList()
    if not self:IsShown() then return end
    local best
    for _, server in ipairs(Orvex.ServerList.Instance.ServersList) do
        if server.show and server.advice then best = best or server end
        if server.show and not buttons[server.id] then
            local button = SceneObject.Instantiate(line, list.node)
            button:SetActive(true)
            button.node:Find('Label').object:GetComponent('Text').text = server.name
            button:GetComponent('Button').onClick:AddListener(function() Choose(server) end)
            buttons[server.id] = button
        end
    end
    if best then Choose(best) end
    if Orvex.Program.account ~= '' then Enter() end
end

function Awake()
    account:GetComponent('InputField').text = Orvex.Program.account
    account:GetComponent('InputField').onSubmit:AddListener(Enter)
    enter:GetComponent('Button').onClick:AddListener(Enter)
    Orvex.CoreEntry.gEventMgr:AddListener(Events.GE_SERVERLIST_FINISH, FillList, false)
end

function OnShow()
    Orvex.MapMgr.Instance.IsLoading = false
    enter:GetComponent('Button').enabled = true
    Show('')
    Orvex.ServerList.Instance:LoadServerList('')
end

function OnDestroy() Orvex.CoreEntry.gEventMgr:RemoveListener(Events.GE_SERVERLIST_FINISH, FillList) end
