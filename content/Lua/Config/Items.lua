-- What can be carried and worn. Qualities run from 0, common, to 4.
t_item = {
    [1] = {id = 1, name = 'Gold', quality = 0, icon = 'coin'},
    [1001] = {id = 1001, name = 'Small potion', quality = 0, icon = 'potion', sell = 1, shop = 1, hp = 80, cd = 6000,
              groupcd = 1},
    [1002] = {id = 1002, name = 'Large potion', quality = 1, icon = 'flask', sell = 20, shop = 2, hp = 300, cd = 6000,
              groupcd = 1},
    [1003] = {id = 1003, name = 'Wolf tooth', quality = 0, icon = 'tooth', sell = 8},
    [1004] = {id = 1004, name = 'Moonleaf', quality = 1, icon = 'leaf', sell = 12},
    [1005] = {id = 1005, name = 'Feather of the heron', quality = 2, icon = 'feather', sell = 60, link_param = 1},
    -- Lets a piece of equipment join the set `use_param_1`.
    [1006] = {id = 1006, name = 'Seal of the hunters', quality = 1, icon = 'seal', sell = 30, use_param_1 = 1},
    [1007] = {id = 1007, name = 'Seal of the guards', quality = 1, icon = 'seal', sell = 30, use_param_1 = 2},
    [6001] = {id = 6001, name = 'Jade gourd', quality = 2, icon = 'gourd'},  -- a magic key
    [6002] = {id = 6002, name = 'Fan of embers', quality = 3, icon = 'fire'},  -- another
}

-- What the shops sell.
t_shop = {[1] = {id = 1, item = 1001, price = 1}, [2] = {id = 2, item = 1002, price = 45}}

-- `vmesh` and the job's number name the model. `pos` is the slot where a piece is worn.
t_equip = {
    [5101] = {id = 5101, name = 'Leather coat', quality = 0, pos = 2, job = 1, level = 1, def = 12, vmesh1 = 101},
    [5102] = {id = 5102, name = 'Hunting coat', quality = 0, pos = 2, job = 2, level = 1, def = 9, vmesh2 = 102},
    [5103] = {id = 5103, name = 'Linen robe', quality = 0, pos = 2, job = 3, level = 1, def = 7, vmesh3 = 103},
    [5104] = {id = 5104, name = 'Silk jacket', quality = 0, pos = 2, job = 4, level = 1, def = 8, vmesh4 = 104},
    [5111] = {id = 5111, name = 'Plate armour', quality = 2, icon = 'plate', pos = 2, level = 8, def = 38, vmesh1 = 111,
              vmesh2 = 112, vmesh3 = 113, vmesh4 = 114},
    [5112] = {id = 5112, name = 'Quilted armour', quality = 1, icon = 'quilt', pos = 2, level = 1, def = 16,
              vmesh1 = 111, vmesh2 = 112, vmesh3 = 113, vmesh4 = 114},
    [5201] = {id = 5201, name = 'Iron sword', quality = 0, pos = 0, job = 1, level = 1, atk = 10, vmesh1 = 151},
    [5202] = {id = 5202, name = 'Ash bow', quality = 0, pos = 0, job = 2, level = 1, atk = 12, vmesh2 = 152},
    [5203] = {id = 5203, name = 'Oak staff', quality = 0, pos = 0, job = 3, level = 1, atk = 14, vmesh3 = 153},
    [5204] = {id = 5204, name = 'Twin blades', quality = 0, pos = 0, job = 4, level = 1, atk = 11, vmesh4 = 154},
    [5301] = {id = 5301, name = 'Greymane\'s fang', quality = 3, icon = 'fang', pos = 0, job = 1, level = 10, atk = 46,
              vmesh1 = 155},
}
-- The sets: from `need` worn pieces on they give `atk`. A piece can rise to the level `most`, each for `price` in gold.
t_equipgroup = {
    [1] = {id = 1, name = 'Wolf hunter', need = 2, atk = 20, most = 5, price = 50},
    [2] = {id = 2, name = 'Vale guard', need = 3, atk = 45, most = 5, price = 80},
}
-- How far the slots of what is worn can be strengthened. `gain`: attack for a weapon, defence for all else.
t_slotlevel = {}
for step = 1, 8 do
    t_slotlevel[step] = {id = step, level = (step + 1) // 2, gold = 15 * step, gain = 2 * step}
end

-- What lies on the ground: its icon, and how it falls.
local falls = 'Effect/skill/remain/fx_diaoluo_'
for _, item in pairs(t_item) do
    item.main, item.sub = item.hp and 1 or 2, 1  -- used up, kept
    item.repeats = 99                            -- in a slot
    item.dmeshid = ('ItemIco:%s#%s%s'):format(item.icon, falls, item.id == 1 and 'jinbi' or 'baoxiang')
end
local icons = {[0] = {'sword', 'bow', 'staff', 'blades'}, [2] = {'coat', 'tunic', 'robe', 'jacket'}}  -- by slot and job
for _, equip in pairs(t_equip) do
    equip.icon = equip.icon or icons[equip.pos] and icons[equip.pos][equip.job or 1]
    equip.sell = 10 + 40 * equip.quality
    equip.main, equip.sub = 5, equip.pos
    equip.dmeshid = ('ItemIco:%s#%sbaoxiang'):format(equip.icon, falls)
end

-- What monsters leave behind for who kills them, besides gold for a quarter of their experience: one of the items.
t_loot = {
    [10001] = {id = 10001, items = '1003'},
    [10002] = {id = 10002, items = '1003,1003,1001,1006'},
    [10003] = {id = 10003, items = '1001,5112'},
    [10004] = {id = 10004, items = '1002,1004,1005,1007'},
    [10005] = {id = 10005, items = '5111'},
    [10006] = {id = 10006, items = '1002,1005'},
}

t_equipstarup = {[1] = {id = 1, fashions_effectlv = 0}, [7] = {id = 7, fashions_effectlv = 1}}

-- The slots beyond those that are open from the start; `autoTime` in minutes.
t_packetcost = {}
t_storagecost = {}
for slot = 1, 40 do
    t_packetcost[slot] = {id = slot, cost = 10 * slot, autoTime = 30 * slot}
    t_storagecost[slot] = {id = slot, cost = 15 * slot, autoTime = 0}
end

-- Diamonds for money. `code`: the store's name for the package. Prices are in hundredths of a won; 110000 are a dollar.
t_diamond = {}
for id, row in ipairs {{60, 1}, {300, 5}, {680, 10}, {1480, 20}, {3980, 50}, {8480, 100}} do
    t_diamond[id] = {id = id, diamond = row[1], code = 'diamonds.' .. row[1], buy_android = row[2] * 110000,
                     buy_ios = row[2] * 110000}
end
