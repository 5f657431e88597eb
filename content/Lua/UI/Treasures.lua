-- What the role has besides its equipment, side by side. Injected: picture, shelf.
local View, role = Orvex.SecrectTreasure, Orvex.PlayerData.Instance
local view

local function IsWorn(row) return role.BaseAttr[row.column] == row.value end

local function Use(row)
    local ask = Orvex.MsgData_cUseSkin()
    ask.wingId = row.id
    Orvex.CoreEntry.netMgr:send(Orvex.NetMsgDef.C_UseSkin, ask)
end

local function ShowPlace(place, row, i)
    view:SetModel(row.model, i - 1)
    view:SetMagicKeyModelY(row.y)
    view.mRoleModel.node.localScale = {x = row.size, y = row.size, z = row.size}
    Panel.Text(place, 'Label', row.name)
    Panel.Text(place, 'Words', row.words)
    local isOwn = role.BaseAttr.Level >= row.level
    Panel.Enable(place, 'Use', isOwn)
    Panel.Text(place, 'Use/Label', not isOwn and Common.GetDoc(10037, tostring(row.level)) or
                                   Common.GetDoc(IsWorn(row) and 10210 or 10540))
end

local function Show() Panel.Fill(shelf, t_treasure, ShowPlace) end

-- Once there is a place for each.
local function Bind()
    for i, row in ipairs(t_treasure) do
        local place = shelf.node:GetChild(i - 1).object
        Panel.Click(place, 'Use', function() Use(row) end, {'GE_SC_UseSkin'})
        local part = Panel.Part(place, 'Drag')
        Orvex.UIEventListener.Get(part).onDrag = function(_, data)
            view:SetModel(row.model, i - 1)
            view:OnDragEvent(part, data)
        end
        Panel.Tap(part, function()
            view:SetModel(row.model, i - 1)
            view:ShowSkillActionAnimation('idle')
        end)
    end
end

function Awake()
    view = self.object:GetComponent('Orvex.SecrectTreasure')
    Show()
    Bind()
    Panel.Hear(self, 'GE_SC_PLAYER_SHOW_CHANGED', function() if self.IsShown then Show() end end)
    Panel.Hear(self, 'GE_SC_UseSkin', function(answer)
        if answer.msgParameter.result ~= 0 then Common.ShowTips(Common.GetDoc(10052)) end
    end)
end

function OnShow()
    Show()
    View.CameraObj:SetActive(true)
    Panel.Picture(picture, View.CameraObj)
end

function OnHide()
    if View.CameraObj then View.CameraObj:SetActive(false) end
end
