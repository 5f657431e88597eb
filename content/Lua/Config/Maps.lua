-- Places. What stands in a map is told by Data/MapData and the map's number.
t_map = {
    [1001] = {id = 1001, name = 'Willow Vale', res = 'Scene/allMap/Field', path = '1001_grid', type = 1,
              monsterType = 0, can_change = true, show_pvp = false, can_changePK = '0', sound_id = 1,
              camera_free = 1, maxPersons = 50, safearea = '0,36,36,36,60,60,60,60,36',
              doors = '50001#50002#50003'},
    [1002] = {id = 1002, name = 'Stone Hollow', res = 'Scene/allMap/Map1002', path = '1002_grid', type = 1,
              monsterType = 0, can_change = true, show_pvp = true, can_changePK = '0,1', sound_id = 1,
              camera_free = 1, maxPersons = 50, safearea = '',
              doors = '50011#50012#50013'},
    -- Another instance of the same place.
    [1003] = {id = 1003, name = 'Willow Vale at Dawn', res = 'Scene/allMap/Field', path = '1001_grid', type = 1,
              monsterType = 0, can_change = false, show_pvp = false, can_changePK = '', sound_id = 1,
              camera_free = 1, maxPersons = 50, safearea = '0,36,36,36,60,60,60,60,36'},
    -- A dungeon: the player fights there by itself after a while.
    [1004] = {id = 1004, name = 'The Wolves\' Vale', res = 'Scene/allMap/Field', path = '1001_grid', type = 3,
              monsterType = 0, can_change = false, show_pvp = false, can_changePK = '', sound_id = 1,
              camera_free = 1, maxPersons = 5, safearea = ''},
}
t_portal = {
    [40001] = {id = 40001, name = 'To the Stone Hollow', targetMap = 1002, modelId = 404, trigger_dist = 2},
    [40002] = {id = 40002, name = 'To Willow Vale', targetMap = 1001, modelId = 404, trigger_dist = 2},
}

-- Barriers of light. Where the player has to step in to open one, it is turned by 90 degrees: the ground that it watches
-- isn't turned with the wall, and reaches out on both sides. `trigger_param` is announced by Lua/Doors.lua.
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
Door(50001, 'South gate', 48.1, 34, 90, 1, 3.9, enter, once)
Door(50002, 'Way to Greymane', 45.5, 76, 0, 5.5, 0.6, condition, again, 'wolf')
Door(50003, 'East lane', 66, 58, 90, 4.5, 1, both, once, 'wolf')
Door(50011, 'North of the circle', 48, 56.4, 0, 2.6, 0.5, condition, again, 'wolf')
Door(50012, 'East of the circle', 53.4, 54.5, 40, 2.6, 0.8, enter, again)
Door(50013, 'West of the circle', 39.7, 49.5, -80, 2.6, 0.8, both, once, 'wolf')

t_audio = {
    [1] = {id = 1, fileName_0 = 'Audio/Theme', triggerRatio = 100, filesNum = 1, VolumeSize = 10000},
    [900000] = {id = 900000, fileName_0 = 'Audio/Click', triggerRatio = 100, filesNum = 1, VolumeSize = 10000},
}
t_animation = {}
