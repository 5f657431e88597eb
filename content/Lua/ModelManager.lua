-- The models of the game's features. The client calls DoUpdate once a frame.
ModelManager = {updates = {}}

-- `iOpenServTime`: since when the server is open, in Unix seconds.
ModelManager.AuxModel = {iOpenServTime = 1767225600}

-- `update` is called each frame from now on.
function ModelManager:AddUpdate(update) self.updates[#self.updates + 1] = update end

-- The client calls these once its messages can be heard, once a role's data has come, and when the role leaves. Each
-- model may have functions of the same names. `InitPlayerData`, which asks the server, is called again with each new link.
for _, name in ipairs {'RegisterNetMsg', 'InitPlayerData', 'Reset'} do
    ModelManager[name] = function(self)
        for _, model in pairs(self) do
            if type(model) == 'table' and model[name] then model[name](model) end
        end
    end
end

function ModelManager:DoUpdate()
    for _, update in ipairs(self.updates) do update() end
end

-- What the bars over heads ask for: the title that the player wears, and the name of somebody's pet with its stars.
ModelManager.HeroTitleModel = {IDWear = 0}
function ModelManager.HeroTitleModel:Reset() self.IDWear = 0 end
Common.Hear('GE_CC_ChangeHeroTitle', function(event)
    local ownPlayer = 1
    if not event or event.objParameter.ActorType ~= ownPlayer then return end
    ModelManager.HeroTitleModel.IDWear = event.intParameter
end)

ModelManager.HeroModel = {}
function ModelManager.HeroModel.GetHeroDesc(id, stars, master)
    local name = Common.GetDoc(1413):gsub('{(%d)}', {['0'] = t_hero[id].name, ['1'] = master})
    return stars > 0 and name .. ' +' .. stars or name
end

-- What the role gains is told to the player. At its login nothing is known of before.
Common.Hear('GE_PLAYER_EXP', function(before)
    if not before or before.intParameter == 0 then return end
    local role, level = Orvex.PlayerData.Instance.BaseAttr, before.intParameter
    local exp, most = role.Exp - before.longParameter, 2 ^ 31 - 1
    for passed = level, math.min(role.Level - 1, #t_levelup) do exp = exp + t_levelup[passed].exp end
    Common.Raise('GE_TYPE_EXP', {intParameter = math.min(exp, most),
                                 intParameter1 = math.floor(role.WorldLevelExpAdd * 100 + 0.5)})
end)
