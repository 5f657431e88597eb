-- The tables speak English. In another language their words are those of its list, "Lua/Text/ChineseNames". The game
-- server reads the tables without this.
Translate = {}

-- The columns that players read, and the tables in which these hold names for programs.
local columns = {'name', 'Name', 'title', 'words', 'text', 'link', 'tips', 'ask', 'thanks', 'posname', 'title_name'}
local codes = {t_consts = true, t_constsbyname = true, t_submittoken = true}

-- Puts in each word's place what `change` answers; it gets the word and where it stands, "t_item[1001].name".
function Translate.Each(change)
    for name, rows in pairs(_G) do
        for id, row in pairs(name:find('^t_') and not codes[name] and rows or {}) do
            for _, column in ipairs(type(row) == 'table' and columns or {}) do
                local word = row[column]
                if type(word) == 'string' then row[column] = change(word, ('%s[%s].%s'):format(name, id, column)) end
            end
        end
    end
end

local words = Common.language ~= 'English' and require('Lua/Text/' .. Common.language .. 'Names') or {}
function Translate.Word(word) return words[word] or word end

Translate.Each(Translate.Word)
