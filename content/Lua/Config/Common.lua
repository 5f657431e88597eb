-- Tables that several features share.

-- When a function of the game is at hand: from the start, or from a level on.
t_funcopen = {
    [1] = {id = 1, name = 'Bag', defaultOpen = true},
    [2] = {id = 2, name = 'Skills', defaultOpen = true},
    [3] = {id = 3, name = 'Mounts', level = 2},
}

t_sysnotice = {[1] = {id = 1, text = 'Welcome to Willow Vale.'}}
t_notice = {[1] = {id = 1, text = '{0} has beaten Old Greymane!'}}
t_emoji = {['/smile'] = 'smile', ['/wave'] = 'wave'}
t_activity = {[1] = {id = 1, name = 'Night of lanterns', map = 1003}}
t_worldboss = {[1] = {id = 1, monster = 10005}}
t_teamtarget = {
    [1] = {id = 1, name = 'Wolf hunt', TagType = 1},
    [1000] = {id = 1000, name = 'Anything', TagType = 1},  -- what a team is for until it has another target
}
t_guildpos = {
    [1] = {id = 1, posname = 'Member'}, [2] = {id = 2, posname = 'Elite'}, [3] = {id = 3, posname = 'Elder'},
    [4] = {id = 4, posname = 'Deputy'}, [5] = {id = 5, posname = 'Leader'},
}
t_submittoken = {[1] = {id = 1, eventname = 'login', token = 'demo01'}}
