-- What the player's main quest and bounty ask for, and the way there.
Quests = {}

local core, tasks, maps = Orvex.CoreEntry, Orvex.TaskMgr.Instance, Orvex.MapMgr.Instance
local main, bounty = Orvex.OtherTaskType.Quest, Orvex.OtherTaskType.TongJi
local placed = Orvex.EntityConfigType
local offered, underWay, isMet = 0, 1, 2  -- states
local talking, beating, gathering = 1, 2, 4
local praise = 1.5  -- seconds for which the last quest's end is seen

local function Current()
    local quest = tasks:GetCurTaskMsg(tasks:GetCurTypeTaskId(main))
    return quest, quest and t_maintask[quest.id]
end

-- Whom or what the quest asks for, and how many.
function Quests.Goal(row)
    local goal, count = row.questGoals:match('^(%d+),?(%d*)$')
    return tonumber(goal), tonumber(count) or 1
end

local function CountOf(quest)
    local goal = quest.goalsList[1]
    return goal and goal.curCount or 0
end

-- What is to be done next, in a few words.
function Quests.Note(quest, row)
    local goal, count = Quests.Goal(row)
    if quest.state == offered then return row.npc and Common.GetDoc(10401, t_npc[row.npc].name) or '' end
    if quest.state == isMet then return Panel.Coloured(Common.GetDoc(10402, t_npc[row.finishNpc].name), 'better') end
    if row.kind == talking then return Common.GetDoc(10401, t_npc[goal].name) end
    local what = row.kind == beating and t_monster[goal] or t_collection[goal]
    return what.name .. ' ' .. Panel.Coloured(('%d / %d'):format(CountOf(quest), count), 'accent')
end

-- Where the nearest of them stands, and in which map. The present map comes first.
local function Find(kind, id)
    local here, all = maps.EnterMapId, {}
    for map in pairs(t_map) do all[#all + 1] = map end
    table.sort(all, function(one, other) return (one == here and 0 or one) < (other == here and 0 or other) end)
    local from = tasks.MyPlayPos()
    for _, map in ipairs(all) do
        local nearest, distance
        for _, entity in ipairs(core.gGameDBMgr:GetEntities(map, kind)) do
            local place = entity.position
            local away = (place.x - from.x) ^ 2 + (place.z - from.z) ^ 2
            if entity.configID == id and (not nearest or away < distance) then nearest, distance = place, away end
        end
        if nearest then return nearest, map end
    end
end

-- Whether portals lead from one map to the other.
local function IsWay(from, to, seen)
    seen[from] = true
    for _, portal in ipairs(core.gGameDBMgr:GetEntities(from, placed.ECT_PORTAL)) do
        local next = t_portal[portal.configID].targetMap
        if next == to or next and not seen[next] and IsWay(next, to, seen) then return true end
    end
    return false
end

-- The type of the task whose run rests: on the way into another map, and while others have taken all that was to be
-- gathered. Only whoever is on no run strikes back.
local resting
local isTravelling  -- then only the next map ends the rest: it may still have to be downloaded

-- Ends the run and its fight, which without a goal would lead on to ever stronger monsters.
function Quests.GiveUp()
    if tasks.RunTaskType > 0 then core.gAutoAIMgr.AutoFight = false end
    tasks:ResetAutoTaskType()
    resting = nil
end

-- For a task of that type.
local function Go(type, kind, id, distance, arrive)
    resting = nil
    local place, map = Find(kind, id)
    if not place then return tasks:ResetAutoTaskType() end
    local here = maps.EnterMapId
    if map ~= here and not IsWay(here, map, {}) then
        tasks:ResetAutoTaskType()
        if Trials.WayOut() then return Common.ShowTips(Common.GetDoc(10417)) end
        Travel.To(map)
        resting, isTravelling = type, true
        return
    end
    local isOnTheWay = core.gAutoPathFindMgr:AutoMoveToPos(place, map, function(how)
        if how == 0 and tasks.RunTaskType == type then arrive() end
    end, nil, distance)
    if isOnTheWay then tasks:ChangeToUnTaskPos(place, map, type) end
end

local function TalkTo(npc)
    Go(main, placed.ECT_NPC, npc, 2.5, function()
        -- Whatever is open would be back after the talk.
        if not tasks.IsNoneOpen then Orvex.MainPanelMgr.Instance:Open('UIMain') end
        Orvex.PlayerData.Instance.Npc:OpenNpcTk(npc, 0)
    end)
end

local function Gather(id)
    local from, nearest, distance = tasks.MyPlayPos(), nil, nil
    for _, thing in ipairs(core.gEntityMgr:GetAllCollections()) do
        local place = thing.node.position
        local away = (place.x - from.x) ^ 2 + (place.z - from.z) ^ 2
        if thing.ConfigID == id and (not nearest or away < distance) then nearest, distance = thing, away end
    end
    if nearest then return CommonTools.RunToCollect(nearest.ServerID) end
    tasks:ResetAutoTaskType()
    resting, isTravelling = main, false
end

local function Hunt(type, monster)
    Go(type, placed.ECT_MONSTER, monster, 4, function() core.gAutoAIMgr.AutoFight = true end)
end

-- Leads the player to what the quest asks for next. There it talks, fights or gathers by itself.
function Quests.Run()
    local quest, row = Current()
    if not row then return tasks:ResetAutoTaskType() end
    local goal = Quests.Goal(row)
    if quest.state == offered then return TalkTo(row.npc) end
    if quest.state == isMet then return TalkTo(row.finishNpc) end
    if row.kind == talking then return TalkTo(goal) end
    if row.kind == beating then return Hunt(main, goal) end
    Go(main, placed.ECT_COLLECTION, goal, 6, function() Gather(goal) end)
end

-- The bounty that the player has accepted, and whether it only has to be paid out; nothing without one.
function Quests.Bounty()
    local order = tasks.otherQuestList[bounty]
    if order and order.state ~= offered then return t_tongjitask[order.id], order.state == isMet end
end

-- Leads to the bounty's monsters, or to its reward.
function Quests.RunBounty()
    local row, isPayable = Quests.Bounty()
    if isPayable then return Panel.Open('UITongJi') end
    if row then Hunt(bounty, row.monster_id) end
end

-- What somebody says about the quest, the player's answer, and what that does; nothing when it isn't theirs.
function Quests.Talk(npc)
    local quest, row = Current()
    if not row then return end
    if quest.state == offered and row.npc == npc then
        return row.ask, Common.GetDoc(10403), function()
            tasks.Send_CS_AcceptQuest(row.id)
            Common.Raise('GE_CS_AcceptQuest')
        end
    end
    if quest.state == isMet and row.finishNpc == npc then
        return row.thanks, Common.GetDoc(10404), function() tasks:Send_CS_FinishQuest(row.id, 1, main) end
    end
end

-- The player talks with somebody, which may be what the quest asks for.
function Quests.Meet(npc)
    local quest, row = Current()
    if not row or quest.state ~= underWay or row.kind ~= talking or Quests.Goal(row) ~= npc then return end
    local click = Orvex.MsgData_cQuestClick()
    click.questId = row.id
    core.netMgr:send(Orvex.NetMsgDef.C_QuestClick, click)
end

-- A quest that the player ran for goes on.
Common.AutoTaskContinue = Quests.Run

Common.Hear('GE_SC_ENTER_GAME', function(event)
    if event and event.intParameter == 0 then tasks.Send_CS_QueryQuest() end
end)

local function GoOn()
    if resting then tasks.RunTaskType, resting = resting, nil end
    if tasks.RunTaskType == main then
        Quests.Run()
    elseif tasks.RunTaskType == bounty then
        Quests.RunBounty()
    end
end
-- What is fulfilled ends the fight: the hunt for the other one goes on.
local function GoOnHunting(type)
    if tasks.RunTaskType == type and not core.gAutoAIMgr.AutoFight then GoOn() end
end

Common.Hear('GE_CC_TaskUpdate', function(event)
    -- What the quest asks for glows, also what is in sight already.
    for _, thing in ipairs(core.gEntityMgr:GetAllCollections()) do thing:TriggerCreate() end
    if not event then return end
    local changes, quest, row = Orvex.TaskMgr.TaskEnum, Current()
    if event.intParameter == changes.update and quest and quest.state == isMet then GoOnHunting(bounty) end
    if tasks.RunTaskType ~= main then return end
    if event.intParameter == changes.finish then
        Tween.Wait(praise):OnDone(function()
            if tasks.RunTaskType == main then Quests.Run() end
        end)
    elseif row and event.intParameter == changes.update then
        local wantsMore = row.kind == gathering and CountOf(quest) > 0
        if quest.state == isMet or wantsMore then Quests.Run() end
    end
end)

-- Those who were hunted come back, and would beat whoever reads the board among them.
local function LeaveTheHunt()
    local here = maps.EnterMapId
    tasks.MoveToPos(core.gGameDBMgr:GetEntities(here, placed.ECT_BIRTH)[1].position, here)
end

local wasPayable = false
Common.Hear('GE_CC_OtherQuestUpdate', function()
    local row, isPayable = Quests.Bounty()
    if tasks.RunTaskType == bounty and (not row or isPayable) then
        tasks:ResetAutoTaskType()
        if isPayable then
            LeaveTheHunt()
            if tasks.IsNoneOpen then Quests.RunBounty() end
        end
    end
    if isPayable and not wasPayable then GoOnHunting(main) end
    wasPayable = isPayable
end)

-- A cut-scene or film holds the run. Where it came in place of a talk, that follows.
local isFilmOn = false
local function Hold()
    local player = core.gActorMgr.MainPlayer
    if player then player:StopMove(true) end
end
Common.Hear('GE_CC_StoryStart', Hold)
Common.Hear('GE_VIDEO_STARTS_PLAYING', function()
    isFilmOn = true
    Hold()
end)
Common.Hear('GE_VIDEO_PLAYBACK_COMPLETED', function()
    isFilmOn = false
    GoOn()
end)
Common.Hear('GE_CC_StoryEnd', function(event)
    if maps.IsLoading then return end
    local scene = t_animation[event.intParameter]
    if scene and scene.quest == 3 then
        Orvex.NPCTools.Instance:OpenNpcTk(t_maintask[scene.questid].finishNpc, 0)
    else
        GoOn()
    end
end)

Common.Hear('GE_LOADSCENE_FINISH', function()
    if Trials.WayOut() then return Quests.GiveUp() end
    if resting then GoOn() end
end)

-- Whoever acts by hand has given the run up.
for _, event in ipairs {'CC_MyTakeAction', 'JOYSTICK_DOWN', 'CLEANUP_USER_DATA'} do
    Common.Hear('GE_' .. event, Quests.GiveUp)
end

-- Whether the player could act, and does nothing.
function Quests.IsIdle()
    local standing, alert = 2, 3  -- states of actors
    local player, state = core.gActorMgr.MainPlayer, Orvex.NPCTools.PlayerState
    return player and (state == standing or state == alert) and not player.AutoPathFind and not maps.IsLoading and
               not isFilmOn and Orvex.PlotAniMgr.Instance.CurID == 0
end

-- Much can break a run off: a stun, a death, a lost link, somebody who was first at the last leaf. Who then stands for
-- some seconds takes the step up again, for nobody strikes back on a run.
local patience, idle = 3, 0  -- seconds
local function Watch()
    Tween.Wait(1):OnDone(Watch)
    local isOn = resting and not isTravelling or tasks.RunTaskType > 0
    local stands = isOn and not core.gAutoAIMgr.AutoFight and core.netMgr:IsNetConnectted() and Quests.IsIdle()
    idle = stands and idle + 1 or 0
    if idle < patience then return end
    idle = 0
    GoOn()
end
Watch()

-- Else it stands for the others where the link was lost, or where it went then.
local function TellPlace(player)
    local from = player:GetPosition()
    local to = player:GetRestPathPos()[1] or from
    local function Thousandths(value) return math.floor(value * 1000 + 0.5) end
    Orvex.NetLogicGame.Instance:SendReqMoveTo(Thousandths(from.x), Thousandths(from.z), Thousandths(to.x),
                                              Thousandths(to.z))
end

-- Answers may have been lost with the link, and the list that the server sends only adds to what is known.
local isListOld = false
Common.Hear('GE_SC_QueryQuestResult', function(event)
    if not isListOld then return end
    isListOld = false
    local listed = {}
    for _, quest in ipairs(event.msgParameter.questList) do listed[quest.id] = true end
    for id in pairs(tasks.questList) do
        if not listed[id] then
            local gone = Orvex.MsgData_sQuestDele()
            gone.id = id
            Common.Raise('GE_SC_QuestDel', {msgParameter = gone})
        end
    end
end)

function Quests.OnLinkBack()
    isListOld = true
    tasks.Send_CS_QueryQuest()
    -- Whoever got off the horse meanwhile still rides for the others.
    local player, rides = core.gActorMgr.MainPlayer, Orvex.PlayerData.Instance.RideData
    if player and not player.IsRiding then rides:SendChangeRideStateRequest(0) end
    if player then TellPlace(player) end
    if resting and not maps.IsLoading then GoOn() end
end
