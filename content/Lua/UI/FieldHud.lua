-- Who plays, how the link is, and the way out. Injected: role, link, leave.
local Ids = Orvex.NetMsgDef

function Start()
    role:GetComponent('Text').text = Login.role and Login.role.name or ''
    leave.node:Find('Label').object:GetComponent('Text').text = Common.GetDoc(10008)
    leave:GetComponent('Button').onClick:AddListener(function()
        Common.ShowTipDlg(Common.GetDoc(1), Common.GetDoc(1104), function()
            Orvex.CoreEntry.netMgr.Reconnect:onBtnGotoLogin()
        end, nil, Common.GetDoc(2), Common.GetDoc(3))
    end)
end

local shown
function Update()
    local net = Orvex.CoreEntry.netMgr
    local delays = net.HearBeatDelay
    local text = net:IsNetConnectted() and Common.GetDoc(10009, tostring(delays[#delays] or 0)) or Common.GetDoc(10001)
    if text ~= shown then
        link:GetComponent('Text').text = text
        shown = text
    end
end
