-- What the player is asked to do, a dungeon's progress first and a bounty last; a tap leads there. Injected: list, and
-- empty, which is said without any.
local tasks = Orvex.TaskMgr.Instance
local later  -- shows it again once a second has passed

local function Show()
    if later then later:Kill(false) end
    local entries, dungeon = {}, Trials.Progress()
    if dungeon then entries[1] = dungeon end
    for id, quest in pairs(tasks.questList) do
        local row = t_maintask[id]
        if row then entries[#entries + 1] = {name = row.name, words = Quests.Note(quest, row), go = Quests.Run} end
    end
    local bounty, isPayable = Quests.Bounty()
    if bounty then
        local words = isPayable and Panel.Coloured(Common.GetDoc(10442), 'better') or
                      Common.GetDoc(10493, bounty.count .. '&' .. t_monster[bounty.monster_id].name)
        entries[#entries + 1] = {name = Common.GetDoc(10441, bounty.name), words = words, go = Quests.RunBounty,
                                 part = 'Bounty'}
    end
    empty:SetActive(#entries == 0)
    Panel.Fill(list, entries, function(part, entry)
        part.name = entry.part or 'Quest'
        Panel.Text(part, 'Label', entry.name)
        Panel.Text(part, 'Note', entry.words)
        Panel.OnlyClick(part, nil, entry.go)
    end)
    later = dungeon and dungeon.runs and Tween.Wait(1):OnDone(Show) or nil
end

function Awake()
    for _, event in ipairs {'CC_TaskUpdate', 'CC_OtherQuestUpdate', 'SimpleSecrectDuplTrace', 'WaterDungeonProgress',
                            'TreasureRemainTime'} do
        Panel.Hear(self, 'GE_' .. event, Show)
    end
end
function Start() Show() end

function OnDestroy()
    if later then later:Kill(false) end
end
