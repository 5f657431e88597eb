-- How a dungeon ended. Injected: box.
function Tell(isWon, words, figures)
    Panel.Text(box, 'Title', Common.GetDoc(isWon and 10467 or 10468))
    Panel.Text(box, 'Words', words)
    Panel.Figures(box, 'Figures', figures)
end

function Awake()
    Panel.Click(box, 'Back', function()
        self:Close()
        Trials.Leave()
    end)
end
