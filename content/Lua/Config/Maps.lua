-- Places. With `showTitle` 0 players wear their titles there, else with `showBuff` 1 one sees what weakens them. What stands
-- in a map is told by Data/MapData and the map's number.
t_map = {
    [1001] = {id = 1001, name = 'Willow Vale', res = 'Scene/allMap/Field', path = '1001_grid', type = 1,
              monsterType = 0, can_change = true, show_pvp = false, can_changePK = '0', sound_id = 1,
              camera_free = 1, maxPersons = 50, limitLv = 1, upperLv = 12, safearea = '0,36,36,36,60,60,60,60,36',
              doors = '50001#50002#50003'},
    [1002] = {id = 1002, name = 'Stone Hollow', res = 'Scene/allMap/Map1002', path = '1002_grid', type = 1,
              monsterType = 0, can_change = true, show_pvp = true, can_changePK = '0,1,2,5,6,8', sound_id = 1,
              camera_free = 1, maxPersons = 50, limitLv = 1, upperLv = 12, showTitle = 1, showBuff = 1, safearea = '',
              doors = '50011#50012#50013'},
    -- Another instance of the same place.
    [1003] = {id = 1003, name = 'Willow Vale at Dawn', res = 'Scene/allMap/Field', path = '1001_grid', type = 1,
              monsterType = 0, can_change = false, show_pvp = false, can_changePK = '', sound_id = 1,
              camera_free = 1, maxPersons = 50, limitLv = 1, upperLv = 12, safearea = '0,36,36,36,60,60,60,60,36'},
    -- A dungeon: the player fights there by itself after a while.
    [1004] = {id = 1004, name = 'The Wolves\' Vale', res = 'Scene/allMap/Field', path = '1001_grid', type = 3,
              monsterType = 0, can_change = false, show_pvp = false, can_changePK = '', sound_id = 1,
              camera_free = 1, maxPersons = 5, safearea = ''},
    -- Where a role fights alone: a boss, the trials, and a duel.
    [1005] = {id = 1005, name = 'Greymane\'s Lair', res = 'Scene/allMap/Field', path = '1001_grid', type = 20,
              monsterType = 5, can_change = false, show_pvp = false, can_changePK = '', sound_id = 1,
              camera_free = 1, maxPersons = 1, safearea = ''},
    [1006] = {id = 1006, name = 'The Hunting Ground', res = 'Scene/allMap/Field', path = '1001_grid', type = 32,
              monsterType = 22, can_change = false, show_pvp = false, can_changePK = '', sound_id = 1,
              camera_free = 1, maxPersons = 1, safearea = ''},
    [1007] = {id = 1007, name = 'The Stone Ring', res = 'Scene/allMap/Map1002', path = '1002_grid', type = 6,
              monsterType = 0, can_change = false, show_pvp = false, can_changePK = '', sound_id = 1,
              camera_free = 1, maxPersons = 2, safearea = ''},
    -- Whoever falls in these is up again after a while.
    [1008] = {id = 1008, name = 'The Hidden Glade', res = 'Scene/allMap/Field', path = '1001_grid', type = 12,
              monsterType = 0, can_change = false, show_pvp = false, can_changePK = '', sound_id = 1,
              camera_free = 1, maxPersons = 1, safearea = ''},
    [1009] = {id = 1009, name = 'The Proving Ground', res = 'Scene/allMap/Field', path = '1001_grid', type = 14,
              monsterType = 16, can_change = false, show_pvp = false, can_changePK = '', sound_id = 1,
              camera_free = 1, maxPersons = 1, safearea = ''},
    [1010] = {id = 1010, name = 'The Smugglers\' Wood', res = 'Scene/allMap/Field', path = '1001_grid', type = 45,
              monsterType = 0, can_change = false, show_pvp = false, can_changePK = '', sound_id = 1,
              camera_free = 1, maxPersons = 1, safearea = ''},
}
t_portal = {
    [40001] = {id = 40001, name = 'To the Stone Hollow', targetMap = 1002, type = 1, trigger_dist = 2,
               pfx = 'Effect/scence/cs_zc_02/cs_zc_03chuansongmen'},
    [40002] = {id = 40002, name = 'To Willow Vale', targetMap = 1001, type = 1, trigger_dist = 2,
               pfx = 'Effect/scence/cs_zc_02/cs_zc_03chuansongmen'},
    -- Asks before it leads into an activity.
    [40003] = {id = 40003, name = 'Night of lanterns', type = 8, targetActivity = 1, modelId = 404, trigger_dist = 1.5},
}

-- Barriers of light beside the ways of Data/MapData. Where the player has to step in to open one, it is turned by 90
-- degrees: the ground that it watches isn't turned with the wall, and reaches out on both sides. `trigger_param` is
-- announced by Lua/Places.lua.
local enter, condition, both = 1, 2, 3
local once, again = 0, 1
local function Door(id, name, x, z, angle, halfX, halfZ, trigger, action, param)
    local alongX = halfX > halfZ
    t_door[id] = {id = id, name = name, pos_x = x, pos_y = z, height = 0, angle = angle, size_x = halfX, size_y = halfZ,
                  effect = alongX and 'Effect/scence/LightWall' or 'Effect/scence/LightWallAcross',
                  scale_x = alongX and halfX / 2 or 1, scale_y = 1, scale_z = alongX and 1 or halfZ / 2,
                  init_type = 0, trigger_type = trigger, action_type = action, trigger_param = param or ''}
end
t_door = {}
Door(50001, 'House yard', 38, 41, 90, 3, 0.8, enter, once)
Door(50002, 'Old orchard', 34, 76, 0, 4, 0.6, condition, again, 'wolf')
Door(50003, 'East lane', 66, 55, 90, 2.5, 1, both, once, 'wolf')
Door(50011, 'East of the circle', 56.3, 49.5, 80, 2.6, 0.5, condition, again, 'wolf')
Door(50012, 'North-east of the circle', 53.4, 54.5, 40, 2.6, 0.8, enter, again)
Door(50013, 'West of the circle', 39.7, 49.5, -80, 2.6, 0.8, both, once, 'wolf')

-- Statues and marks of camps, which Lua/Places.lua puts up. A statue's lengths and angles are in tenths. The second one
-- stands on a pedestal of the scene.
t_status = {
    [1] = {id = 1, map = 1001, nSeatId = 'Models/Pedestal', posX = 410, posY = 0, posZ = 560, nAngle = 1500, nHint = 10,
           nHeight = 11, nActionId = 'enter001_standby', model = 101, job = 1},
    [2] = {id = 2, map = 1002, posX = 480, posY = 0, posZ = 480, nAngle = 1800, nHint = 10,
           nHeight = 11, nActionId = 'enter001_standby', model = 113, job = 3},
}
-- `camp`: 1 the player's own, 2 friends, 3 enemies.
t_campmark = {
    {map = 1001, x = 41, z = 44, size = 3, camp = 1},
    {map = 1002, x = 40, z = 36, size = 3, camp = 2},
    {map = 1002, x = 56, z = 36, size = 3, camp = 3},
}
t_audio = {
    [1] = {id = 1, fileName_0 = 'Audio/Theme', triggerRatio = 100, filesNum = 1, VolumeSize = 10000},
    [200005] = {id = 200005, fileName_0 = 'Sound/step', triggerRatio = 100, filesNum = 1, VolumeSize = 5000},
    [200006] = {id = 200006, fileName_0 = 'Sound/neigh', triggerRatio = 100, filesNum = 1, VolumeSize = 8000},
    [900007] = {id = 900007, fileName_0 = 'Sound/level', triggerRatio = 100, filesNum = 1, VolumeSize = 10000},
    [900009] = {id = 900009, fileName_0 = 'Sound/mount', triggerRatio = 100, filesNum = 1, VolumeSize = 10000},
    [900010] = {id = 900010, fileName_0 = 'Sound/dismount', triggerRatio = 100, filesNum = 1, VolumeSize = 10000},
    [900034] = {id = 900034, fileName_0 = 'Sound/morph', triggerRatio = 100, filesNum = 1, VolumeSize = 10000},
    [900011] = {id = 900011, fileName_0 = 'Sound/equip', triggerRatio = 100, filesNum = 1, VolumeSize = 8000},
    [900014] = {id = 900014, fileName_0 = 'Sound/coins', triggerRatio = 100, filesNum = 1, VolumeSize = 8000},
    [900003] = {id = 900003, fileName_0 = 'Audio/Click', triggerRatio = 100, filesNum = 1, VolumeSize = 6000},
    [900000] = {id = 900000, fileName_0 = 'Audio/Click', triggerRatio = 100, filesNum = 1, VolumeSize = 10000},
    [900028] = {id = 900028, fileName_0 = 'Sound/level', triggerRatio = 100, filesNum = 1, VolumeSize = 6000},
}
-- Cut-scenes. `time`: 1 once for each role, 2 every time; `animationtype`: 1 a timeline, 2 a film by its address. One plays
-- in the map `sceneid` (`scene` 1 on entering, 2 at the place `positionid`), with a quest (`quest` 1 taken, 2 finished,
-- 3 when it is to be handed in, in place of the talk: only ever once), with a monster (`monster` 1 appears, 2 dies) or in
-- a dungeon (`dungeontype` 1 on entering, 2 when it is won).
t_animation = {
    [1] = {id = 1, time = 1, animationtype = 1, animation = 'Story/WolfQuest', questid = 2, quest = 1},
    [2] = {id = 2, time = 1, animationtype = 1, animation = 'Story/Thanks', questid = 4, quest = 3},
    [3] = {id = 3, time = 1, animationtype = 2, animation = 'Movies/Opening', questid = 4, quest = 1},
}
