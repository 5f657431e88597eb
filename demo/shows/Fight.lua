-- The player learns a skill, runs to a wolf and fights it to its death.
local function Player() return Orvex.CoreEntry.gActorMgr.MainPlayer end
Show.WaitFor('the player', function() return Player() ~= nil end, 60)
local skills = Orvex.PlayerData.Instance.SkillData
skills.SendLearnRequest(1003)
Show.WaitFor('a new skill', function() return skills:GetSkill(3) == 1003 end, 10)
Show.WaitFor('the map', function() return Orvex.MapMgr.Instance.IsLoading == false end, 60)
Show.Wait(3)
Player():MoveToPos({x = 64, y = 0, z = 61}, true)
Show.WaitFor('a target', function() return Player():FindTarget(14, 0) ~= nil end, 60)
local player, target = Player(), Player():GetSelTarget()
Show.Log(target.ConfigID .. ' at ' .. target.curHp)
Show.Picture('build/play/fight1.png')
local gate = Orvex.SkillCastMgr.Instance
for turn = 1, 40 do
    if target.IsDeath then break end
    for _, skill in ipairs {1003, 1002, 1001} do
        if not gate:InCDCoolState(skill) then
            gate:CastSkill(skill)
            Show.Log('cast ' .. skill .. ', its life is ' .. target.curHp .. ', mine ' .. player.curHp)
            break
        end
    end
    Show.Wait(0.4)
    if turn < 9 then Show.Picture('build/play/fight' .. turn + 1 .. '.png') end
    Show.Wait(0.6)
end
Show.Log(target.IsDeath and 'dead' or 'alive')
