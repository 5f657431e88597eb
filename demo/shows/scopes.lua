-- The areas that skills will hit, as the player aims.
local core = Orvex.CoreEntry
local gate = Orvex.SkillCastMgr.Instance
core.gAutoAIMgr.IsSuspend = true
local function Player() return core.gActorMgr.MainPlayer end
Show.Wait(1)
for _, skill in ipairs {1001, 1002, 1004, 1006} do
    local before = Player():GetPosition()
    gate:ShowSkillScope(skill)
    Show.Wait(1.2)
    Show.Picture(('build/play/scope%d.png'):format(skill))
    local now = Player():GetPosition()
    Show.Log(('%d: plays %s, moved %.2f'):format(skill, Player():GetCurPlayAction(),
        math.abs(now.x - before.x) + math.abs(now.z - before.z)))
    gate:HideSkillScope(skill)
    Show.Wait(0.3)
end
Show.Picture('build/play/scope_end.png')
