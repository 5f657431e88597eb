-- The map: what stands where, and the way that the player goes. A tap leads there. Injected: maps, legend, ground, and on
-- it marks, names, way, goal, me.
local width = 96  -- of the ground, from 0 on
local size = 500  -- of its picture
local unit = size / width
local letter, line = 8, 19  -- how much room names take
local core, placed, tasks = Orvex.CoreEntry, Orvex.EntityConfigType, Orvex.TaskMgr.Instance
local here = Orvex.MapMgr.Instance

-- What the map shows: kind, table and colour.
local kinds = {
    {placed.ECT_NPC, 't_npc', 'text', 10412}, {placed.ECT_MONSTER, 't_monster', 'enemy', 10413},
    {placed.ECT_COLLECTION, 't_collection', 'better', 10414}, {placed.ECT_PORTAL, 't_portal', 'experience', 10415},
}

local function OnMap(place) return {x = place.x * unit, y = place.z * unit} end

local function Mark(part, sprite, colour)
    local image = part:GetComponent('Image')
    image.sprite = Orvex.AtlasManager.Instance:GetSprite('Common:' .. sprite)
    image.color = Palette.Find(colour)
end

-- All that the map's document places, with one name for each group.
local function ShowThings()
    local all, groups = {}, {}
    for _, kind in ipairs(kinds) do
        for _, thing in ipairs(core.gGameDBMgr:GetEntities(here.EnterMapId, kind[1])) do
            local row, place = _G[kind[2]][thing.configID], OnMap(thing.position)
            all[#all + 1] = {place = place, colour = kind[3]}
            local group = groups[row.name]
            if not group then
                group = {name = row.name, x = 0, top = 0, low = place.y, count = 0}
                groups[row.name], groups[#groups + 1] = group, group
            end
            group.x, group.count = group.x + place.x, group.count + 1
            group.top, group.low = math.max(group.top, place.y), math.min(group.low, place.y)
        end
    end
    Panel.Fill(marks, all, function(part, thing)
        part.node.anchoredPosition = thing.place
        Mark(part, 'knob', thing.colour)
    end)
    -- Over the group or else under it; without a name where neither is free.
    local words = {}
    local function IsFree(name, place)
        for _, word in ipairs(words) do
            local apart = (#name + #word.name) * letter / 2
            if math.abs(word.place.x - place.x) < apart and math.abs(word.place.y - place.y) < line then return false end
        end
        return true
    end
    for _, group in ipairs(groups) do
        local half = #group.name * letter / 2
        local x = math.max(half, math.min(group.x / group.count, size - half))
        for _, y in ipairs {group.top + 18, group.low - 18} do
            local place = {x = x, y = y}
            if IsFree(group.name, place) then
                words[#words + 1] = {name = group.name, place = place}
                break
            end
        end
    end
    Panel.Fill(names, words, function(part, word)
        part.node.anchoredPosition = word.place
        Panel.Text(part, nil, word.name)
    end)
end

-- The ground is drawn once, as soon as the fog between it and the camera has gone.
local fog, framesLeft
local function TakePicture()
    fog = SceneObject.Find('Fog')
    fog = fog and fog:GetComponent('Orvex.FogManager')
    if fog then fog.bFog = false end
    framesLeft = 2
end
local function FinishPicture()
    framesLeft = nil
    local stage = SceneObject.Instantiate(core.gResLoader:LoadResource('UI/Prefabs/MapCamera'))
    local camera = stage:GetComponent('Camera')
    camera:Render()
    ground:GetComponent('RawImage').texture = camera.target
    SceneObject.Destroy(stage)
    if fog then fog.bFog = true end
end

local function ShowWay()
    local player = core.gActorMgr.MainPlayer
    me:SetActive(player ~= nil)
    if not player then return end
    local node = player.object.node
    me.node.anchoredPosition = OnMap(node.position)
    me.node.localEuler = {x = 0, y = 0, z = -node.euler.y}
    local points = {}
    if player.AutoPathFind then
        points[1] = me.node.anchoredPosition
        for _, place in ipairs(player:GetRestPathPos()) do points[#points + 1] = OnMap(place) end
    end
    way:GetComponent('Orvex.MapPath'):SetPath(points)
    goal:SetActive(#points > 0)
    if #points > 0 then goal.node.anchoredPosition = points[#points] end
end

-- Through a portal where one leads there, else by the server's help.
local function GoTo(map)
    if map.id == here.EnterMapId then return end
    Quests.GiveUp()
    for _, portal in ipairs(core.gGameDBMgr:GetEntities(here.EnterMapId, placed.ECT_PORTAL)) do
        if t_portal[portal.configID].targetMap == map.id then
            return tasks.MoveToPos(core.gGameDBMgr:GetEntities(map.id, placed.ECT_BIRTH)[1].position, map.id)
        end
    end
    Panel.Ask(function() Travel.To(map.id) end, {'GE_BEGIN_LOADSCENE'})
end

-- To where the ground was tapped.
local function Walk()
    local node, pointer = goal.node, Input.pointer
    local point = Orvex.MainPanelMgr.Instance.uiCamera:ScreenToWorld({x = pointer.x, y = pointer.y, z = 1})
    node.position = {x = point.x, y = point.y, z = node.position.z}
    local at = node.anchoredPosition
    Quests.GiveUp()
    tasks.MoveToPos({x = at.x / unit, y = 0, z = at.y / unit}, 0)
    if not core.gActorMgr.MainPlayer.AutoPathFind then Common.ShowTips(Common.GetDoc(10417)) end
end

local fill
function OnShow()
    local rows = {}
    for id, row in pairs(t_map) do
        if not Trials.WayOut(row) or id == here.EnterMapId then rows[#rows + 1] = row end
    end
    table.sort(rows, function(one, other) return one.id < other.id end)
    fill(rows)
    ShowThings()
    ShowWay()
    TakePicture()
end

function OnHide()
    if fog then fog.bFog = true end
    fog, framesLeft = nil, nil
end

function Awake()
    fill = Panel.List(maps, function(part, row)
        local isHere = row.id == here.EnterMapId
        Panel.Icon(part, 'Icon', 'Common:map')
        Panel.Text(part, 'Label', row.name)
        Panel.Text(part, 'Note', Common.GetDoc(isHere and 10407 or 10408))
        Panel.Choose(part, isHere)
        Panel.OnlyClick(part, nil, function() GoTo(row) end)
    end)
    local signs = {{'up', 'accentEdge', 10410}, {'pin', 'accent', 10411}}
    for _, kind in ipairs(kinds) do signs[#signs + 1] = {'knob', kind[3], kind[4]} end
    Panel.Fill(legend, signs, function(part, sign)
        Mark(Panel.Part(part, 'Mark'), sign[1], sign[2])
        Panel.Text(part, 'Label', Common.GetDoc(sign[3]))
    end)
    Panel.Click(ground, nil, Walk)
end

function Update()
    if framesLeft then framesLeft = framesLeft - 1 end
    if framesLeft == 0 then FinishPicture() end
    ShowWay()
end
