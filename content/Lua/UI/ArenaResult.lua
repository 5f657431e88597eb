-- How a duel ended. Injected: box.
local arena = Orvex.ArenaMgr.Instance

function OnShow()
    local fighters, result = arena.ArenaFighters, arena.ChallengeResult
    local names = {}
    for i, fighter in ipairs(fighters) do names[i] = Community.Plain(fighter.Name) end
    local isWon = arena.FightResult == 0
    Panel.Text(box, 'Title', Common.GetDoc(isWon and 10467 or 10468))
    Panel.Text(box, 'Words', Common.Phrase(isWon and 10464 or 10465, {names[2 - arena.LocalIndex]}))
    local info = arena.MeArenaInfo
    local climbed = info and result and info.Rank - result.Rank or 0
    Panel.Figures(box, 'Figures', result and {
        {Common.GetDoc(10474), tostring(result.Rank), climbed > 0 and '+' .. climbed or ''},
        {Common.GetDoc(10469), Panel.Number(result.Exp)},
        {Common.GetDoc(10470), Panel.Number(result.Honor)},
    } or {})
end

function Awake() Panel.Click(box, 'Back', Trials.LeaveArena) end
