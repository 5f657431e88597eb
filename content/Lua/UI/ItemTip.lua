-- What an item is that somebody has shown. Injected: heading, figures.
local columns = {{'level', 1705}, {'atk', 1709}, {'def', 1710}, {'hp', 10363}, {'sell', 10364}}

function Show(id)
    local row, lines = Chat.ItemRow(id), {}
    for _, column in ipairs(columns) do
        local value = row[column[1]]
        if value then lines[#lines + 1] = {Common.GetDoc(column[2]), Panel.Number(value)} end
    end
    Panel.Heading(heading, nil, {icon = row.icon, quality = row.quality}, row.name, '')
    Panel.Figures(figures, nil, lines)
end
