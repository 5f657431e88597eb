-- The player picks a role, or makes one, and sees it on the platform. Injected: list, name, jobs, back, enter, drag.
local fill, chooseJob, view
local role     -- the chosen one; none where a new one is to be made
local job = 1  -- of the new one
local longest = 32  -- bytes of its name

-- A new role wears what its job begins with.
local function ShowFigure(job, looks)
    local pick, enters = 900003, 900034  -- sounds
    local load, has = Orvex.ActorLoader, looks or {}
    view:SetModel('', load.GetClothesModelID(has.FashionDress or 0, has.Dress or 0, job, has.EquipStarMin or 0),
                  load.GetWeaponModelID(has.FashionWeapon or 0, has.MagicWeapon or 0, has.Weapon or 0, job),
                  load.GetWingModelID(0, has.Wing or 0, job), job == 4, pick, enters, job)
end

local function Choose(row)
    role = row.id and row
    name:SetActive(not role)
    jobs:SetActive(not role)
    Panel.Text(enter, 'Label', Common.GetDoc(role and 10006 or 10048))
    ShowFigure(role and role.job or job, role and role.looks)
end

local function Show(chosen)
    local rows = Login.Roles()
    for _, row in ipairs(rows) do
        row.label = row.name
        local job = t_playerinfo[row.job]
        row.note = Common.GetDoc(10049, (job and job.name or '') .. '&' .. row.level)
    end
    rows[#rows + 1] = {label = Common.GetDoc(10046), note = ''}
    fill(rows, chosen)
end

local function Enter()
    if role then return Login.Enter(role) end
    local field = name:GetComponent('InputField')
    local words = field.text:match('^%s*(.-)%s*$')
    if words == '' then return Pointers.Select(name) end
    if #words > longest then return Common.ShowTips(Common.GetDoc(10325)) end
    Login.Create(words, job)
end

function Awake()
    view = self.object:GetComponent('Orvex.RoleModelShow')
    Panel.Tap(drag, function() view:OnClick() end)
    fill = Panel.List(list, function(part, row)
        Panel.Text(part, 'Label', row.label)
        Panel.Text(part, 'Value', row.note)
    end, '', Choose)
    for i = 1, jobs.node.childCount do Panel.Text(jobs.node:GetChild(i - 1).object, 'Label', t_playerinfo[i].name) end
    chooseJob = Panel.Tabs(jobs, function(i)
        job = i
        if not role then ShowFigure(i) end
    end)
    Panel.Click(enter, nil, Enter, {'GE_SC_CREATE_ROLE'})
    Panel.Click(back, nil, function() Orvex.CoreEntry.netMgr.Reconnect:onBtnGotoLogin() end)
    Panel.Hear(self, 'GE_SC_CREATE_ROLE', function(event)
        local result, nameIsTaken = event.msgParameter.Result, 2
        if result == nameIsTaken then return Common.ShowTips(Common.GetDoc(10750)) end
        if result ~= 0 then return Common.ShowTips(Common.GetDoc(10051, tostring(result))) end
        name:GetComponent('InputField').text = ''
        Show(Orvex.RoleMgr.Instance.RoleNum)
    end)
end

function OnShow()
    Orvex.MapMgr.Instance.IsLoading = false
    Show(math.min(Orvex.RoleMgr.Instance.SelectIndex, Orvex.RoleMgr.Instance.RoleNum) + 1)
    chooseJob(job)
end
