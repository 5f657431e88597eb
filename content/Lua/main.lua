-- The client runs this first. It finds everything of the game by the global tables that these scripts make.
for _, name in ipairs {
    'Common',
    'ConfigData',
    'Translate',
    'QualityManager',
    'ModelManager',
    'Net',
    'Bag',
    'Revival',
    'Login',
    'Account',
    'Travel',
    'Quests',
    'Community',
    'Transform',
    'Places',
    'Trials',
    'Tour',
    'Show',
    'UI/Panel',
    'UI/People',
    'UI/Person',
    'UI/Options',
    'UI/RichText',
    'Head',
    'Chat',
    'Friends',
    'Guild',
    'Mail',
    'Growth',
    'VideoPlayerManager',
} do
    require('Lua/' .. name)
end

-- The start of the game and the way into the world are called until they are done. All is loaded by now.
function InitGame()
    QualityManager.Apply()
    return true
end
function InitEnter() return true end
function GetInitProgress() return 1 end
