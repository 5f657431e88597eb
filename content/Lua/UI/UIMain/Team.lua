-- How the others in the role's team fare; a tap opens its panel. Injected: list, and empty, which is said without a
-- team.
local data = Orvex.PlayerData.Instance
local team = data.TeamData

local function ShowMember(row, member)
    Panel.Text(row, 'Label', Community.Plain(member.RoleName), member.Online == 1 and 'text' or 'soft')
    Panel.Bar(row, 'Life', member.MaxHP > 0 and member.HP / member.MaxHP or 0,
              Panel.Number(member.HP) .. ' / ' .. Panel.Number(member.MaxHP))
    Panel.OnlyClick(row, nil, function() Panel.Open('UITeam') end)
end

local function Show()
    local members, others = team.Members, {}
    for _, member in ipairs(members) do
        if member.RoleID ~= data.RoleID then others[#others + 1] = member end
    end
    empty:SetActive(#members == 0)
    Panel.Fill(list, #others > 0 and others or members, ShowMember)  -- who is alone there sees its own name
end

function Awake()
    for _, event in ipairs {'INFO', 'JOIN', 'EXIT', 'ROLE_UPDATE', 'ROLE_UPDATE_HPMP'} do
        Panel.Hear(self, 'GE_TEAM_' .. event, Show)
    end
end
function Start() Show() end
