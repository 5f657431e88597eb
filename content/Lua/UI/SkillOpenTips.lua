-- Tells which button of the skill bar the role's level has just opened: 0 is slot 2. Injected: icon, words.
function ShowInfo(index)
    local skill = t_skill[Orvex.CoreEntry.gActorMgr.MainPlayer.SkillBindsDict[index + 2]]
    Panel.Icon(icon, nil, skill and skill.icon or 'Common:lock')
    Panel.Text(words, nil, skill and Common.GetDoc(10150, skill.name) or Common.GetDoc(10151))
end
