-- The main quests, each followed by its `next`. `kind`: 1 to talk with somebody, 2 to beat monsters, 4 to gather;
-- `questGoals`: whom or what, and how many. `npc` gives the quest with the words `ask`; without one it has begun.
-- `finishNpc` takes it back with the words `thanks`.
t_maintask = {
    [1] = {id = 1, name = 'A word with the elder', kind = 1, questGoals = '20001', finishNpc = 20001, next = 2, exp = 20,
           thanks = 'So you are the one who came up the southern road. We can use a steady hand here.'},
    [2] = {id = 2, name = 'Wolves at the fence', kind = 2, questGoals = '10001,5', npc = 20001, finishNpc = 20001,
           next = 3, exp = 100,
           ask = 'The young wolves come closer each night. Drive five of them away from the fence.',
           thanks = 'I heard them run. Tonight the lambs sleep well.'},
    [3] = {id = 3, name = 'Moonleaf for the smith', kind = 4, questGoals = '30001,3', npc = 20002, finishNpc = 20002,
           next = 4, exp = 160,
           ask = 'Steel that is quenched with moonleaf never rusts. Three leaves would do.',
           thanks = 'Fresh as dew! Your blade will thank you for it.'},
    [4] = {id = 4, name = 'Old Greymane', kind = 2, questGoals = '10005,1', npc = 20001, finishNpc = 20001, next = 5,
           exp = 900,
           ask = 'The pack follows an old wolf in the north. As long as Greymane lives, they will be back.',
           thanks = 'Greymane, after all these years. The whole vale is in your debt.'},
    [5] = {id = 5, name = 'Light for the watch', kind = 4, questGoals = '30002,2', npc = 20005, finishNpc = 20005,
           exp = 400,
           ask = 'Blue crystals glow down here without oil. Bring me two for my lanterns.',
           thanks = 'Now I see who comes through the gate. Welcome to the Hollow.'},
}
t_dailytask = {}
t_againsttask = {}
t_guildtask = {}
t_branchtask = {}
t_transformtask = {}
-- The bounties: so many monsters, and what is paid for them.
t_tongjitask = {
    [101] = {id = 101, name = 'Young wolves', group = 1, monster_id = 10001, count = 3, exp = 60, gold = 40},
    [102] = {id = 102, name = 'Grey wolves', group = 2, monster_id = 10002, count = 3, exp = 120, gold = 70},
    [103] = {id = 103, name = 'Old Greymane', group = 3, monster_id = 10005, count = 1, exp = 600, gold = 250},
}
-- Bosses whom a role meets alone.
t_personalboss = {[1] = {id = 1, name = 'Greymane\'s lair', bossId = '10006', level = 1, exp = 500, gold = 200}}
-- The layers of the secret dungeon, each behind the one before. `tili`: the stamina that a sweep takes.
t_secretdupl = {
    [1] = {id = 1, name = 'Forest edge', level = 1, tili = 20, exp = 150, gold = 60},
    [2] = {id = 2, name = 'Tangled roots', level = 1, tili = 30, exp = 220, gold = 90},
    [3] = {id = 3, name = 'Heart of the glade', level = 1, tili = 40, exp = 320, gold = 130},
}
-- The dungeon of experience: its monsters, and what the first one is worth; each brings as much more.
t_liushuifuben = {[1] = {id = 1, name = 'The proving ground', level = 1, water_monster1 = '10001,10002', exp = 25}}
-- Treasure for who is quick: seconds a day, the guardian, and gold for each wolf and for the guardian.
t_treasuredupl = {
    [1] = {id = 1, name = 'The smugglers\' wood', level = 1, time = 600, bossId = 10006, gold = 15, bossGold = 300},
}
-- The trials: stages of 10000 times their chapter's number and more. `open_cond` has to be cleared before.
t_zhiyuanfb = {
    [10001] = {id = 10001, name = 'The long hunt', cond = 1, recom_power = 100, daliyNum = 3, samelevel = 1, stage = 1,
               open_cond = '', monster = '10001,2#10002,3', exp = 200, gold = 80},
    [10002] = {id = 10002, name = 'The whole pack', cond = 1, recom_power = 100, daliyNum = 2, samelevel = 2, stage = 1,
               open_cond = '10001', monster = '10001,2#10002,3', exp = 200, gold = 80},
}
t_zhiyuanfbbox = {[1] = {id = 1, name = 'Wolves', level = 1}}
-- Treasures that are handed in, by the item, and the maps where they are found.
t_zhenbao = {
    [1] = {id = 1, name = 'Teeth for the wall', imgUrl = 1003, maxSubmit = 20, exp = 15},
    [2] = {id = 2, name = 'Moonleaf for healers', imgUrl = 1004, maxSubmit = 5, exp = 60},
    [3] = {id = 3, name = 'Feathers for the elder', imgUrl = 1005, maxSubmit = 3, exp = 200},
}
t_zhenbaoMap = {
    [1] = {id = 1, name = 'Willow Vale', zhenbaoID = '1', unlockLvl = 1},
    [2] = {id = 2, name = 'Stone Hollow', zhenbaoID = '2#3', unlockLvl = 1},
}

-- The day's activities, by number. With `ShowInMission` they stand among the quests, by `index`: the text `title`, which
-- opens `panel`.
t_daily = {
    [14] = {id = 14, name = 'Bounties', ShowInMission = 1, index = 1, title = 10453, panel = 'UITongJi',
            hide = 1, type = 1, iconTypeIdx = 1, openMaxNum = 5},
    [39] = {id = 39, name = 'Dungeon of experience', ShowInMission = 0, hide = 1, type = 1, iconTypeIdx = 2, openMaxNum = 2},
    [88] = {id = 88, name = 'Secret dungeon', ShowInMission = 0, hide = 1, type = 2, iconTypeIdx = 1, openMaxNum = 3},
}
