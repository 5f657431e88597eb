-- What a player is and looks like. Jobs: 1 warrior, 2 archer, 3 mage, 4 blade, who holds a weapon in each hand.

-- The model of everything that stands in the world; `kind`: 1 player, 2 monster, 3 boss, 4 villager, 5 mount, 6 thing,
-- 7 weapon, 8 wings, 9 what follows or surrounds a player.
t_model = {}
local function Model(id, kind, path, scale)
    scale = scale or 1
    t_model[id] = {id = id, type = kind, skl = path, sklui = path, skllogin = path,
                   scaleX = scale, scaleY = scale, scaleZ = scale, castShadow = 'body',
                   beHitPoint = 'E_Spine'}  -- over which its damage flies
end
-- The last figure of a player's body, armour and festival dress is the job.
for job, name in ipairs {'Warrior', 'Archer', 'Mage', 'Blade'} do
    Model(100 + job, 1, 'Models/' .. name)
    Model(110 + job, 1, 'Models/' .. name .. 'Armour')
    Model(120 + job, 1, 'Models/' .. name .. 'Festival')
end
Model(151, 7, 'Models/Sword')
Model(152, 7, 'Models/Bow')
Model(153, 7, 'Models/Staff')
Model(154, 7, 'Models/Blades')
Model(155, 7, 'Models/Fang')
Model(156, 7, 'Models/StarSword')
Model(157, 7, 'Models/StarBow')
Model(158, 7, 'Models/StarStaff')
Model(159, 7, 'Models/StarBlades')
Model(161, 8, 'Models/LeafWings')
Model(162, 8, 'Models/HeronWings')
Model(171, 9, 'Models/MagicGourd')
Model(172, 9, 'Models/MagicFan')
Model(181, 9, 'Models/Formation')
Model(182, 9, 'Models/FormationFire')
Model(191, 9, 'Effect/lord/Aura')
Model(201, 2, 'Models/GreyWolf')
Model(202, 2, 'Models/Golem', 0.9)
Model(203, 3, 'Models/DireWolf', 2.2)
Model(204, 2, 'Models/Witch', 0.9)
Model(205, 2, 'Models/Fox')
Model(206, 2, 'Models/Monster', 0.8)
Model(207, 3, 'Models/Chieftain', 1.5)
Model(208, 2, 'Models/Sheep')
Model(209, 1, 'Models/FoxShape') -- of players
-- Of bosses, beside their health.
t_model[203].head_icon, t_model[207].head_icon = 'ItemIco:tooth', 'ItemIco:sword'
Model(301, 4, 'Models/Villager')
Model(302, 4, 'Models/Elder')
Model(303, 4, 'Models/Smith')
Model(304, 4, 'Models/Merchant')
Model(305, 4, 'Models/Guard')
Model(401, 6, 'Models/Rock', 0.4)
Model(402, 6, 'Models/Solid/Moonleaf')
Model(403, 6, 'Models/Solid/Crystal')
Model(404, 6, 'Models/Portal')
Model(405, 6, 'Models/Solid/Chest')
Model(406, 6, 'Models/Cart')
Model(501, 5, 'Models/Horse')
Model(502, 5, 'Models/WhiteHorse')
Model(503, 5, 'Models/Stag')
-- In panels they stand at an angle, and rear when they are chosen.
for mount = 501, 503 do t_model[mount].rotateY, t_model[mount].san_born = 50, 'enter001' end

t_playerinfo = {
    [1] = {id = 1, name = 'Warrior', model = 101, dress = 5101, arm = 5201, speed = 5.5, hp = 320, atk = 28},
    [2] = {id = 2, name = 'Archer', model = 102, dress = 5102, arm = 5202, speed = 6, hp = 240, atk = 34},
    [3] = {id = 3, name = 'Mage', model = 103, dress = 5103, arm = 5203, speed = 5.5, hp = 210, atk = 40},
    [4] = {id = 4, name = 'Blade', model = 104, dress = 5104, arm = 5204, speed = 6, hp = 260, atk = 32},
}
-- Known from the start, beside the partner's.
for job, skills in ipairs {'1001,1002', '2001,2002', '3001,3002', '1001,1002'} do
    t_playerinfo[job].skills = skills .. ',1011,1012'
end

-- Strollers whom only the client knows. Of several numbers one is drawn.
t_robot = {
    [0] = {name = 'Lin', job = 1, modelID = '101#111', weaponID = '151', wingID = '1#2', magicID = '1', magicStar = 0},
    [1] = {name = 'Su', job = 2, modelID = '102#112', weaponID = '152', wingID = '1#2', magicID = '1', magicStar = 0},
    [2] = {name = 'Bai', job = 3, modelID = '103#113', weaponID = '153', wingID = '1#2', magicID = '1', magicStar = 0},
    [3] = {name = 'Yan', job = 4, modelID = '104', weaponID = '154', wingID = '1#2', magicID = '1', magicStar = 0},
}

t_levelup = {}
for level = 1, 60 do
    t_levelup[level] = {id = level, exp = 80 * level * level, atk = 2 * (level - 1), def = 2 * (level - 1)}
end

-- How much harder each level is to hurt in the arena.
for _, row in pairs(t_levelup) do row.lv_pvesubdamage = 20 end

-- Who wears wing 1 has the row 1001.
t_wing = {
    [1001] = {id = 1001, name = 'Leaf wings', modelID = 161},
    [1002] = {id = 1002, name = 'Heron wings', modelID = 162},
}
t_wingskin = {}
-- Worn over the equipment. The last figure of an id tells what it is: 1 a weapon, 2 clothes, 3 wings.
t_fashion = {[2] = {id = 2, name = 'Festival robe', vmesh1 = 121, vmesh2 = 122, vmesh3 = 123, vmesh4 = 124}}
-- What roles grow in, step by step: from which `level` on, for how much `gold`, and what each step adds to attack and
-- defence. Special weapons have their steps for each job, at 100 times its number.
t_shenbing = {}
for job, model in ipairs {156, 157, 158, 159} do
    for step, row in ipairs {{1, 40, 4}, {2, 80, 4}, {3, 140, 5}, {4, 220, 6}, {5, 320, 7}} do
        local id = 100 * job + step
        t_shenbing[id] = {id = id, model = model, level = row[1], gold = row[2], atk = row[3]}
    end
end
t_shenbingskin = {}
t_shield = {}  -- the capes
for step, row in ipairs {{1, 30, 5}, {2, 60, 5}, {3, 110, 6}, {4, 170, 7}, {5, 250, 8}} do
    t_shield[step] = {id = step, level = row[1], gold = row[2], def = row[3]}
end
t_footprint = {
    [1] = {id = 1, name = 'Dust', modelID = 0, effect = 'Models/Effects/Footprint', trail_Effect = 'Models/Effects/Trail'},
}
-- What follows a player, surrounds the feet or shines behind the head.
t_spirit = {[1] = {id = 1, name = 'Jade gourd', model = 171}}
t_spiritskin = {}
t_zhenfa = {
    [1] = {id = 1, name = 'Circle of stars', ui_show_sen = 181},
    [2] = {id = 2, name = 'Circle of embers', ui_show_sen = 182},
}
t_minglun = {[1] = {id = 1, name = 'Aura of dawn', model = 191}}
t_equiplord = {[1] = {id = 1, name = 'Halo', show_asset_path = 'Effect/lord/Halo'}}
-- The official ranks, which take `vitality` in place of gold.
t_guanzhi = {
    [1] = {id = 1, title_name = 'Newcomer', quality = 0, level = 1, next_id = 2},
    [2] = {id = 2, title_name = 'Clerk', quality = 1, level = 1, vitality = 20, atk = 2, def = 2, next_id = 3},
    [3] = {id = 3, title_name = 'Veteran', quality = 1, level = 2, vitality = 30, atk = 2, def = 2, next_id = 4},
    [4] = {id = 4, title_name = 'Village elder', quality = 2, level = 3, vitality = 40, atk = 3, def = 3, next_id = 5},
    [5] = {id = 5, title_name = 'Magistrate', quality = 2, level = 4, vitality = 50, atk = 3, def = 3, next_id = 6},
    [6] = {id = 6, title_name = 'Governor', quality = 3, level = 5, vitality = 60, atk = 4, def = 4, next_id = 0},
}
-- The day's tasks: how many monsters, 0 any, and what that brings. At most ten.
t_huoyue = {
    [1] = {id = 1, monster = 0, count = 5, vitality = 20, gold = 15},
    [2] = {id = 2, monster = 0, count = 25, vitality = 40, gold = 40},
    [3] = {id = 3, monster = 10001, count = 5, vitality = 20, gold = 15},
    [4] = {id = 4, monster = 10002, count = 5, vitality = 30, gold = 25},
    [5] = {id = 5, monster = 10005, count = 1, vitality = 50, gold = 60},
    [6] = {id = 6, monster = 10006, count = 1, vitality = 50, gold = 60},
}
-- Schools of inner power, and how many nodes each has: a node is a step.
t_neigong = {
    [1] = {id = 1, name = 'Still water', nodes = 5, level = 1, gold = 25, atk = 1, def = 1},
    [2] = {id = 2, name = 'Rising flame', nodes = 5, level = 3, gold = 50, atk = 2, def = 2},
}
-- Magic keys follow who wears them and cast their skill at times; every ten stars they change their looks.
t_magickey = {
    [6001] = {id = 6001, name = 'Jade gourd', nameIcon = 'gourd', baseSkillID = 5001, model = 171, model1 = 171,
              model2 = 171, scale = 1, price = 60},
    [6002] = {id = 6002, name = 'Fan of embers', nameIcon = 'fire', baseSkillID = 5001, model = 172, model1 = 172,
              model2 = 172, scale = 1, price = 60},
}
-- What each star of a key gives, whichever key it is. The first comes with the key.
t_keystar = {}
for star = 1, 20 do t_keystar[star] = {id = star, level = 1, gold = 20, atk = 1} end
-- Notices name a school of inner power by `Name`.
for _, row in pairs(t_neigong) do row.Name = row.name end
-- What the role has besides, and wears one of each kind: `look` is the server's number for the change, `value` what it
-- then is. `size` and `y`: how large and how high its model stands on the shelf.
t_treasure = {
    [1] = {id = 1, name = 'Jade gourd', words = 'Floats beside you wherever you go.', level = 1, look = 30, value = 1,
           column = 'FaBao', model = 171, size = 2.4, y = -2.3},
    [2] = {id = 2, name = 'Heron wings', words = 'Carry who runs for long.', level = 1, look = 19, value = 2,
           column = 'Wing', model = 162, size = 0.75, y = 1.1},
    [3] = {id = 3, name = 'Circle of embers', words = 'Glows around your feet.', level = 2, look = 47, value = 2,
           column = 'ZhenFa', model = 182, size = 0.7, y = 0.5},
    [4] = {id = 4, name = 'Aura of dawn', words = 'Shines around your body.', level = 3, look = 42, value = 1,
           column = 'MinglunID', model = 191, size = 0.85, y = 0.1},
}
t_title = {
    [1] = {id = 1, name = 'Newcomer', icon = 'ItemIco:leaf'},
    [2] = {id = 2, name = 'Wolf hunter', icon = 'ItemIco:fang', effect = 'Effect/ui/uf_zhanli'},
}

t_horse = {
    [1] = {id = 1, name = 'Brown horse', sound = 200006, speed = 8, consume_item = {1004, 3},
           model1 = 501, model2 = 501, model3 = 501, model4 = 501, modelui3 = 501},
    [2] = {id = 2, name = 'Stag', sound = 200006, speed = 8, consume_item = {1004, 9},
           model1 = 503, model2 = 503, model3 = 503, model4 = 503, modelui3 = 503},
}
t_horseskin = {
    [101] = {id = 101, name = 'White horse', sound = 200006,
             model1 = 502, model2 = 502, model3 = 502, model4 = 502, modelui3 = 502},
}
-- Size of the shadow by the model that casts it; 0 for all others.
t_shadow = {[0] = {id = 0, size = 4.8}}
for _, mount in ipairs {501, 502, 503} do t_shadow[mount] = {id = mount, size = 7} end

-- Heroes follow a player as pets. From quality 4 on they are seen where their player isn't.
t_hero = {
    [1] = {id = 1, name = 'Little fox', model = 205, quality_level = 2},
    [2] = {id = 2, name = 'Mountain sheep', model = 208, quality_level = 4},
}
t_heroeffect = {[4] = {id = 4, effect = 'Effect/common/fx_select'}}
-- What pets say now and then.
t_herotalk = {
    [1] = {id = 1, words = 'I smell wolves.'},
    [2] = {id = 2, words = 'Wait for me!'},
    [3] = {id = 3, words = 'Is there something to eat?'},
}

-- Changes of profession. Skills have looks for each level: `transfer_skilleffect` of t_skillaction.
t_transfer = {[1] = {id = 1, name = 'Veteran', level = 1}, [2] = {id = 2, name = 'Champion', level = 2}}

-- Other shapes of players. `scale_hb` is how large their weapon is meanwhile.
t_change = {[1] = {id = 1, name = 'Fox', model_id = 209, scale = 1.4, scale_hb = 0}}
