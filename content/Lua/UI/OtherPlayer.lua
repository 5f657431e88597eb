-- Another player, as the server tells of it. Injected: frame, page.
local other, Kinds = Orvex.OtherPlayerData.Instance, Orvex.OtherPlayerInfoType
local asked = Kinds.INFO_TYPE_BASIC | Kinds.INFO_TYPE_DETAIL | Kinds.INFO_TYPE_MOUNT | Kinds.INFO_TYPE_EQUIP_POS

local function About(pos)
    local id = other:GetEquipID(pos)
    for _, piece in ipairs(other.BasicInfo.ItemEquipList) do
        if piece.TID == id then
            local equip = Orvex.EquipAttInfo()
            equip:UpdateOtherHumanEquipVO(piece)
            for _, extra in ipairs(piece.NewSuperList) do
                local row = Orvex.MsgData_sNewSuperVO()
                row.id, row.wash = extra.id, extra.wash
                equip:AddEquipNewSuperVO(row)
            end
            return {id = id, equip = equip, slot = other:GetOtherEquipPosInfo(pos)}
        end
    end
end

local function Show()
    local basic, detail, mount = other.BasicInfo, other.DetailInfo, t_horse[other.RideID]
    for _, part in ipairs {'Worn', 'Jewels', 'Power', 'Page'} do Panel.Part(frame, part):SetActive(basic ~= nil) end
    Panel.Text(frame, 'Name', basic and Community.Plain(basic.RoleName) or '')
    if not basic then return end
    Panel.Text(frame, 'Power/Change', Panel.Number(basic.Power))
    Panel.Worn(frame, About)
    local job = t_playerinfo[basic.Prof]
    Panel.Attributes(page, {
        {1705, basic.Level}, {1702, job and job.name or ''}, {10336, Community.Plain(basic.GuildName)},
        {10244, mount and mount.name or ''}, {1709, basic.Att}, {1710, basic.Def}, {1711, basic.MaxHP},
        {1713, basic.Hit}, {1714, basic.Dodge}, {1715, basic.Crit}, {1716, basic.DefCri},
        {1727, basic.MoveSpeed}, {1707, detail and detail.PKValue or 0},
    })
end

function ShowPlayer(roleId)
    other:SendInfoQueryRequest(roleId, asked)
    Show()
end

function Awake()
    for _, event in ipairs {'OTHER_PLAYER_BASIC', 'OTHER_PLAYER_DETAIL', 'OTHER_PLAYER_MOUNT', 'EQUIP_OTHER_POSINFO'} do
        Panel.Hear(self, 'GE_' .. event, Show)
    end
    Panel.Hear(self, 'GE_OTHER_PLAYER_BASIC', function()
        Head.Show(Panel.Part(frame, 'Head'), other.BasicInfo.RoleID, other.BasicInfo.Prof)
    end)
    Panel.Hear(self, 'GE_OTHER_PLAYER_INFO', function(answer)
        if answer.intParameter == 0 then return end
        Common.ShowTips(Common.GetDoc(10243))
        self:Leave()
    end)
end
