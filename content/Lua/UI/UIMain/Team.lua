-- How the role's team fares; a tap opens its panel. Injected: list, and empty, which is said without a team.
local team = Orvex.PlayerData.Instance.TeamData

local function ShowMember(row, member)
    Panel.Text(row, 'Label', Community.Plain(member.RoleName), member.Online == 1 and 'text' or 'soft')
    Panel.Bar(row, 'Life', member.MaxHP > 0 and member.HP / member.MaxHP or 0,
              Panel.Number(member.HP) .. ' / ' .. Panel.Number(member.MaxHP))
    Panel.OnlyClick(row, nil, function() Panel.Open('UITeam') end)
end

local function Show()
    local members = team.Members
    empty:SetActive(#members == 0)
    Panel.Fill(list, members, ShowMember)
end

function Awake()
    for _, event in ipairs {'INFO', 'JOIN', 'EXIT', 'ROLE_UPDATE', 'ROLE_UPDATE_HPMP'} do
        Panel.Hear(self, 'GE_TEAM_' .. event, Show)
    end
end
function Start() Show() end
