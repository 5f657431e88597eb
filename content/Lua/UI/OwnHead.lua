-- The player picks a head picture. Injected: frame, head, use.
local gallery, data = Orvex.GalleryMgr.Instance, Orvex.PlayerData.Instance
local isOpen = false

local function OnPicked(picture)
    if not picture then return Common.ShowTips(Common.GetDoc(10667)) end
    if not isOpen then return end
    head:GetComponent('Orvex.LuaBehaviour'):GetEnvTable().ShowPicture(picture)
    Panel.Enable(use, nil, true)
end

-- It may take a while; then the player may be elsewhere already.
local function Send()
    Panel.Enable(use, nil, false)
    local role = data.RoleID
    gallery:UploadImage(Head.server, role, function(picture)
        Common.ShowTips(Common.GetDoc(picture and 10665 or 10666))
        if picture then Head.Change(role, picture) end
        if not isOpen then return end
        if picture then self:Close() else Panel.Enable(use, nil, true) end
    end)
end

function Awake()
    Panel.Click(frame, 'Album', function() gallery:OpenPhotoAlbums(OnPicked, true) end)
    Panel.Click(frame, 'Camera', function() gallery:OpenCamera(OnPicked, true) end)
    Panel.Click(use, nil, Send)
end

function OnShow()
    isOpen = true
    Panel.Enable(use, nil, false)
    Head.Show(head, data.RoleID, data.BaseAttr.Prof)
end

function OnHide() isOpen = false end
