-- Numbers that tune the game, by number and by name.
t_consts = {
    [1] = {id = 1, name = 'mountDistance', val1 = 20},  -- farther ways are ridden
    [2] = {id = 2, name = 'standbyCd', val1 = 30},      -- seconds before somebody who stands looks around
    -- How far away a selected target is dropped, and how far a skill looks for one.
    [3] = {id = 3, name = 'playerDistance', val1 = 18},
    [4] = {id = 4, name = 'monsterDistance', val1 = 18},
    [5] = {id = 5, name = 'attackDistance', val1 = 10},
    [404] = {id = 404, name = 'flyDelay', fval = 2},  -- seconds of running before wings carry
    [405] = {id = 405, name = 'outOfFight', fval = 5},  -- seconds of peace that end a fight
    [420] = {id = 420, name = 'pickDistance', val1 = 3, fval = 2.5},
    [427] = {id = 427, name = 'pickDelay', fval = 1.5},     -- seconds until a drop can be picked up
    [428] = {id = 428, name = 'bodyTime', fval = 1.5},      -- seconds that a body lies
    [429] = {id = 429, name = 'bossSinkTime', fval = 3},    -- and that it then takes to sink
    [430] = {id = 430, name = 'bodySinkTime', fval = 2},
    [431] = {id = 431, name = 'bodySinkDepth', fval = 1.5},
    [574] = {id = 574, name = 'petTalk', val1 = 12, val2 = 4},  -- seconds of silence and of talk
}

t_constsbyname = {}
for _, row in pairs(t_consts) do t_constsbyname[row.name] = row end
