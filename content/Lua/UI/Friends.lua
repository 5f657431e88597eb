-- Whom the role knows. Injected: frame.
local friends = Orvex.PlayerData.Instance.FriendData
local yes = 1
local show, open

-- A record of the server, or what the model has made of one.
local function Row(role, note)
    local id, name = role.RoleID, Community.Plain(role.RoleName)
    return {label = name, note = note, value = Panel.Number(role.Power), call = function() Community.Open(id, name) end}
end

local function Known(list)
    return function()
        local rows = {}
        for i, role in ipairs(friends[list]) do
            rows[i] = Row(role, Common.GetDoc(role.OnlineStatus == 0 and 10341 or 10356, tostring(role.Level)))
            rows[i].isOff = role.OnlineStatus ~= 0
        end
        return rows
    end
end

-- The same with a way off the list.
local function Listed(list, relation, note)
    local forget = {{text = 10702, call = function(id) friends.SendRemoveRelationRequest(id, relation) end}}
    return function()
        local rows, all = Known(list)(), friends[list]
        for i, role in ipairs(all) do
            rows[i].note = note and note(role) or rows[i].note
            rows[i].time = role.RecentTime
            rows[i].call = function() Community.Open(role.RoleID, Community.Plain(role.RoleName), forget) end
        end
        return rows
    end
end

local Enemies = Listed('EnemyList', Orvex.RelationType.RELATION_TYPE_ENEMY, function(role)
    return Common.GetDoc(10700, role.Level .. '&' .. role.BeKillNum)
end)

-- With whom the role has last talked stands first.
local RecentOnes = Listed('RecentList', Orvex.RelationType.RELATION_TYPE_RECENT)
local function Recent()
    local rows = RecentOnes()
    table.sort(rows, function(one, other) return one.time > other.time end)
    return rows
end

local function Around()
    local rows = {}
    for i, role in ipairs(friends.RecommendList) do rows[i] = Row(role, Common.GetDoc(10037, tostring(role.Level))) end
    return rows
end

local function Requests()
    local rows = {}
    for i, role in ipairs(friends.AddApplyList) do
        rows[i] = {label = Community.Plain(role.Name), note = Common.GetDoc(10037, tostring(role.Level)),
                   value = Common.GetDoc(10343), answers = {'GE_FRIEND_INFO'}, call = function()
                       friends.SendApproveOnRequest(role.ID, yes)
                       friends:RemoveAddApplyInfo(role.ID)
                       show()
                   end}
    end
    return rows
end

function OnShow() open() end

function Awake()
    local search = {hint = 10357, text = 10358, most = 32, call = function(name) friends.SendFindRequest(name) end}
    show, open = Panel.People(frame, {
        {title = 10337, empty = 10359, rows = Known 'FriendList', field = search, ask = friends.SendFriendInfoRequest},
        {title = 10398, empty = 10378, rows = Recent},
        {title = 10399, empty = 10701, rows = Enemies},
        {title = 10348, empty = 10349, rows = Around, field = search,
         ask = function() friends:SendAskRecommendListRequest() end},
        {title = 10352, empty = 10353, rows = Requests, waits = function() return #friends.AddApplyList > 0 end},
        {title = 10382, empty = 10383, rows = Known 'BlackList'},
    })
    for _, event in ipairs {'INFO', 'REMOVE_RELATION', 'ONLINE_STATUS', 'RECOMMEND_LIST', 'ADD_APPLY'} do
        Panel.Hear(self, 'GE_FRIEND_' .. event, function() show() end)
    end
    Panel.Hear(self, 'GE_FRIEND_FIND', function()
        local found = friends.FindRole
        if found.ID == 0 then return Common.ShowTips(Common.GetDoc(10384)) end
        Community.Open(found.ID, found.Name)
    end)
end
