-- What panels on the template `PeopleWindow` have in common: tabs, a list of people or deeds, a field and buttons.

-- Long words end before the value.
local function FitWords(part)
    local around = 78  -- the icon, and the spaces beside words and value
    local width = part.node.size.x - around - Panel.Part(part, 'Value'):GetComponent('Text').preferredWidth
    for _, name in ipairs {'Label', 'Note'} do
        local words = Panel.Part(part, name).node
        words.size = {x = width, y = words.size.y}
    end
end

-- `pages` has one for each tab: `title`; `rows()` gives {icon, label, note, value, isOff, call, answers} each, the last
-- two as for `Panel.Click`, and `empty` is said when there are none; `ask()` asks the server when the tab is chosen;
-- `waits()` says whether something there waits for the player; `field` {hint, text, most, call} takes words of the
-- player, of at most so many bytes; `other` and `main` {text, call} are buttons. Titles and texts are numbers. Field
-- and buttons may be functions that give them, or nothing. The first answer shows the page of a number, or the present
-- one anew; the second one begins with the page where the player was last.
function Panel.People(frame, pages)
    local number = 1
    local page, choose
    local tabs = Panel.Part(frame, 'ToggleGroup')
    local function Get(value)
        if type(value) == 'function' then return value() end
        return value
    end
    local fill = Panel.List(Panel.Part(frame, 'List'), function(part, row)
        Panel.Icon(part, 'Icon', row.icon or 'Common:role')
        Panel.Text(part, 'Label', row.label, row.isOff and 'faint' or 'text')
        Panel.Text(part, 'Note', row.note or '')
        Panel.Text(part, 'Value', row.value or '')
        FitWords(part)
        Panel.OnlyClick(part, nil, row.call, row.answers)
    end)

    local function ShowButton(name, button)
        local part = Panel.Part(frame, name)
        part:SetActive(button ~= nil)
        if button then Panel.Text(part, 'Label', Common.GetDoc(button.text)) end
    end
    local function Show()
        for i, it in ipairs(pages) do
            Panel.Part(tabs, 'Tab' .. i .. '/RedMark'):SetActive(it.waits ~= nil and it.waits())
        end
        Panel.Text(frame, 'List/Empty', page.empty and Common.GetDoc(page.empty) or '')
        fill(page.rows())
        local field = Get(page.field)
        Panel.Part(frame, 'Field'):SetActive(field ~= nil)
        if field then Panel.Text(frame, 'Field/Hint', Common.GetDoc(field.hint)) end
        ShowButton('Send', field)
        ShowButton('Actions/Other', Get(page.other))
        ShowButton('Actions/Main', Get(page.main))
    end

    Panel.Click(frame, 'Send', function()
        local field = Panel.Part(frame, 'Field'):GetComponent('InputField')
        local words = field.text:match('^%s*(.-)%s*$')
        if words == '' then return Pointers.Select(Panel.Part(frame, 'Field')) end
        if #words > Get(page.field).most then return Common.ShowTips(Common.GetDoc(10325)) end
        field.text = ''
        Get(page.field).call(words)
    end)
    for _, name in ipairs {'Other', 'Main'} do
        Panel.Click(frame, 'Actions/' .. name, function() Get(page[name:lower()]).call() end)
    end
    Panel.Fill(tabs, pages, function(tab, it, i)
        tab.name = 'Tab' .. i
        Panel.Text(tab, 'Label', Common.GetDoc(it.title))
    end)
    choose = Panel.Tabs(tabs, function(i)
        number, page = i, pages[i]
        if page.ask then page.ask() end
        Show()
    end)
    return function(i)
        if i or not page then choose(i or 1) else Show() end
    end, function() choose(number) end
end
