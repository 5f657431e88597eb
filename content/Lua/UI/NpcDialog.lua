-- What an NPC has to say, with the NPC itself before a camera of its own. Injected: title, words, leave.
local Events = Orvex.GameEvent

local function Show(_, event)
    local npc = t_npc[event.intParameter]
    if not npc then return Orvex.MainPanelMgr.Instance:ReturnPrePanel() end
    title:GetComponent('Text').text = npc.name
    words:GetComponent('Text').text = npc.words or Common.GetDoc(10013)
    Orvex.NpcCameraShow.ShowModel(t_model[npc.look].skl)
end

-- The world shines through the panel as it was when the talk began.
function OnShow()
    local blur = Orvex.CoreEntry.gCameraMgr.MainCamera.object:GetComponent('Orvex.MobileBlur')
    if not blur then return end
    blur:BlurImp(true)
    blur:OnDo()
end

function Awake() Orvex.CoreEntry.gEventMgr:AddListener(Events.GE_CC_OPENTONPCMSG, Show, false) end
function Start()
    leave:GetComponent('Button').onClick:AddListener(function() Orvex.MainPanelMgr.Instance:ReturnPrePanel() end)
end
function OnHide() Orvex.NpcCameraShow.DestroyNpcCamera() end
function OnDestroy() Orvex.CoreEntry.gEventMgr:RemoveListener(Events.GE_CC_OPENTONPCMSG, Show) end
