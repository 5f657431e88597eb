-- Places. What stands in a map is told by Data/MapData and the map's number.
t_map = {
    [1001] = {id = 1001, name = 'Willow Vale', res = 'Scene/allMap/Field', path = '1001_grid', type = 1,
              monsterType = 0, can_change = true, show_pvp = false, can_changePK = '0', sound_id = 1,
              camera_free = 1, maxPersons = 50, safearea = '0,36,36,36,60,60,60,60,36'},
    [1002] = {id = 1002, name = 'Stone Hollow', res = 'Scene/allMap/Map1002', path = '1002_grid', type = 1,
              monsterType = 0, can_change = true, show_pvp = true, can_changePK = '0,1', sound_id = 1,
              camera_free = 1, maxPersons = 50, safearea = ''},
    -- Another instance of the same place.
    [1003] = {id = 1003, name = 'Willow Vale at Dawn', res = 'Scene/allMap/Field', path = '1001_grid', type = 1,
              monsterType = 0, can_change = false, show_pvp = false, can_changePK = '', sound_id = 1,
              camera_free = 1, maxPersons = 50, safearea = '0,36,36,36,60,60,60,60,36'},
}
t_portal = {
    [40001] = {id = 40001, name = 'To the Stone Hollow', targetMap = 1002, modelId = 404, trigger_dist = 2},
    [40002] = {id = 40002, name = 'To Willow Vale', targetMap = 1001, modelId = 404, trigger_dist = 2},
}
t_door = {}
t_audio = {
    [1] = {id = 1, fileName_0 = 'Audio/Theme', triggerRatio = 100, filesNum = 1, VolumeSize = 10000},
    [900000] = {id = 900000, fileName_0 = 'Audio/Click', triggerRatio = 100, filesNum = 1, VolumeSize = 10000},
}
t_animation = {}
