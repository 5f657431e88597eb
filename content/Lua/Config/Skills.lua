-- Cool-downs are milliseconds. `skillDisplayID` leads to Data/skill/SkillClassDisplayDesc, `effect_1` to t_effect.
t_skill = {
    [1001] = {id = 1001, name = 'Cut', group_id = 1, subtype = 1, cd = 0, group_cd = 600, group_cd_id = 1,
              faction_limit = 4, skillDisplayID = 1001, skill_action = '1001', e_type_1 = 1, effect_1 = 1001},
    [1002] = {id = 1002, name = 'Whirl', group_id = 2, subtype = 2, cd = 6000, group_cd = 1000, group_cd_id = 1,
              faction_limit = 4, skillDisplayID = 1002, skill_action = '1002', e_type_1 = 1, effect_1 = 1002},
    [1003] = {id = 1003, name = 'Charge', group_id = 3, subtype = 2, cd = 9000, group_cd = 1000, group_cd_id = 1,
              faction_limit = 4, skillDisplayID = 1003, skill_action = '1003', e_type_1 = 1, effect_1 = 1001},
    [1004] = {id = 1004, name = 'Mend', subtype = 2, cd = 9000, faction_limit = 2, skillDisplayID = 1002,
              skill_action = '1002', e_type_1 = 1, effect_1 = 1002},
    [2001] = {id = 2001, name = 'Shot', group_id = 4, subtype = 1, cd = 0, group_cd = 700, group_cd_id = 1,
              faction_limit = 4, skillDisplayID = 2001, skill_action = '2001', e_type_1 = 1, effect_1 = 2001},
    [2002] = {id = 2002, name = 'Fan of arrows', group_id = 5, subtype = 2, cd = 7000, group_cd = 1000, group_cd_id = 1,
              faction_limit = 4, skillDisplayID = 2002, skill_action = '2001', e_type_1 = 1, effect_1 = 2001},
    [3001] = {id = 3001, name = 'Spark', group_id = 6, subtype = 1, cd = 0, group_cd = 800, group_cd_id = 1,
              faction_limit = 4, skillDisplayID = 2001, skill_action = '2001', e_type_1 = 1, effect_1 = 2001},
    [3002] = {id = 3002, name = 'Ring of fire', group_id = 7, subtype = 2, cd = 8000, group_cd = 1000, group_cd_id = 1,
              faction_limit = 4, skillDisplayID = 1002, skill_action = '1002', e_type_1 = 1, effect_1 = 1002},
    [3003] = {id = 3003, name = 'Chain lightning', group_id = 8, subtype = 2, cd = 9000, group_cd = 1000,
              group_cd_id = 1, faction_limit = 4, skillDisplayID = 3001, skill_action = '1003', e_type_1 = 1,
              effect_1 = 3003},
    [3004] = {id = 3004, name = 'Rift', group_id = 9, subtype = 2, cd = 9000, group_cd = 1000, group_cd_id = 1,
              faction_limit = 4, skillDisplayID = 3002, skill_action = '1002', e_type_1 = 1, effect_1 = 3004},
    [5001] = {id = 5001, name = 'Breath of the gourd', subtype = 1, cd = 12000, showtype = 63, faction_limit = 4,
              skillDisplayID = 1001, skill_action = '5001', e_type_1 = 1, effect_1 = 1002, skillweight = 1,
              skill_end = 600, power = 0.5},
    [9004] = {id = 9004, name = 'Quake', subtype = 3, cd = 12000, faction_limit = 4, skillDisplayID = 9004,
              skill_action = '9004', e_type_1 = 1, effect_1 = 9004},
    [9001] = {id = 9001, name = 'Bite', subtype = 1, cd = 1500, faction_limit = 4, skillDisplayID = 1001,
              skill_action = '1001', e_type_1 = 1, effect_1 = 1001},
    [9002] = {id = 9002, name = 'Howl', subtype = 2, cd = 12000, faction_limit = 4, skillDisplayID = 1002,
              skill_action = '1002', e_type_1 = 1, effect_1 = 1002},
    [9003] = {id = 9003, name = 'Leap', subtype = 2, cd = 15000, faction_limit = 4, skillDisplayID = 1003,
              skill_action = '1003', e_type_1 = 1, effect_1 = 1001},
}

-- Group, skill, name, what is cast (t_skillaction, Data/skill), whom it reaches (t_effect), cool-down in seconds.
-- What is of group 0 can't be learned.
for _, row in ipairs {
    {10, 1010, 'Bull rush', 1004, 1004, 1004, 8}, {11, 1005, 'Undertow', 1005, 1005, 1002, 9},
    {12, 1006, 'Over the shoulder', 1006, 1006, 1002, 9}, {13, 1007, 'Stone skin', 1007, 1007, 0, 20},
    {14, 1008, 'Shadow blow', 1008, 1008, 1001, 10}, {15, 1009, 'Three blows', 1009, 1009, 1001, 15},
    {0, 1013, 'Three blows', 1005, 1005, 1002, 0}, {0, 1014, 'Three blows', 1006, 1006, 1002, 0},
    {0, 1015, 'Three blows', 1002, 1002, 1002, 0},
    {16, 2003, 'High arrow', 2003, 2003, 2001, 5}, {17, 3005, 'Leaping fire', 2003, 3003, 2001, 8},
    {18, 3006, 'Call of the pack', 1007, 3004, 0, 25}, {19, 3007, 'Blades of wind', 3007, 3005, 3007, 10},
    {20, 3008, 'Whirlpool', 3008, 3006, 3008, 14}, {21, 1011, 'Spirit of the fox', 1007, 1011, 0, 60},
    {22, 1012, 'Bite of the fox', 1001, 1001, 1001, 1},
} do
    local group, id, name, action, display, effect, cd = table.unpack(row)
    t_skill[id] = {id = id, name = name, group_id = group, subtype = 2, cd = cd * 1000, group_cd = 1000,
                   group_cd_id = 1, faction_limit = effect == 0 and 1 or 4, skillDisplayID = display,
                   skill_action = tostring(action), e_type_1 = effect == 0 and 2 or 1, effect_1 = effect}
end
-- Who knows the whole can cast its parts, at any time. They do the hitting.
t_skill[1009].parts = '1013,1014,1015'
for part = 1013, 1015 do t_skill[part].group_cd, t_skill[part].group_cd_id = 0, 0 end
-- Who casts these dashes; how far stands with the effect.
for _, id in ipairs {1003, 1010} do t_skill[id].e_type_2, t_skill[id].effect_2 = 3, id end
-- The partner's: the player has its shape (t_change) for a while, and that shape's own attack.
t_skill[1011].change, t_skill[1011].change_time, t_skill[1011].group_cd_id = 1, 20000, 0
t_skill[1011].showtype, t_skill[1012].showtype = 97, 93
-- They go on until the last hit has fallen.
for id, milliseconds in pairs {[1002] = 1100, [1004] = 1100, [1008] = 1100, [1009] = 3400, [1015] = 1100,
                               [3002] = 1100, [3003] = 2000, [3007] = 2400, [3008] = 2200, [9002] = 1100} do
    t_skill[id].skill_end = milliseconds
end

-- How hard each hits; Data/skill/SkillBehitDisplayDesc says what that does to whom.
for id, weight in pairs {[1001] = 1, [1002] = 4, [1003] = 2, [2001] = 1, [2002] = 2, [3001] = 1, [3002] = 3,
                         [9001] = 1, [9002] = 2, [9003] = 3, [9004] = 4, [1010] = 2, [1005] = 1, [1006] = 3, [1008] = 2,
                         [2003] = 2, [3005] = 2, [3007] = 1, [3008] = 1, [1013] = 1, [1014] = 3, [1015] = 4} do
    t_skill[id].skillweight = weight
end

-- What the game server makes of their hits: `power` times the caster's attack, `push` in units, a `buff` and its time.
-- What is cast after a wind-up (`prepare`) breaks off when the caster takes damage of `break_hp` meanwhile.
for id, hit in pairs {[1002] = {power = 0.8, push = 2}, [1003] = {power = 1.2, buff = 2, buff_time = 1500},
                      [2002] = {power = 0.7}, [3002] = {power = 0.9}, [3003] = {power = 0.8},
                      [1007] = {buff = 105, buff_time = 4000}, [2003] = {power = 1.4}, [3008] = {power = 0.5},
                      [1013] = {power = 0.8}, [1014] = {power = 1.1}, [1015] = {power = 1.5},
                      [9002] = {power = 1.2}, [9003] = {power = 1.5},
                      [9004] = {power = 3, push = 4, prepare = 3000, break_hp = 50}} do
    for column, value in pairs(hit) do t_skill[id][column] = value end
end
-- And when the first falls: milliseconds from the cast, by what Data/skill shows.
local first_hit = {[1001] = 350, [1002] = 1000, [1003] = 500, [1004] = 300, [1005] = 700, [1006] = 900, [1008] = 900,
                   [1009] = 700, [2001] = 500, [2002] = 600, [2003] = 1000, [3001] = 400, [3002] = 400, [3003] = 800,
                   [3005] = 600, [3006] = 500, [9004] = 3500}
for _, skill in pairs(t_skill) do skill.hit_time = skill.hit_time or first_hit[skill.skillDisplayID] end

-- How panels show them.
for id, look in pairs {[1001] = {'sword', 'A quick cut at whoever stands in front of you.'},
                       [1002] = {'whirl', 'You turn once with the blade and hit all enemies within reach.'},
                       [1008] = {'fang', 'You step out of sight and strike as you come back.'},
                       [1003] = {'charge', 'You run at the enemy. Who is hit can\'t act for a moment.'},
                       [1009] = {'blades', 'Three blows, one after the other, each harder than the last.'},
                       [1010] = {'horns', 'You run on through all who stand in your way.'},
                       [2001] = {'arrow', 'An arrow for one enemy, from far away.'},
                       [2002] = {'fan', 'Several arrows at once, which spread as they fly.'},
                       [2003] = {'arrow', 'An arrow that comes down from above, behind shields and fences.'},
                       [3001] = {'spark', 'A spark that finds its way to one enemy.'},
                       [3002] = {'fire', 'Fire all around you, which throws nobody but burns everybody.'},
                       [3003] = {'bolts', 'Lightning that leaps from one enemy to the next.'},
                       [3005] = {'fire', 'A flame that leaps to your enemy.'},
                       [3006] = {'tooth', 'Wolves come and fight on your side for a while.'},
                       [1011] = {'paw', 'For a while you fight in the shape of your partner, the fox.'},
                       [1012] = {'paw', 'What the fox does best. Only in its shape.'}} do
    t_skill[id].icon, t_skill[id].words = 'ItemIco:' .. look[1], look[2]
end

t_effect = {
    [1001] = {id = 1001, range = 3, distance = 3, angle = 120, max_num = 2},
    [1002] = {id = 1002, range = 5, distance = 4, angle = 360, max_num = 6},
    [2001] = {id = 2001, range = 1, distance = 12, angle = 30, max_num = 1},
    [3003] = {id = 3003, range = 5, distance = 6, max_num = 6},
    [3004] = {id = 3004, range = 4, distance = 3, angle = 9, max_num = 6},
    [1004] = {id = 1004, range = 4, distance = 3, angle = 9, max_num = 6},
    [3007] = {id = 3007, range = 1, distance = 8, angle = 30, max_num = 1},
    [3008] = {id = 3008, range = 5, distance = 7, max_num = 8},
    [9004] = {id = 9004, range = 5, distance = 7, max_num = 8},
    [1003] = {id = 1003, skill_eff = 1, skill_param = '6'},
    [1010] = {id = 1010, skill_eff = 1, skill_param = '8', rush = 7.2},  -- on through its target
}

-- What raising a skill to that level costs, from which `level` of the role on, and how many percent harder it then hits.
t_skilllevel = {}
for step = 1, 10 do t_skilllevel[step] = {id = step, level = step // 2, gold = 10 * step, gain = 5 * (step - 1)} end

for _, id in ipairs {1001, 2001, 3001, 9001} do t_skill[id].showtype = 2 end -- normal attacks
-- The chain that the client picks from by itself.
for step = 1, 3 do
    local row = {}
    for column, value in pairs(t_skill[1001]) do row[column] = value end
    row.id, row.group_id = 3000000 + step, 0
    t_skill[row.id] = row
end
t_skill[3000002].name, t_skill[3000002].skill_action = 'Thrust', '1009'
-- Who casts goes as near as the effect reaches, and nowhere for one on itself. Hits show on the target's body.
for _, skill in pairs(t_skill) do
    local reach = skill.effect_1 > 0 and t_effect[skill.effect_1].distance or 100
    skill.min_dis, skill.min_dispk = reach - 0.5, reach * 0.95 -- whoever is 1.1 times as far is still struck at
    skill.pfx_hurt, skill.behitEfxPos = 'Effect/skill/hurt/fx_beiji03', 2
end

t_skillaction = {
    [1001] = {id = 1001, animation = 'attack001', skillEfxLength = 1, skillEfxDelay = 0.2,
              skilleffect = 'Effect/skill/attack/fx_daoguang'},
    -- The whole ring has no room in the picture beside the skill's words.
    [1002] = {id = 1002, animation = 'attack002', skillEfxLength = 1.5, skillEfxDelay = 0.3, skillWarning = 1,
              skilleffect = 'Effect/skill/attack/fx_huohuan', previewSize = 0.3},
    [1003] = {id = 1003, animation = 'attack002', skillEfxLength = 1.5},
    [1004] = {id = 1004, animation = 'skill002', skillEfxLength = 1.5},
    [1005] = {id = 1005, animation = 'skill001', skillEfxLength = 1, skillEfxDelay = 0.5,
              skilleffect = 'Effect/skill/attack/fx_huohuan'},
    [1006] = {id = 1006, animation = 'skill002', skillEfxLength = 1, skillEfxDelay = 0.6,
              skilleffect = 'Effect/skill/attack/fx_daoguang'},
    [1007] = {id = 1007, animation = 'skill003', skillEfxLength = 4},
    [1008] = {id = 1008, animation = 'skill002', skillEfxLength = 1.4, skilleffect = 'Effect/skill/attack/fx_yingzi'},
    [1009] = {id = 1009, animation = 'attack003', skillEfxLength = 1},
    [2001] = {id = 2001, animation = 'attack001', skillEfxLength = 1},
    [2003] = {id = 2003, animation = 'attack003', skillEfxLength = 1},
    [3007] = {id = 3007, animation = 'skill003', skillEfxLength = 1},
    [3008] = {id = 3008, animation = 'skill001', skillEfxLength = 2, skillEfxDelay = 0.1,
              skilleffect = 'Effect/skill/attack/fx_huohuan'},
    [5001] = {id = 5001, animation = '', skillEfxLength = 1.5, skilleffect = 'Effect/skill/attack/fx_huohuan'},
    [9004] = {id = 9004, animation = 'skill002', skillEfxLength = 1.5, skillEfxDelay = 0.4, skillWarning = 3.5,
              skilleffect = 'Effect/skill/attack/fx_huohuan'},
}

t_skilllimit = {}
for job = 1, 4 do t_skilllimit[job] = {id = job, limit_levels = '1#1#1#1#1#3#6#10'} end
-- The button on which each group's skill lies. Auto-fight casts what lies on one: the greatest priority first.
t_skillgroup = {}
for group, button in pairs {1, 2, 3, 1, 2, 1, 2, 3, 4, 5, 7, 8, 9, 3, 4, 3, 4, 5, 7, 8, 6, 1001} do
    t_skillgroup[group] = {id = group, bindSkillButtonID = button}
end
for _, skill in pairs(t_skill) do skill.priority = skill.change and 0 or skill.subtype end
t_passiveskill = {}
t_monsterskill = {}

-- `action_type` is what a buff does: 1 size, 2 effect, 3 revival, 4 control, 5 protection, 6 stealth, 7 sheep, 8 skin,
-- 9 fear, 10 charm, 11 disarm, 12 attributes, 13 ice, 14 flag. `limitType` tells the kinds of control apart: 1 stun,
-- 2 frozen, 4 rooted, 5 no usual attack, 6 held until the next hit, 7 no skill, 8 lying, 9 thrown away.
-- `buff_param3` is its effect, `buff_param4` where that hangs: 1 over the head, 2 at the chest, 3 at the feet.
t_buff = {
    [1] = {id = 1, name = 'Well fed', time = 60000},
    [2] = {id = 2, name = 'Stunned', buff_type = 2, buffword = 1, action_type = 4, limitType = 1},
    [101] = {id = 101, name = 'Giant', buffword = 1, buff_type = 1, action_type = 1, buff_param = '1.5',
             buff_param3 = 'fx_buff_shengji', buff_param4 = '3'},
    [102] = {id = 102, name = 'Glow', buff_type = 1, action_type = 2, buff_param3 = 'fx_buff_guanghuan',
             buff_param4 = '3'},
    [103] = {id = 103, name = 'Second life', buffword = 1, buff_type = 1, action_type = 3,
             buff_param3 = 'fx_buff_guanghuan', buff_param4 = '3'},
    [105] = {id = 105, name = 'Stone skin', buffword = 1, buff_type = 1, action_type = 5, buff_param = '',
             buff_param3 = 'fx_buff_hudun', buff_param4 = '3'},
    [106] = {id = 106, name = 'Shadow', buff_type = 1, action_type = 6},
    [107] = {id = 107, name = 'Sheep', buffword = 1, buff_type = 2, action_type = 7, buff_param = '208',
             buff_param2 = 'fx_buff_yan'},
    [108] = {id = 108, name = 'Polish', buff_type = 1, action_type = 8},
    [109] = {id = 109, name = 'Fear', buffword = 1, buff_type = 2, action_type = 9, buff_param = '2',
             buff_param2 = '5'},
    [110] = {id = 110, name = 'Charm', buff_type = 2, action_type = 10, buff_param3 = 'fx_buff_guanghuan',
             buff_param4 = '1'},
    [111] = {id = 111, name = 'Disarm', buffword = 1, buff_type = 2, action_type = 11},
    [112] = {id = 112, name = 'Strength', buff_type = 1, action_type = 12, buff_param3 = 'fx_buff_shengji',
             buff_param4 = '3'},
    [113] = {id = 113, name = 'Cold hands', buff_type = 2, action_type = 13},
    [114] = {id = 114, name = 'Standard', buff_type = 1, action_type = 14},
    [122] = {id = 122, name = 'Ice', buffword = 1, buff_type = 2, action_type = 4, limitType = 2},
    [124] = {id = 124, name = 'Roots', buffword = 1, buff_type = 2, action_type = 4, limitType = 4},
    [126] = {id = 126, name = 'Sleep', buffword = 1, buff_type = 2, action_type = 4, limitType = 6},
    [129] = {id = 129, name = 'Gust', buff_type = 2, action_type = 4, limitType = 9, buff_param4 = '3000'},
}
-- Pictures that fly over who gets a buff with that `fly_id`.
t_bufffly = {[1] = {id = 1, text_image = 'ItemIco:power'}}
t_buff[112].fly_id = 1
-- Pictures of what weakens a player, over the head.
for buff, icon in pairs {[2] = 'whirl', [107] = 'paw', [111] = 'sword', [122] = 'gem', [124] = 'leaf', [126] = 'feather'} do
    t_buff[buff].icon, t_buff[buff].showIcon = 'ItemIco:' .. icon, true
end
