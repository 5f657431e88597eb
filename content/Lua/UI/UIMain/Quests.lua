-- What the player is asked to do; a tap on it leads there. Injected: list, and empty, which is said
-- without any.
local tasks = Orvex.TaskMgr.Instance

local function Show()
    local quests = {}
    for id, quest in pairs(tasks.questList) do
        if t_maintask[id] then quests[#quests + 1] = quest end
    end
    empty:SetActive(#quests == 0)
    Panel.Fill(list, quests, function(part, quest)
        local row = t_maintask[quest.id]
        Panel.Text(part, 'Label', row.name)
        Panel.Text(part, 'Note', Quests.Note(quest, row))
        local clicks = part:GetComponent('Button').onClick
        clicks:RemoveAllListeners()
        clicks:AddListener(Quests.Run)
    end)
end

function Awake() Panel.Hear(self, 'GE_CC_TaskUpdate', Show) end
function Start() Show() end
