-- Rows by which the player sets something, made from the templates in `UISettings/`.

-- `rows` by their names below `page`: `get` gives what a row shows, and `set` gets what the player chooses. That is
-- true or false for a `Switch`, a number from 1 on for a `Choice`, whose words are the texts `choices`, and one from 0
-- to `most` for an `Amount`, which shows it in the text `words`, if any. The answer shows all of them anew.
function Panel.Options(page, rows)
    local show, isShowing = {}, false
    for name, row in pairs(rows) do
        local part = Panel.Part(page, name .. '/Choice')
        local function Set(value)
            if not isShowing and value ~= row.get() then row.set(value) end
        end
        local switch, slider = part:GetComponent('Toggle'), part:GetComponent('Slider')
        if switch then
            switch.onValueChanged:AddListener(Set)
            show[name] = function() switch.isOn = row.get() end
        elseif slider then
            local function ShowValue()
                local value = tostring(row.get())
                Panel.Text(page, name .. '/Value', row.words and Common.GetDoc(row.words, value) or value)
            end
            slider.onValueChanged:AddListener(function(share)
                Set(math.floor(share * row.most + 0.5))
                ShowValue()
            end)
            show[name] = function()
                slider.value = row.get() / row.most
                ShowValue()
            end
        else
            for i, text in ipairs(row.choices) do
                Panel.Text(part.node:GetChild(i - 1).object, 'Label', Common.GetDoc(text))
            end
            local choose = Panel.Tabs(part, Set)
            show[name] = function() choose(row.get()) end
        end
    end
    return function()
        isShowing = true
        for _, call in pairs(show) do call() end
        isShowing = false
    end
end
