-- The player learns every skill and casts each at a pack of wolves that stand still, with pictures of what it looks
-- like.
local core = Orvex.CoreEntry
local actors, gate = core.gActorMgr, Orvex.SkillCastMgr.Instance
local skills = Orvex.PlayerData.Instance.SkillData
local camera = core.gCameraMgr.MainCamera.object:GetComponent('Orvex.CameraFollow')
local attacking = 7
core.gAutoAIMgr.IsSuspend = true
camera:SetDistance(8)
local function Player() return actors.MainPlayer end
local function Cast(skill)
    Show.WaitFor(skill .. ' is ready', function() return not gate:InCDCoolState(skill) end, 30)
    gate:CastSkill(skill)
end

local all = {1010, 1003, 1002, 1005, 1006, 1007, 1008, 1009, 2001, 2002, 2003, 3005, 3003, 3004, 3006, 3007, 3008}
for _, skill in ipairs(all) do skills.SendLearnRequest(skill) end

local places = {'30 25.5', '28.5 27', '31.5 27', '30 29'}
for _, skill in ipairs(all) do
    Show.Order('me place 30 22')
    for i, place in ipairs(places) do Show.Order(('wolf%d monster 10001 %s'):format(i, place)) end
    Show.Wait(1)
    Player():SelectTarget(nil)
    Player():FindTarget(12, 0)
    local target, place = Player():GetSelTarget(), Player():GetPosition()
    Cast(skill)
    Show.WaitFor('its cast', function() return Player().curActorState == attacking end, 5)
    for step = 1, 4 do
        Show.Wait(0.35)
        Show.Picture(('build/play/skill%d_%d.png'):format(skill, step))
    end
    Show.Wait(1)
    local now = Player():GetPosition()
    Show.Log(('%d: I went %.1f, state %d; the target was hit by %d'):format(skill,
             math.sqrt((now.x - place.x) ^ 2 + (now.z - place.z) ^ 2), Player().curActorState, target.curBeHitSkillID))
    for i = 1, #places do Show.Order(('wolf%d leave'):format(i)) end
end
