-- Whom the role knows. Injected: frame.
local friends = Orvex.PlayerData.Instance.FriendData
local yes = 1
local show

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

local function Around()
    local rows = {}
    for i, role in ipairs(friends.RecommendList) do rows[i] = Row(role, Common.GetDoc(10037, tostring(role.Level))) end
    return rows
end

local function Requests()
    local rows = {}
    for i, role in ipairs(friends.AddApplyList) do
        rows[i] = {label = Community.Plain(role.Name), note = Common.GetDoc(10037, tostring(role.Level)),
                   value = Common.GetDoc(10343), call = function()
                       friends.SendApproveOnRequest(role.ID, yes)
                       friends:RemoveAddApplyInfo(role.ID)
                       show()
                   end}
    end
    return rows
end

function OnShow() show(1) end

function Awake()
    local search = {hint = 10357, text = 10358, most = 32, call = function(name) friends.SendFindRequest(name) end}
    show = Panel.People(frame, {
        {title = 10337, empty = 10359, rows = Known 'FriendList', field = search},
        {title = 10348, empty = 10349, rows = Around, field = search,
         ask = function() friends:SendAskRecommendListRequest() end},
        {title = 10352, empty = 10353, rows = Requests},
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
