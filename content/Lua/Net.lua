-- Messages of the server that no native code handles.
Net = {handlers = {}}

-- `handler` gets the body's reader whenever the message comes.
function Net:Listen(id, handler) self.handlers[id] = handler end

function Net:OnDispatchMsg(id, reader)
    local handler = self.handlers[id]
    if handler then handler(reader) end
end

-- From the first message that can't be sent until there is a new link.
Net.isBroken = false

-- In the world it is made anew at once: the heartbeat would notice only after half a minute.
Common.Hear('GE_CONNECT_IOError', function()
    Net.isBroken = true
    if Orvex.MapMgr.Instance.CurMapType <= Orvex.MapMgr.Map_Login then return end
    local net = Orvex.CoreEntry.netMgr
    net:forceClose()
    net.Reconnect:StartReconnect()
end)

-- Called once the client knows its own messages, at each connect.
function Net:OnRegisterMsgType() self.isBroken = false end
