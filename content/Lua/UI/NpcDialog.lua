-- What an NPC has to say, with the NPC itself before a camera of its own, and the player's answer to its quest. Injected:
-- title, words, answer.
local panels = Orvex.MainPanelMgr.Instance
local npc, act
local tasks, run = Orvex.TaskMgr.Instance, 0  -- the kind of run that the talk holds

local function Speak()
    local says, reply
    says, reply, act = Quests.Talk(npc)
    -- The answer takes the run up again. While the player reads, nobody would strike back on it.
    if act and tasks.RunTaskType > 0 then
        run = tasks.RunTaskType
        tasks:ResetAutoTaskType()
    end
    Panel.Text(words, nil, says or t_npc[npc].words or Common.GetDoc(10013))
    answer:SetActive(act ~= nil)
    if act then Panel.Text(answer, 'Label', reply) end
end

local function Show(event)
    npc = event.intParameter
    if not t_npc[npc] then return self:Leave() end
    Panel.Text(title, nil, t_npc[npc].name)
    Speak()
    Orvex.NpcCameraShow.ShowModel(t_model[t_npc[npc].look].skl)
    Quests.Meet(npc)
end

-- The world shines through the panel as it was when the talk began, without the names that hang there.
function OnShow()
    panels:SetOtherUIRootState(false)
    local blur = Orvex.CoreEntry.gCameraMgr.MainCamera.object:GetComponent('Orvex.MobileBlur')
    if not blur then return end
    blur:BlurImp(true)
    blur:OnDo()
end

local function GoOn()
    tasks.RunTaskType = run
    self:Leave()
end

function Awake()
    Panel.Hear(self, 'GE_CC_OPENTONPCMSG', Show)
    Panel.Hear(self, 'GE_CC_TaskUpdate', function()
        if not t_npc[npc] then return end
        Speak()
        -- On a slow link the run has come to ask again before the server knew the first answer.
        if run > 0 and not act then GoOn() end
    end)
    Panel.Click(answer, nil, function()
        act()
        GoOn()
    end)
end

function OnHide()
    npc, run = nil, 0
    panels:SetOtherUIRootState(Orvex.PlotAniMgr.Instance.CurID == 0)  -- a cut-scene shows them at its end
    Orvex.NpcCameraShow.DestroyNpcCamera()
end
