-- What an item is that somebody has, wears or shows. Injected: frame, heading, figures.
local columns = {{'level', 1705}, {'atk', 1709}, {'def', 1710}, {'hp', 10363}, {'sell', 10364}}

-- `about` is an item's number, or has it as `id`, with the records `equip` and `slot` of a piece of equipment.
function Show(about)
    if type(about) ~= 'table' then about = {id = about} end
    local row, lines = Chat.ItemRow(about.id), {}
    for _, column in ipairs(columns) do
        local value = row[column[1]]
        if value then lines[#lines + 1] = {Common.GetDoc(column[2]), '', Panel.Number(value)} end
    end
    for _, line in ipairs(Panel.Improvements(about)) do lines[#lines + 1] = {line[1], '', line[2]} end
    local place = t_equip[about.id] and ModelManager.BagDataModel:GetEquipName(row.pos) or ''
    Panel.Heading(heading, nil, {icon = row.icon, quality = row.quality}, row.name, place)
    Panel.Figures(figures, nil, lines)
    frame.node.size = {x = frame.node.size.x, y = 124 + 30 * #lines}
end
