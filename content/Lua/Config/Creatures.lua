-- Those who live in the maps. `skill_id` lists what a monster can cast besides its usual attack. With `hit_turn` 0 it turns
-- to who hits it.
t_monster = {
    [10001] = {id = 10001, name = 'Young wolf', level = 1, modelId = 201, scale = 1, hp = 80, atk = 13, exp = 12,
               size = 1, chase_speed = 4, hit_turn = 0, default_skill_id = 9001},
    [10002] = {id = 10002, name = 'Grey wolf', level = 3, modelId = 201, scale = 1, hp = 165, atk = 16, exp = 25,
               size = 1, chase_speed = 4.5, hit_turn = 0, default_skill_id = 9001},
    [10003] = {id = 10003, name = 'Stone golem', level = 5, modelId = 202, scale = 1, hp = 420, atk = 21, exp = 48,
               size = 2, chase_speed = 2.5, hit_turn = 1, default_skill_id = 9001},
    [10004] = {id = 10004, name = 'Marsh witch', level = 7, modelId = 204, scale = 1, hp = 340, atk = 30, exp = 70,
               size = 1, chase_speed = 3.5, hit_turn = 0, default_skill_id = 9001, skill_id = '9002'},
    [10005] = {id = 10005, name = 'Old Greymane', level = 4, modelId = 203, scale = 2.2, hp = 1200, atk = 18,
               exp = 200, size = 3, chase_speed = 4, hit_turn = 1, default_skill_id = 9001, skill_id = '9003,9004',
               hpCount = 3, foot_pfx = 'Effect/scene_vfx/fazhen_vfx'},
    -- Who guards the dungeons: one role alone is up to it.
    [10006] = {id = 10006, name = 'Greymane\'s heir', level = 5, modelId = 203, scale = 1.6, hp = 700, atk = 13,
               exp = 120, size = 2, chase_speed = 4, hit_turn = 1, default_skill_id = 9001, skill_id = '9003',
               hpCount = 2, foot_pfx = 'Effect/scene_vfx/fazhen_vfx'},
}

t_npc = {
    [20001] = {id = 20001, name = 'Elder Wen', look = 302, scale = 1, title = 'Village elder',
               words = 'The wolves come closer each night. Will you help us?'},
    [20002] = {id = 20002, name = 'Mei the smith', look = 303, scale = 1, title = 'Smith',
               words = 'Good steel needs patience, and moonleaf.'},
    [20003] = {id = 20003, name = 'Lantern keeper', look = 305, scale = 1, title = 'Night of lanterns',
               type = 12, activityId = 1},
    [20004] = {id = 20004, name = 'Merchant Qiu', look = 304, scale = 1, title = 'Merchant'},
    [20005] = {id = 20005, name = 'Watchman Tao', look = 305, scale = 1, title = 'Watchman'},
}
for _, npc in pairs(t_npc) do npc.open_dialog = 1 end -- a tap begins a talk

t_collection = {
    [30001] = {id = 30001, name = 'Moonleaf', modelId = 402, scale = 1, distance = 2, cast_time = 2000,
               tips = 'Picking ...'},
    [30002] = {id = 30002, name = 'Blue crystal', modelId = 403, scale = 1, distance = 2, cast_time = 3000,
               tips = 'Breaking it loose ...'},
}
for _, thing in pairs(t_collection) do
    thing.click = 1     -- a tap gathers it,
    thing.taskType = 1  -- while a quest asks for it
end
-- `faction_limit` 4: it shows itself two seconds after its warning.
t_trap = {
    [60001] = {id = 60001, name = 'Spikes', model = 'Models/Trap', caster = 'Models/Trap', faction_limit = '0'},
    [60002] = {id = 60002, name = 'Hidden spikes', model = 'Models/Trap', caster = 'Models/Trap', faction_limit = '4'},
}
t_position = {[1] = {id = 1, pos = '0,24,30'}}

-- Carts that players escort, and who patrols.
t_kuafubiaoche = {[1] = {id = 1, name = 'Silk cart', model = 406, hp = 500}}
t_patrol = {[1] = {id = 1, name = 'Wedding guests', modelid = 304, speed = 3}}

-- How camps stand to each other, "faction" and the other one's number: 1 friends, 2 enemies.
t_camp = {
    [1] = {id = 1, name = 'Players', faction1 = 1, faction2 = 2, faction3 = 1},
    [2] = {id = 2, name = 'Monsters', faction1 = 2, faction2 = 1, faction3 = 0},
    [3] = {id = 3, name = 'Villagers', faction1 = 1, faction2 = 0, faction3 = 1},
}
