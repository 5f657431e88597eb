-- How much damage still breaks a boss's wind-up, and how long that takes. Injected: view.
local Notices = Orvex.UIEventMgr

local function ShowShare() Panel.Bar(view, 'Bar', Notices.GetArg(0)) end
local function ShowSeconds(left) Panel.Text(view, 'Seconds', ('%d'):format(math.floor(left))) end

local heard = {
    EU_DPSBAR_SHOW = function()
        ShowShare()
        ShowSeconds(Notices.GetArg(1))
        view:SetActive(true)
    end,
    EU_DPSBAR_SET_PERCENT_VAULE = ShowShare,
    EU_DPSBAR_SET_TIME_VAULE = function() ShowSeconds(Notices.GetArg(0)) end,
    EU_DPSBAR_HIDE = function() view:SetActive(false) end,
}

function Awake()
    for notice, hear in pairs(heard) do Notices.RegisterEvent(notice, hear) end
end

function OnDestroy()
    for notice, hear in pairs(heard) do Notices.UnRegisterEvent(notice, hear) end
end
