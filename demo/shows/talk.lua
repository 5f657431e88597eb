-- The player talks with those who live in the village: one has something to say, one asks whether to come along to an
-- activity. The player's own pet talks when it likes.
local Core = Orvex.CoreEntry
local function Picture(name) Show.Picture('build/play/talk_' .. name .. '.png') end
local panels = Orvex.MainPanelMgr.Instance
local opened = 0
Common.Hear('GE_CC_OPENTONPCMSG', function() opened = opened + 1 end)

Show.WaitFor('the player', function() return Core.gActorMgr.MainPlayer ~= nil end, 60)
Show.Wait(1)

Orvex.NPCTools.Instance:OpenNpcTk(20001, 0)
Orvex.NPCTools.Instance:OpenNpcTk(20002, 0)
Show.Wait(1)
Show.Log(opened .. ' talk, though two were asked for')
Picture('elder')
panels:ReturnPrePanel()

Orvex.NPCTools.Instance:OpenNpcTk(20003, 0)
Show.Wait(1)
Picture('activity')
Show.Tap('UICommonTk', 'Frame/Answers/OK')
Show.WaitFor('the curtain', function() return panels:IsShow('UIWeiManEffect') end)
Show.Wait(0.5)
Picture('curtain')
Show.WaitFor('the activity', function() return Orvex.MapMgr.Instance.EnterMapId == 1003 and not panels:IsShow('UIWeiManEffect') end)
Show.Wait(2)
Picture('lanterns')

Show.Order('fox pet 1 47 50')

local pet
Show.WaitFor('the pet', function()
    pet = Core.gActorMgr:GetAllPetActors()[1]
    return pet ~= nil
end)
Show.WaitFor('its words', function()
    local bubble = SceneObject.Find('Bubble')
    return bubble ~= nil and bubble.activeInTree
end, 20)
Show.Wait(0.3)
Picture('pet')
Show.Order('fox leave')
Show.Wait(1)
Picture('pet_gone')
