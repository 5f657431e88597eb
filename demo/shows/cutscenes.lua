-- The cut-scenes: the elder tells of the wolves once their quest is taken, to the end and skipped; a portal taken in the
-- middle of one; a film; and the boss who is met alone. Each plays once for each role.
local core, panels, maps = Orvex.CoreEntry, Orvex.MainPanelMgr.Instance, Orvex.MapMgr.Instance
local scenes, tasks = Orvex.PlotAniMgr.Instance, Orvex.TaskMgr.Instance
local function Picture(name) Show.Picture('build/play/cutscenes_' .. name .. '.png') end
local function Quest() return tasks:GetCurTaskMsg(tasks:GetCurTypeTaskId(1)) end
local function IsIn(map)
    return function()
        return maps.EnterMapId == map and not maps.IsLoading and panels:IsShow('UIMain') and core.gActorMgr.MainPlayer
    end
end
local function Report(when)
    Show.Log(('%s: cut-scene %d, stick %s, fight held %s, on the way to task %d'):format(
        when, scenes.CurID, tostring(core.gJoystickMgr.IsShow and core.gJoystickMgr.enabled),
        tostring(core.gAutoAIMgr.IsSuspend), Orvex.TaskMgr.RunTaskType))
end
local function Answer(what)
    Show.WaitFor(what, function()
        local talk = panels:GetLoadedPanel('NPCCommonTkPanel')
        return panels:IsShow('NPCCommonTkPanel') and Panel.Part(talk.object, 'Panel/Answers/Answer').active
    end, 30)
    Show.Wait(0.5)
    Show.Tap('NPCCommonTkPanel', 'Panel/Answers/Answer')
end

Show.WaitFor('the first quest', function() return core.gActorMgr.MainPlayer and Quest() end, 60)
for id in pairs(t_animation) do Orvex.PlayerUtil.DeleteKey('CUT_SCENE_' .. id) end  -- of an earlier show
SceneObject.Find('BossEntrance'):GetComponent('Orvex.StoryPlayCountSave'):Set(0)
Show.Tap('UIMain', 'TaskAndTeam/Pages/Quests/Content/Quest')
Answer('the elder knows the player')
Answer('he asks for help')
Show.WaitFor('his cut-scene', function() return scenes.CurID == 1 end)
Report('meanwhile')
for i, name in ipairs {'comes', 'tells', 'tells_on', 'points', 'points_on', 'goes'} do
    Show.Wait(({0.6, 1.6, 1.6, 1.8, 0.8, 1.2})[i])
    Picture(name)
end
Show.WaitFor('its end', function() return scenes.CurID == 0 end)
Report('after its end')
Show.Wait(1.5)
Picture('after')
tasks:ResetAutoTaskType()
core.gActorMgr.MainPlayer:StopMove(true)

Orvex.PlotAniMgr.PlayCutScene(2, nil)
Show.Wait(3.5)
Picture('thanks')
Show.WaitFor('the talk after it', function() return panels:IsShow('NPCCommonTkPanel') end)
panels:ReturnPrePanel(true)

Orvex.PlotAniMgr.PlayCutScene(3, nil)
Show.WaitFor('the film', function() return panels:IsShow('UIMovie') end)
Show.Wait(4)
Picture('film')
Show.WaitFor('its end', function() return not panels:IsShow('UIMovie') end)

-- Asked for by its number it plays anew only where its row says so.
t_animation[1].time = 2
local ended = 0
Orvex.PlotAniMgr.PlayCutScene(1, function() ended = ended + 1 end)
Show.Wait(2.5)
local overlay = SceneObject.Find('TipCutScene')
local button = Panel.Part(overlay, 'Skip').node
local at = panels.uiCamera:WorldToScreen(button.position)
Show.Drag({{at.x - 40, at.y + 20, at.x - 40, at.y + 20}}, 0.1)
Show.Wait(0.3)
Report('skipped')
Picture('skipped')

Orvex.PlotAniMgr.PlayCutScene(1, function() ended = ended + 1 end)
Show.Wait(2)
Orvex.NetLogicGame.Instance:SendReqEnterPersonalBoss(1)
Show.WaitFor('the lair', IsIn(1005), 60)
Show.Wait(0.3)
Report('after a change of the map')
Show.Log('calls: ' .. ended)
for _, name in ipairs {'boss', 'boss_howls', 'boss_stands'} do
    Picture(name)
    Show.Wait(1)
end
Show.Wait(2)
Picture('boss_after')
Orvex.NetLogicGame.Instance:SendReqQuitPersonalBoss()
Show.WaitFor('home', IsIn(1001), 60)
Show.Log('the end')
