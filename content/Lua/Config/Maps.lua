-- Places. What stands in a map is told by Data/MapData and the map's number.
t_map = {
    [1001] = {id = 1001, name = 'Willow Vale', res = 'Scene/allMap/Field', path = '1001_grid', type = 1,
              monsterType = 0, can_change = true, show_pvp = false, can_changePK = '0', sound_id = 1,
              camera_free = 1, maxPersons = 50, safearea = '0,-12,-12,-12,12,12,12,12,-12'},
}
t_portal = {[40001] = {id = 40001, name = 'To the well', targetMap = 1001, modelId = 404}}
t_door = {}
t_audio = {
    [1] = {id = 1, fileName_0 = 'Audio/Theme', triggerRatio = 100},
    [900000] = {id = 900000, fileName_0 = 'Audio/Click', triggerRatio = 100},
}
t_animation = {}
