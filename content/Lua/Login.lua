-- The way from the login scene into the world, and back into it when the link was lost.
local core, Events = Orvex.CoreEntry, Orvex.GameEvent
local reconnectTries, reconnectPause = 5, 3  -- seconds

Login = {role = nil}

local server, account, tell, picksRole

-- Fixed fields of messages come with the zeros behind their text.
local function Text(field) return field:match('^[^\0]*') end

local function Log(text) Orvex.LogMgr.Log(text) end

-- `call` gets the event's record, and the event itself.
local function On(event, call)
    core.gEventMgr:AddListener(event, function(_, event) call(event and event.msgParameter, event) end, false)
end

local onLink  -- what follows the connect that was begun
local retry   -- the wait for the next one, or for what the server says to this one
local notice  -- the wait until the player is told once more that the link is lost

local function StopTelling()
    if notice then notice:Kill(false) end
end

local function StopTrying()
    onLink = nil
    if retry then retry:Kill(false) end
    StopTelling()
end

local function OnConnect(isUp)
    local call = onLink
    onLink = nil
    if call then call(isUp) end
end

-- `onUp` gets true once the link is there, false when it can't be made. Earlier tries end: they would cut this link.
local function Connect(onUp)
    StopTrying()
    onLink = onUp
    Orvex.NetLogicGame.Instance:connectGame(server.ip, server.port)
    core.netMgr:bindConnect(OnConnect)
end

-- From the start of a login, or from the choice of a role on, until the first map loads or it has failed.
local isLoggingIn = false
local reason           -- why the player is back at the login
local answerTime = 15  -- seconds
local answer           -- the wait for it
local patience = 25    -- seconds for a server to which the player was on the way

local function StopWaiting()
    if answer then answer:Kill(false) end
end

local function Fail(text)
    if not isLoggingIn then return end
    isLoggingIn = false
    reason = text
    StopWaiting()
    core.netMgr:forceClose()
    local panels = Orvex.MainPanelMgr.Instance
    if panels:IsOpen('UILuaEnter') then panels:Close('UILuaEnter') end  -- it would cover what is told
    tell(text, true)
end
local function FailUnanswered() Fail(Common.GetDoc(10002)) end
local function Wait()
    StopWaiting()
    answer = Tween.Wait(answerTime):OnDone(FailUnanswered)
end
local function Refuse(result) Fail(Common.GetDoc(10003, tostring(result))) end

-- `onStatus` gets the lines to show, and whether that was the end of it. Unless the player is to pick a role, the way
-- into the world needs no hand: a new account gets a role under its own name.
function Login.Start(chosen, name, onStatus, isAsked)
    server, account, picksRole = chosen, name, isAsked
    tell = function(text, isOver)
        if isOver then Travel.Forget() end
        onStatus(text, isOver)
    end
    tell(Common.GetDoc(10001), false)
    isLoggingIn, reason = true, nil
    Connect(function(isUp)
        if not isUp then return FailUnanswered() end
        Wait()
        local Ask = Account.Tell
        Orvex.NetLogicGame.Instance:SendReqcLogin(account, Ask 'TP_PLATFORM', '', server.id, os.time(), 1, Ask 'TP_EXT',
                                                  Ask 'TP_SIGN', '', '', Ask 'TP_CHANNEL', '', Ask 'TP_TOKEN')
    end)
end

On(Events.GE_CONNECT_CLOSE, FailUnanswered)
On(Events.GE_CONNECT_IOError, FailUnanswered)
On(Events.GE_SC_ENTER_SCENE, StopWaiting)
On(Events.GE_BEGIN_LOADSCENE, function() isLoggingIn = false end)

-- What the login panel says first, and what it offers: the server and account of the last try, if there was one.
function Login.Reason() return reason or '' end
function Login.Last() return server, account end
On(Events.GE_BEGIN_LOADSCENE_LOGIN, function()
    StopTrying()
    if server and not core.netMgr:IsNetConnectted() then reason = reason or Common.GetDoc(10002) end
    core.netMgr:forceClose()  -- the others would go on seeing the player
end)

local roles = Orvex.RoleMgr.Instance

On(Events.GE_LOGIN_MSG, function(_, event)
    if event and not roles.IsLogin then Refuse(event.intParameter) end
end)

-- The account's roles: id, name, job and level, and its looks as the server has them.
function Login.Roles()
    local all = {}
    for i = 0, roles.RoleNum - 1 do
        local role = roles:GetRoleInfo(i)
        all[i + 1] = {id = role.ID, name = Text(role.Name), job = role.Job, level = role.Level, looks = role}
    end
    return all
end

-- Into the world, with one of these.
function Login.Enter(role)
    Login.role, roles.RoleID = role, role.id
    Wait()
    Panel.Open('UILuaEnter')
end

-- Makes one more.
function Login.Create(name, job)
    Wait()
    roles:SendReqCreateRole(name, job, 0, '', '')
end
On(Events.GE_SC_CREATE_ROLE, StopWaiting)

-- The last one played, or the newest.
local function EnterAgain() Login.Enter(Login.Roles()[roles.SelectIndex + 1] or Login.Roles()[1]) end

-- The login panel is gone by then.
local function TellPicker(text, isOver)
    Log(text)
    if not isOver then return end
    Common.ShowTipSinginDlg(Common.GetDoc(1), text, function() core.netMgr.Reconnect:RequestToLogin() end)
end

-- The player picks a role, also after leaving the game.
On(Events.GE_BEGIN_LOADSCENE_CREATE_ROLE, function()
    StopWaiting()  -- choosing takes as long as the player likes
    isLoggingIn, tell = true, TellPicker
end)

-- With the same account, after the player has left the game.
function Login.Again() Login.Start(server, account, TellPicker) end

local isFirst = false
On(Events.GE_SC_ROLE_INFO, function()
    if picksRole then return Orvex.MapMgr.Instance:EnterRoleSelectScene() end
    if roles.RoleNum > 0 then return EnterAgain() end
    isFirst = true
    roles:SendReqCreateRole(account, 1, 0, '', '')
end)

On(Events.GE_SC_CREATE_ROLE, function(role)
    if not role or not isFirst then return end  -- else the player made it
    isFirst = false
    local nameIsTaken = 2  -- the player finds another one
    if role.Result == nameIsTaken then return Orvex.MapMgr.Instance:EnterRoleSelectScene() end
    if role.Result ~= 0 then return Fail(Common.GetDoc(10051, tostring(role.Result))) end
    EnterAgain()
end)

On(Events.GE_SC_ENTER_GAME, function(_, event)
    if not event then return end
    Log('Game entered: result ' .. event.intParameter)
    if event.intParameter == 0 then return end
    Orvex.MainPanelMgr.Instance:Close('UILuaEnter')
    if isLoggingIn then return Refuse(event.intParameter) end
    Common.ShowTips(Common.GetDoc(10003, tostring(event.intParameter)))
end)

-- Once a login.
local isGreeted
On(Events.GE_BEGIN_LOADSCENE_LOGIN, function() isGreeted = false end)
On(Events.GE_LOADSCENE_FINISH, function()
    if not isGreeted then Common.ShowTips(Common.Phrase(10004, {Login.role.name})) end
    isGreeted = true
end)

-- Once a run that is asked to do so.
local wantsTour = Orvex.Program.tour
On(Events.GE_INIT_DATA_LOAD, function()
    if wantsTour then Tour.Start() end
    wantsTour = false
end)
On(Events.GE_SC_LEAVE_GAME, function() Log('Game left') end)

-- Once a run, too, when the player stands in the first map.
local show = Orvex.Program.ReadShow()
On(Events.GE_LOADSCENE_FINISH, function()
    if show ~= '' then Show.Play(show) end
    show = ''
end)

-- A server that hangs takes new links, too, but answers nothing.
local function LeaveUnanswered()
    if #core.netMgr.HearBeatDelay > 0 then return end
    core.netMgr:forceClose()
    core.netMgr.Reconnect:RequestToLogin()
end

-- A line as long as the world stands still. The player can leave meanwhile.
local function TellLost()
    Common.ShowTips(Common.GetDoc(10765))
    notice = Tween.Wait(2):OnDone(TellLost)
end

-- The link was lost in the world. Once it is up again the client itself asks the server to go on where it ended.
local function Reconnect(triesLeft)
    Connect(function(isUp)
        if isUp then
            StopTelling()
            retry = Tween.Wait(patience):OnDone(LeaveUnanswered)
        elseif triesLeft == 0 then
            core.netMgr.Reconnect:RequestToLogin()
        else
            retry = Tween.Wait(reconnectPause):OnDone(function() Reconnect(triesLeft - 1) end)
        end
    end)
    TellLost()
end
-- It comes once more when the map has loaded that was loading then.
On(Events.GE_ReconnectEvent, function()
    if isLoggingIn then return FailUnanswered() end  -- nobody is in the game yet
    if server and not core.netMgr:IsNetConnectted() then Reconnect(reconnectTries) end
end)

-- To a server for several worlds and back. Each side knows the player by the cookie of the last login.
local isMoving = false

function Login.GoToCrossServer(host, port)
    StopTrying()
    isMoving = true
    Orvex.NetLogicGame.Instance:ConnectCross(host, port)
    retry = Tween.Wait(patience):OnDone(function()
        if isMoving then Login.GoHome() end
    end)
end

function Login.GoHome()
    StopTrying()
    isMoving = true
    local hub = Orvex.NetLogicGame.Instance
    onLink = function(isUp)
        hub.IsCrossLinking = false
        if not isUp then Reconnect(reconnectTries) end
    end
    hub:ConnectBackByCrossEnd(server.ip, server.port)
    hub:AddConnectCB()
    core.netMgr:bindConnect(OnConnect)
end

On(Events.GE_CC_CrossConnect, function()
    if isMoving then core.netMgr.Reconnect:ReqReconnect() end
    isMoving = false
end)
