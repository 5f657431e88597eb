-- What the player is asked to do, a dungeon's progress first, then quests, a bounty, and the day's activities; a tap leads
-- there. Injected: list, and empty, which is said without any.
local tasks, day = Orvex.TaskMgr.Instance, Orvex.DailyMsgMgr.Instance
local bounties = 14  -- the activity: no line of its own while one is under way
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
    local activities = {}
    for id, activity in pairs(tasks.dailyActivyList) do
        if day:GetLessDailyNum(id) > 0 and not (id == bounties and bounty) then
            activities[#activities + 1] = activity
        end
    end
    table.sort(activities, function(one, other) return one.index < other.index end)
    for _, activity in ipairs(activities) do
        local row = t_daily[activity.id]
        entries[#entries + 1] = {name = Common.GetDoc(row.title), part = 'Activity',
                                 words = Common.GetDoc(10487, tostring(day:GetLessDailyNum(activity.id))),
                                 go = function() Panel.Open(row.panel) end}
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
    for _, event in ipairs {'CC_TaskUpdate', 'CC_OtherQuestUpdate', 'CC_DailyActivyTaskUpdate', 'RESLEVEL_END',
                            'SimpleSecrectDuplTrace', 'WaterDungeonProgress', 'TreasureRemainTime'} do
        Panel.Hear(self, 'GE_' .. event, Show)
    end
end
function Start() Show() end

function OnDestroy()
    if later then later:Kill(false) end
end
