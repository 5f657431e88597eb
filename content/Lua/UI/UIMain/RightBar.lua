-- Mount, auto-fight and bag. Injected: ride, auto, bag.
local fights = Orvex.CoreEntry.gAutoAIMgr
local rides = Orvex.PlayerData.Instance.RideData

local function Switch(button, isOn)
    Panel.Icon(button, nil, isOn and 'Common:panelOn' or 'Common:panel')
    for _, part in ipairs {{'Icon', 'Image'}, {'Label', 'Text'}} do
        Panel.Part(button, part[1]):GetComponent(part[2]).color = Palette.Find(isOn and 'accent' or 'text')
    end
end

local function ShowAuto() Switch(auto, fights.AutoFight) end
local function ShowRide()
    Switch(ride, rides.RideState == 1)
    ride:SetActive(rides.RideID > 0 and not Orvex.CoreEntry.gMorphMgr.IsMorphing)
end

-- Whoever has found an enemy runs or strikes by now. In a dungeon they may be still to come.
local function TellWhoWaits()
    if not fights.AutoFight or Trials.WayOut() or not Quests.IsIdle() then return end
    if Orvex.CoreEntry.gActorMgr.MainPlayer.m_SelectTargetObject then return end
    Common.ShowTips(Common.GetDoc(10760))
end

function Awake()
    Panel.Hear(self, 'GE_AUTO_FIGHT', ShowAuto)
    for _, event in ipairs {'GE_RIDE_INFO', 'GE_RIDE_STAGE_CHANGE', 'GE_RIDE_CHANGE_RIDE', 'GE_SC_CHANGE_BEGIN',
                            'GE_SC_CHANGE_END'} do
        Panel.Hear(self, event, ShowRide)
    end
    Panel.Click(auto, nil, function()
        local isOn = not fights.AutoFight
        Quests.GiveUp()
        local player = Orvex.CoreEntry.gActorMgr.MainPlayer
        if isOn and player then player:StopMove(true) end  -- else a quest's way would lead on, to its talk
        fights.AutoFight = isOn
        if isOn then Tween.Wait(2):OnDone(TellWhoWaits) end
    end)
    Panel.Click(ride, nil, function() rides:SendChangeRideStateRequest(rides.RideState == 1 and 0 or 1) end)
    Panel.Click(bag, nil, function() Panel.Open('UIBag') end)
end

function OnShow()
    ShowAuto()
    ShowRide()
end
