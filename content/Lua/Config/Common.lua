-- Tables that several features share.

-- When a function of the game is at hand: from the start, or from a level on.
t_funcopen = {
    [1] = {id = 1, name = 'Bag', defaultOpen = true},
    [2] = {id = 2, name = 'Skills', defaultOpen = true},
    [3] = {id = 3, name = 'Mounts', level = 2},
}

-- What the server tells by number; {1}, {2} ... are filled in. `channel`: where it stands in the chat, 0 nowhere. A
-- `link`, in square brackets, calls `linkScript` with `linkParam`. `type` 4: also a tip.
t_sysnotice = {
    [1] = {id = 1, text = 'Welcome to Willow Vale.', type = 1, channel = 1},
    [2] = {id = 2, text = 'You have new mail. ', type = 1, channel = 1, link = '[Read it]', linkScript = 'Panel.Open',
           linkParam = 'UIMail'},
    [3] = {id = 3, text = '{1} can\'t be asked now.', type = 4, channel = 0},
    [4] = {id = 4, text = '{1} is away and will be asked later.', type = 4, channel = 0},
    [5] = {id = 5, text = 'Your contribution is too small.', type = 4, channel = 0},
}
-- Mails that the server tells by number.
t_mail = {
    [1] = {id = 1, title = 'Welcome',
           words = 'Willow Vale is glad to see you. The potions will help you against the wolves by the river.'},
    [2] = {id = 2, title = 'A gift', words = 'The people beyond the bridge thank everybody who keeps the road safe.'},
    [3] = {id = 3, title = 'News', words = 'Old Greymane has been seen near the camp again. Go there in company.'},
}
-- `pos`: 1 and 2 over the world, 4 in the chat, 5 as a tip.
t_notice = {
    [1] = {id = 1, text = '{1} has beaten Old Greymane!', pos = '14', channel = 1},
    [2] = {id = 2, text = '{1} has come to Willow Vale.', pos = '4', channel = 1},
    [10000] = {id = 10000, pos = '4', channel = 1},  -- brings its own text
}
-- The picture for what players type as "{smile}".
t_emoji = {}
for _, name in ipairs {'smile', 'laugh', 'wink', 'sad', 'cry', 'angry', 'wow', 'love'} do
    t_emoji[name] = 'Emoji:' .. name
end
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
-- What the members of a guild can learn. `funds`: what the guild pays to offer it; `price`: the member's contribution
-- for the first level, and as much more for each further one.
t_guildskill = {}
for id, name in ipairs {'Might', 'Guard', 'Vigour', 'Aim', 'Grace', 'Fury', 'Patience', 'Luck'} do
    t_guildskill[id] = {id = id, name = name, funds = 20, price = 5}
end
-- Under what the analytics service counts the player's steps, for each store.
t_submittoken = {}
for id, name in ipairs {
    'loginFailMessage', 'registration', 'loginType', 'next_day_login', 'createdRole', 'moveToCreatedRole', 'finishGuide',
    'initiatedPurchase', 'finishPurchase', 'firstTimeBuyer', 'upgradeRole_lv2', 'upgradeRole_lv10', 'upgradeRole_lv50',
} do
    t_submittoken[id] = {id = id, eventname = name, googletoken = ('goog%02d'):format(id),
                         onetoken = ('ones%02d'):format(id), samsungtoken = ('sams%02d'):format(id)}
end
