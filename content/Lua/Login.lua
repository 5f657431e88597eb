-- The way from the login scene into the world, and back into it when the link was lost.
local Ids, Events = Orvex.NetMsgDef, Orvex.GameEvent
local reconnectTries, reconnectPause = 5, 3  -- seconds

Login = {role = nil}

local server, account, tell
local handlers = {}

-- Fixed fields of messages come with the zeros behind their text.
local function Text(field) return field:match('^[^\0]*') end

local onLink

-- One function for all connects: a failed one leaves it bound, and the next binds it again.
local function OnConnect(isUp)
    if isUp then
        local net = Orvex.CoreEntry.netMgr
        net.Reconnect:BindConnect()
        net.Reconnect:RegisterNetMsg()
        for id, handler in pairs(handlers) do net:bindMsgHandler(id, handler) end
        Orvex.NetMgr.HeartTick = true
    end
    onLink(isUp)
end

-- `onUp` gets true once the link is there, false when it can't be made.
local function Connect(onUp)
    onLink = onUp
    local net = Orvex.CoreEntry.netMgr
    net:connect(Orvex.NetMgr.game, server.ip, server.port)
    net:bindConnect(OnConnect)
end

-- `onStatus` gets the lines to show, and whether that was the end of it.
function Login.Start(chosen, name, onStatus)
    server, account, tell = chosen, name, onStatus
    tell(Common.GetDoc(10001), false)
    Connect(function(isUp)
        if not isUp then return tell(Common.GetDoc(10002), true) end
        local request = Orvex.MsgData_cLogin()
        request.Account = account
        request.ServerID = server.id
        request.ClientTime = os.time()
        Orvex.CoreEntry.netMgr:send(Ids.C_LOGIN, request)
    end)
end

handlers[Ids.S_LOGIN] = function(reply)
    local roles = Orvex.RoleMgr.Instance
    roles.IsLogin = reply.ResultCode == 0 or reply.ResultCode == -1  -- a new account
    if not roles.IsLogin then return tell(Common.GetDoc(10003, tostring(reply.ResultCode)), true) end
    roles.AccountIDBytes = reply.Account
    roles.ServerId = reply.ServerID
    Login.accountGuid = reply.AccountGUID
end

handlers[Ids.S_COOKIE_UPDATE] = function(update) Orvex.RoleMgr.Instance.Cookie = update.Cookie end

local function Enter(role)
    Login.role = {id = role.ID, name = Text(role.Name)}
    local request = Orvex.MsgData_cEnterGame()
    request.Account = account
    request.ServerID = server.id
    request.LoginType = 1
    request.SelectedRole = role.ID
    request.AccountGUID = Login.accountGuid
    Orvex.CoreEntry.netMgr:send(Ids.C_ENTERGAME, request)
end

-- A player without a role gets one under the account's name.
handlers[Ids.S_ROLEINFO] = function(list)
    if #list.Roles > 0 then return Enter(list.Roles[1]) end
    local request = Orvex.MsgData_cCreateRole()
    request.RoleName = account
    request.Job = 1
    request.AccountGUID = Login.accountGuid
    Orvex.CoreEntry.netMgr:send(Ids.C_CREATEROLE, request)
end

handlers[Ids.S_CREATEROLE] = function(role)
    if role.Result ~= 0 then return tell(Common.GetDoc(10003, tostring(role.Result)), true) end
    Enter(role)
end

handlers[Ids.S_ENTERSCENE] = function(scene)
    local maps = Orvex.MapMgr.Instance
    maps.CurMapType = Orvex.MapMgr.Map_Common
    maps.IsLoading = false
    Orvex.CoreEntry.gResLoader:LoadLevel('Scene/allMap/Field', 8)
    Common.ShowTips(Common.GetDoc(10004, Login.role.name))
end

-- The link was lost in the world. Once it is up again the client itself asks the server to go on where it ended.
local function Reconnect(triesLeft)
    Connect(function(isUp)
        if isUp then return end
        if triesLeft == 0 then return Orvex.CoreEntry.netMgr.Reconnect:onBtnGotoLogin() end
        Tween.Wait(reconnectPause):OnDone(function() Reconnect(triesLeft - 1) end)
    end)
end

Orvex.CoreEntry.gEventMgr:AddListener(Events.GE_ReconnectEvent, function()
    if server then Reconnect(reconnectTries) end
end, false)
