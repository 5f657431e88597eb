-- Numbers that tune the game, by number and by name.
t_consts = {
    [1] = {id = 1, name = 'mountDistance', val1 = 20},  -- farther ways are ridden
    [2] = {id = 2, name = 'standbyCd', val1 = 30},      -- seconds before somebody who stands looks around
    -- How far away a selected target is dropped, and how far a skill looks for one.
    [4] = {id = 4, name = 'monsterDistance', val1 = 18},
    [5] = {id = 5, name = 'attackDistance', val1 = 10},
    [6] = {id = 6, name = 'playerDistance', val1 = 18},
    [7] = {id = 7, name = 'zhiyuanfb', val1 = 10},           -- seconds that a dead player lies in a dungeon
    [8] = {id = 8, name = 'jingyanfubencishu', val1 = 2},    -- entries a day into the dungeon of experience
    [19] = {id = 19, name = 'bounties', val2 = 5},           -- a day
    -- Duels: between which shares of an attack luck decides, and how much harder the loser is hit; what defence takes
    -- off, the chance of a critical hit and what that adds; where the two begin.
    [3] = {id = 3, name = 'arenaAttack', param = '0.9,1.1', fval = 1.2},
    [61] = {id = 61, name = 'arenaFormula', param = '0#0.8,0#0.6,0,3#0.5,0.2'},
    [399] = {id = 399, name = 'arenaPlaces', param = '44,49.5#52,49.5'},
    [404] = {id = 404, name = 'flyDelay', fval = 2},  -- seconds of running before wings carry
    [405] = {id = 405, name = 'outOfFight', fval = 5},  -- seconds of peace that end a fight
    [420] = {id = 420, name = 'pickDistance', fval = 20},   -- a fight leads on before a drop can be picked up
    [427] = {id = 427, name = 'pickDelay', fval = 1.5},     -- seconds until a drop can be picked up
    [428] = {id = 428, name = 'bodyTime', fval = 1.5},      -- seconds that a body lies
    [429] = {id = 429, name = 'bossSinkTime', fval = 3},    -- and that it then takes to sink
    [430] = {id = 430, name = 'bodySinkTime', fval = 2},
    [431] = {id = 431, name = 'bodySinkDepth', fval = 1.5},
    [574] = {id = 574, name = 'petTalk', val1 = 12, val2 = 4},  -- seconds of silence and of talk
    -- Prices in gold: the end of a pause of bounties or duels, an entry into trials or arena, stamina and time for
    -- dungeons, and cultivating a piece of equipment, which brings its attributes to `val2` at most. Sweeps bring less
    -- than their stamina costs.
    [1001] = {id = 1001, name = 'pausePrice', val1 = 20},
    [1002] = {id = 1002, name = 'entryPrice', val1 = 50},
    [1003] = {id = 1003, name = 'staminaPrice', val1 = 150},
    [1004] = {id = 1004, name = 'timePrice', val1 = 50},
    [1005] = {id = 1005, name = 'cultivation', val1 = 10, val2 = 10},
}

t_constsbyname = {}
for _, row in pairs(t_consts) do t_constsbyname[row.name] = row end
