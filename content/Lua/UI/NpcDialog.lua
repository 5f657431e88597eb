-- What an NPC has to say, with the NPC itself before a camera of its own. Injected: title, words.
local function Show(event)
    local npc = t_npc[event.intParameter]
    if not npc then return self:Leave() end
    Panel.Text(title, nil, npc.name)
    Panel.Text(words, nil, npc.words or Common.GetDoc(10013))
    Orvex.NpcCameraShow.ShowModel(t_model[npc.look].skl)
end

-- The world shines through the panel as it was when the talk began.
function OnShow()
    local blur = Orvex.CoreEntry.gCameraMgr.MainCamera.object:GetComponent('Orvex.MobileBlur')
    if not blur then return end
    blur:BlurImp(true)
    blur:OnDo()
end

function Awake() Panel.Hear(self, 'GE_CC_OPENTONPCMSG', Show) end
function OnHide() Orvex.NpcCameraShow.DestroyNpcCamera() end
