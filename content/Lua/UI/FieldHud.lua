-- Who plays, how the link is, and the way out. Injected: role, link, leave, travel.
local Ids = Orvex.NetMsgDef

function OnShow() role:GetComponent('Text').text = Login.role and Login.role.name or '' end

local nextMap
function Start()
    leave:GetComponent('Button').onClick:AddListener(function()
        Common.ShowTipDlg(Common.GetDoc(1), Common.GetDoc(1104), function()
            Orvex.CoreEntry.netMgr.Reconnect:onBtnGotoLogin()
        end, nil, Common.GetDoc(2), Common.GetDoc(3))
    end)
    travel:GetComponent('Button').onClick:AddListener(function() Travel.To(nextMap.id) end)
end

local function ShowNextMap()
    local map = t_map[Orvex.MapMgr.Instance.EnterMapId + 1] or t_map[1001]
    if map == nextMap then return end
    nextMap = map
    travel.node:Find('Label').object:GetComponent('Text').text = map.name
end

local looked, shown
function Update()
    -- The delays come as a new table each time: once a second is enough.
    local now = os.time()
    if now == looked then return end
    looked = now
    ShowNextMap()
    local net = Orvex.CoreEntry.netMgr
    local delays = net.HearBeatDelay
    local delay = net:IsNetConnectted() and not Net.isBroken and (delays[#delays] or 0)
    if delay == shown then return end
    shown = delay
    link:GetComponent('Text').text = delay and Common.GetDoc(10009, tostring(delay)) or Common.GetDoc(10001)
end
