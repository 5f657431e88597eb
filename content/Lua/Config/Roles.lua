-- What a player is and looks like. Jobs: 1 warrior, 2 archer, 3 mage.

-- The model of everything that stands in the world; `kind`: 1 player, 2 monster, 3 boss, 4 villager, 5 mount, 6 thing.
t_model = {}
local function Model(id, kind, path, scale)
    t_model[id] = {id = id, type = kind, skl = path, sklui = path, skllogin = path,
                   scaleX = scale, scaleY = scale, scaleZ = scale}
end
Model(101, 1, 'Models/Hero', 1)
Model(102, 1, 'Models/Hero', 1)
Model(103, 1, 'Models/Hero', 1)
Model(201, 2, 'Models/Monster', 0.6)
Model(202, 2, 'Models/Monster', 0.8)
Model(203, 3, 'Models/Monster', 1.6)
Model(205, 2, 'Models/Monster', 0.3)
Model(301, 4, 'Models/Villager', 1)
Model(401, 6, 'Models/Rock', 0.4)
Model(501, 5, 'Models/Horse', 1)

t_playerinfo = {
    [1] = {id = 1, name = 'Warrior', model = 101, dress = 5101, arm = 5201, speed = 5.5, hp = 320, atk = 28},
    [2] = {id = 2, name = 'Archer', model = 102, dress = 5102, arm = 5202, speed = 6, hp = 240, atk = 34},
    [3] = {id = 3, name = 'Mage', model = 103, dress = 5103, arm = 5203, speed = 5.5, hp = 210, atk = 40},
}

t_levelup = {}
for level = 1, 60 do t_levelup[level] = {id = level, exp = 80 * level * level + 120 * level} end

t_wing = {[1001] = {id = 1001, name = 'Leaf wings', modelID = 0}}
t_wingskin = {}
t_fashion = {[1] = {id = 1, name = 'Festival robe', vmesh1 = 101, vmesh2 = 102, vmesh3 = 103}}
t_shenbing = {}
t_shenbingskin = {}
t_shield = {}
t_footprint = {[1] = {id = 1, name = 'Dust', modelID = 0}}
t_title = {[1] = {id = 1, name = 'Newcomer'}, [2] = {id = 2, name = 'Wolf hunter'}}

t_horse = {
    [1] = {id = 1, name = 'Brown horse', sound = 0, speed = 8,
           model1 = 501, model2 = 501, model3 = 501, modelui3 = 501},
}
t_horseskin = {[101] = {id = 101, name = 'White horse', model1 = 501, model2 = 501, model3 = 501, modelui3 = 501}}
t_shadow = {}

t_hero = {}
t_heroeffect = {}
t_herotalk = {}
