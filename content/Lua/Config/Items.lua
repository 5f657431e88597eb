-- What can be carried and worn. Qualities run from 0, common, to 4.
t_item = {
    [1] = {id = 1, name = 'Gold', quality = 0, icon = 'gold'},
    [1001] = {id = 1001, name = 'Small potion', quality = 0, icon = 'potion', sell = 5, shop = 1, hp = 80, cd = 6000,
              groupcd = 1},
    [1002] = {id = 1002, name = 'Large potion', quality = 1, icon = 'potion', sell = 20, shop = 2, hp = 300, cd = 6000,
              groupcd = 1},
    [1003] = {id = 1003, name = 'Wolf tooth', quality = 0, icon = 'tooth', sell = 8},
    [1004] = {id = 1004, name = 'Moonleaf', quality = 1, icon = 'leaf', sell = 12},
    [1005] = {id = 1005, name = 'Feather of the heron', quality = 2, icon = 'feather', sell = 60, link_param = 1},
    [6001] = {id = 6001, name = 'Jade gourd', quality = 2, icon = 'gourd'},  -- a magic key
}

-- What the shops sell.
t_shop = {[1] = {id = 1, item = 1001, price = 10}, [2] = {id = 2, item = 1002, price = 45}}

-- `vmesh` and the job's number name the model.
t_equip = {
    [5101] = {id = 5101, name = 'Leather coat', quality = 0, pos = 2, job = 1, level = 1, def = 12, vmesh1 = 101},
    [5102] = {id = 5102, name = 'Hunting coat', quality = 0, pos = 2, job = 2, level = 1, def = 9, vmesh2 = 102},
    [5103] = {id = 5103, name = 'Linen robe', quality = 0, pos = 2, job = 3, level = 1, def = 7, vmesh3 = 103},
    [5104] = {id = 5104, name = 'Silk jacket', quality = 0, pos = 2, job = 4, level = 1, def = 8, vmesh4 = 104},
    [5111] = {id = 5111, name = 'Plate armour', quality = 2, pos = 2, level = 8, def = 38, vmesh1 = 111, vmesh2 = 112,
              vmesh3 = 113, vmesh4 = 114},
    [5201] = {id = 5201, name = 'Iron sword', quality = 0, pos = 1, job = 1, level = 1, atk = 10, vmesh1 = 151},
    [5202] = {id = 5202, name = 'Ash bow', quality = 0, pos = 1, job = 2, level = 1, atk = 12, vmesh2 = 152},
    [5203] = {id = 5203, name = 'Oak staff', quality = 0, pos = 1, job = 3, level = 1, atk = 14, vmesh3 = 153},
    [5204] = {id = 5204, name = 'Twin blades', quality = 0, pos = 1, job = 4, level = 1, atk = 11, vmesh4 = 154},
    [5301] = {id = 5301, name = 'Greymane\'s fang', quality = 3, pos = 1, job = 1, level = 10, atk = 46, vmesh1 = 155},
}
t_equipgroup = {}
t_equipstarup = {[1] = {id = 1, fashions_effectlv = 0}, [7] = {id = 7, fashions_effectlv = 1}}

-- The slots beyond those that are open from the start; `autoTime` in minutes.
t_packetcost = {}
t_storagecost = {}
for slot = 1, 40 do
    t_packetcost[slot] = {id = slot, cost = 10 * slot, autoTime = 30 * slot}
    t_storagecost[slot] = {id = slot, cost = 15 * slot, autoTime = 0}
end

t_diamond = {[1] = {id = 1, name = '60 diamonds', diamond = 60}}
