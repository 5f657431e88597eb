-- The bounty board: one order at a time, and chests for who has fulfilled many. Injected: list, page, money, draw,
-- giveUp, go.
local bounties = Orvex.TongJiMgr.Instance
local open, accepted = 0, 1  -- states of an order; then it is fulfilled
local chests = {10, 30, 50}  -- by the score that they ask for
local fill

local function ShowChest(part, score)
    local info = bounties.info
    Panel.Icon(part, 'Icon', 'Common:chest')
    Panel.Text(part, 'Label', Common.GetDoc(10488, tostring(score)))
    Panel.Text(part, 'Note', Common.GetDoc(bounties:IsHaveBoxId(score) and 10489 or
                                           info and info.curScore >= score and 10490 or 10491))
end

local shownTime
local function ShowPause()
    shownTime = bounties:GetCurLeftTime()
    Panel.Text(draw, 'Label', shownTime > 0 and Common.GetDoc(10921, Orvex.UiUtil.GetTimeString(shownTime, false)) or
                              Common.GetDoc(10492))
end

local function Show()
    local info = bounties.info
    local row = info and t_tongjitask[info.id]
    page:SetActive(row ~= nil)
    fill(chests)
    if not row then return end
    local left = math.max(0, t_consts[19].val2 + info.buyCount - info.finishCount)
    Panel.Heading(page, 'Heading', {icon = 'Common:scroll'}, row.name,
                  Common.GetDoc(10493, row.count .. '&' .. t_monster[row.monster_id].name))
    Panel.Figures(page, 'Figures', {
        {Common.GetDoc(10494), Common.GetDoc(10495 + info.state)},
        {Common.GetDoc(10457), tostring(left)},
        {Common.GetDoc(10498), tostring(info.curScore)},
        {Common.GetDoc(10469), tostring(row.exp)},
        {Common.GetDoc(10483), tostring(row.gold)},
    })
    Panel.Text(go, 'Label', Common.GetDoc(info.state > accepted and 10499 or 10500))
    Panel.Enable(go, nil, info.state ~= accepted and (info.state > accepted or left > 0))
    Panel.Enable(giveUp, nil, info.state == accepted)
    Panel.Enable(draw, nil, info.state == open and left > 0)
    ShowPause()
end

local function Go()
    local info = bounties.info
    if info.state > accepted then bounties.Send_CS_GetTongJiReward(info.id, 0)
    else bounties:Send_CS_AcceptTongJi(info.id) end
end

function Awake()
    Panel.Money(self, money)
    fill = Panel.List(list, ShowChest, '', function(score)
        if not bounties:IsHaveBoxId(score) then bounties:Send_CS_GetTongJiBox(score) end
    end, {'GE_CC_TongJiUpdate'})
    Panel.Click(go, nil, Go, {'GE_CC_TongJiUpdate'})
    Panel.Click(giveUp, nil, function() bounties.Send_CS_GiveUpTongJi(bounties.info.id) end, {'GE_CC_TongJiUpdate'})
    -- Who doesn't want to wait pays for it.
    Panel.Click(draw, nil, function()
        if shownTime > 0 then
            return Panel.Buy(Common.GetDoc(10463), t_constsbyname.pausePrice.val1, bounties.Send_CS_RefreshState)
        end
        bounties.Send_CS_TongJiRefresh(0, 0)
    end, {'GE_CC_TongJiUpdate'})
    Panel.Hear(self, 'GE_CC_TongJiUpdate', Show)
    for _, event in ipairs {'TongJiLvlRefreshResult', 'GetTongJiReward', 'GiveupTongJiResult', 'GetTongJiBoxResult',
                            'TongJiRefreshState'} do
        Panel.Hear(self, 'GE_SC_' .. event, function(answer)
            if answer.msgParameter.result ~= 0 then Common.ShowTips(Common.GetDoc(10052)) end
        end)
    end
end

function OnShow()
    Show()
    Orvex.CoreEntry.netMgr:send(Orvex.NetMsgDef.C_TongJiInfo)
end

function Update()
    if shownTime and shownTime ~= bounties:GetCurLeftTime() then ShowPause() end
end
