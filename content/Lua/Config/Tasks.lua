-- What the player is asked to do.
t_maintask = {
    [1] = {id = 1, name = 'Wolves at the fence', finishNpc = 20001, monster = 10001, count = 5, exp = 100, next = 2},
    [2] = {id = 2, name = 'Moonleaf for the smith', finishNpc = 20002, collect = 30001, count = 3, exp = 160, next = 3},
    [3] = {id = 3, name = 'Old Greymane', finishNpc = 20001, monster = 10005, count = 1, exp = 900},
}
t_dailytask = {}
t_againsttask = {}
t_guildtask = {}
t_branchtask = {}
t_transformtask = {}
t_tongjitask = {}

-- The day's activities, by number.
t_daily = {
    [14] = {id = 14, name = 'Bounties', ShowInMission = 1, hide = 1, type = 1, iconTypeIdx = 1, openMaxNum = 5},
    [39] = {id = 39, name = 'Dungeon of experience', ShowInMission = 0, hide = 1, type = 1, iconTypeIdx = 2, openMaxNum = 2},
    [88] = {id = 88, name = 'Secret dungeon', ShowInMission = 0, hide = 1, type = 2, iconTypeIdx = 1, openMaxNum = 3},
}
