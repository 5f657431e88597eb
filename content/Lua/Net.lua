-- Messages of the server that no native code handles.
Net = {handlers = {}}

-- `handler` gets the body's reader whenever the message comes.
function Net:Listen(id, handler) self.handlers[id] = handler end

function Net:OnDispatchMsg(id, reader)
    local handler = self.handlers[id]
    if handler then handler(reader) end
end

-- Called once the client knows its own messages, at each connect.
function Net:OnRegisterMsgType() end
