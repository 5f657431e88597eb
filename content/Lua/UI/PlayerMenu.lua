-- What can be done with another player. Injected: frame, holder.
local around, height = 76, 52  -- of a button with the space behind it

function Show(id, name, deeds)
    Panel.Text(frame, 'Title', name)
    Head.Show(Panel.Part(frame, 'Head'), id)
    Panel.Fill(holder, deeds, function(button, deed)
        button.name = tostring(deed.text)
        Panel.Text(button, 'Label', Common.GetDoc(deed.text))
        Panel.OnlyClick(button, nil, function()
            self:Close()  -- first, for the deed may open another panel
            deed.call(id, name)
        end)
    end)
    frame.node.size = {x = frame.node.size.x, y = around + height * #deeds}
end
