-- The player's first quests, by taps on the tracker and answers alone: to talk, to beat wolves, to gather; and the map.
local core, tasks = Orvex.CoreEntry, Orvex.TaskMgr.Instance
local panels = Orvex.MainPanelMgr.Instance
local function Picture(name) Show.Picture('build/play/quests_' .. name .. '.png') end
local function Quest() return tasks:GetCurTaskMsg(tasks:GetCurTypeTaskId(1)) end
local function Follow() Show.Tap('UIMain', 'TaskAndTeam/Pages/Quests/Content/Quest') end
local function Answer(what, seconds)
    Show.WaitFor(what, function()
        local talk = panels:GetLoadedPanel('NPCCommonTkPanel')
        return panels:IsShow('NPCCommonTkPanel') and Panel.Part(talk.object, 'Panel/Answers/Answer').active
    end, seconds)
    Show.Wait(0.5)
    Picture(what:gsub(' ', '_'))
    Show.Tap('NPCCommonTkPanel', 'Panel/Answers/Answer')
end

Show.WaitFor('the first quest', function() return core.gActorMgr.MainPlayer and Quest() end, 60)
Follow()
Answer('the elder knows the player', 20)
Show.Wait(0.5)
Picture('complete')
Answer('he asks for help', 20)
Show.WaitFor('the first wolf', function() return Quest().goalsList[1].curCount > 0 end, 60)
Picture('wolves')
Show.WaitFor('the last wolf', function() return Quest().state == 2 end, 120)

Show.Tap('UIMain', 'Map')
Show.Wait(1)
Picture('map')
panels:Open('UIMain')
Answer('the elder thanks', 40)
Answer('the smith asks', 40)
Show.WaitFor('a leaf', function() return Quest().goalsList[1].curCount > 0 end, 40)
Picture('leaf')
Answer('the smith thanks', 60)
