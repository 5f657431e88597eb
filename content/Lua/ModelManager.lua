-- The models of the game's features. The client calls DoUpdate once a frame.
ModelManager = {updates = {}}

-- `iOpenServTime`: since when the server is open, in Unix seconds.
ModelManager.AuxModel = {iOpenServTime = 1767225600}

-- `update` is called each frame from now on.
function ModelManager:AddUpdate(update) self.updates[#self.updates + 1] = update end

function ModelManager:DoUpdate()
    for _, update in ipairs(self.updates) do update() end
end
