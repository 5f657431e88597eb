-- The ladder of duels: who can be challenged, and how the role stands. Injected: list, page, money, reward, more,
-- challenge.
local arena = Orvex.ArenaMgr.Instance
local fill, chosen

-- Seconds until the next challenge.
local function Pause()
    local info = arena.MeArenaInfo
    return info and math.max(0, info.CD - (os.time() - arena.MeInfoTime)) or 0
end

local function ShowRow(row, rival)
    Panel.Icon(row, 'Icon', 'Common:role')
    Panel.Text(row, 'Label', Community.Plain(rival.Name))
    Panel.Text(row, 'Note', Common.GetDoc(10454, rival.Rank .. '&' .. Panel.Number(rival.Power)))
end

local shownPause
local function ShowStanding()
    local info = arena.MeArenaInfo
    if not info then return end
    shownPause = Pause()
    local left = info.MaxChallengeTimes - info.ChallengeTimes
    Panel.Heading(page, 'Heading', {icon = 'Common:arena'}, Login.role.name, Common.GetDoc(10455, tostring(info.Rank)))
    Panel.Figures(page, 'Figures', {
        {Common.GetDoc(10203), Panel.Number(Orvex.PlayerData.Instance.BaseAttr.Power)},
        {Common.GetDoc(10457), tostring(left)},
        {Common.GetDoc(10458), tostring(info.WinTimes)},
        {Common.GetDoc(10459), shownPause > 0 and Common.GetDoc(10041, tostring(shownPause)) or Common.GetDoc(10472)},
    })
    Panel.Enable(reward, nil, info.IsRewarded == 0)
    Panel.Text(more, 'Label', Common.GetDoc(shownPause > 0 and 10463 or 10461))
    Panel.Enable(challenge, nil, chosen ~= nil and left > 0 and shownPause == 0)
end

local function ShowList()
    chosen = nil
    local rivals = {}
    for i, rival in ipairs(arena.ChallengeList) do rivals[i] = rival end
    fill(rivals, #rivals)
    ShowStanding()
end

local function ShowRecords()
    local lines = {}
    for i, record in ipairs(arena.Records) do
        if i > 12 then break end
        lines[i] = Common.Phrase(record.ID == 1 and 10464 or 10465, {Community.Plain(record.Name)})
    end
    Panel.Text(page, 'Records', table.concat(lines, '\n'))
end

function Awake()
    Panel.Money(self, money)
    fill = Panel.List(list, ShowRow, Common.GetDoc(10473), function(rival)
        chosen = rival
        ShowStanding()
    end)
    Panel.Click(challenge, nil, function() arena.SendReqChallenge(chosen.Rank) end, {'GE_BEGIN_LOADSCENE'})
    Panel.Click(reward, nil, arena.SendReqReward, {'GE_SC_ARENA_INFO'})
    Panel.Click(more, nil, function()
        if Pause() > 0 then
            return Panel.Buy(Common.GetDoc(10463), t_constsbyname.pausePrice.val1, arena.SendReqBuyCD)
        end
        Panel.Buy(Common.GetDoc(10461), t_constsbyname.entryPrice.val1, arena.SendReqBuyTimes)
    end, {'GE_SC_ARENA_INFO'})
    Panel.Hear(self, 'GE_SC_ARENA_INFO', ShowStanding)
    Panel.Hear(self, 'GE_SC_ARENA_LIST', ShowList)
    Panel.Hear(self, 'GE_SC_ARENA_RECORD', ShowRecords)
    for _, event in ipairs {'BUY_TIMES', 'BUY_CD', 'REWARD_RESULT'} do
        Panel.Hear(self, 'GE_SC_ARENA_' .. event, function(answer)
            if answer.intParameter ~= 0 then return Common.ShowTips(Common.GetDoc(10052)) end
            arena.SendReqArenaInfo()
        end)
    end
    Panel.Hear(self, 'GE_SC_ARENA_CHALLENGE_RESULT', function(answer)
        if answer.msgParameter.Result > 1 then Common.ShowTips(Common.GetDoc(10052)) end
    end)
end

function OnShow()
    arena.SendReqArenaInfo()
    arena.SendReqArenaList(1)
    arena.SendReqRecord()
    ShowList()
    ShowRecords()
end

function Update()
    if shownPause and shownPause ~= Pause() then ShowStanding() end
end
