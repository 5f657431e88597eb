-- The models of the game's features. The client calls DoUpdate once a frame.
ModelManager = {updates = {}}

-- `update` is called each frame from now on.
function ModelManager:AddUpdate(update) self.updates[#self.updates + 1] = update end

function ModelManager:DoUpdate()
    for _, update in ipairs(self.updates) do update() end
end
