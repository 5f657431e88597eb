-- Explains something: a row of t_rule. Injected: title, words.
function ShowInfo(id)
    local rule = t_rule[id]
    Panel.Text(title, nil, Common.GetDoc(rule.title))
    Panel.Text(words, nil, Common.GetDoc(rule.text))
end
