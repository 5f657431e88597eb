-- Every model that panels show: the role, in what it wears and in what it tries on, its skills, mounts, magic keys and
-- treasures, somebody else, and the roles to choose from.
local core, panels, role = Orvex.CoreEntry, Orvex.MainPanelMgr.Instance, Orvex.PlayerData.Instance
local function Picture(name, after)
    Show.Wait(after or 1)
    Show.Picture('build/play/previews_' .. name .. '.png')
end
Show.WaitFor('the player', function()
    return core.gActorMgr.MainPlayer ~= nil and not Orvex.MapMgr.Instance.IsLoading
end, 90)
core.gAutoAIMgr.IsSuspend = true
Show.Wait(2)

panels:Open('UIRole')
Picture('role')
Show.Swipe('UIRole', 'Frame/Model')
Picture('role_turned')
Show.Tap('UIRole', 'Frame/Model/Role/Clothes/Slot')
Picture('role_tries')
Show.Tap('UIRole', 'Frame/Model/Role/Clothes/Slot')
role.FashionData.SendDressRequest(2, 1)
Show.WaitFor('the robe', function() return role.FashionDress == 2 end)
Picture('role_wears')

-- Somebody else.
local stranger
Show.WaitFor('a traveller', function()
    for _, actor in ipairs(core.gActorMgr:GetAllPlayerActors()) do
        if actor ~= core.gActorMgr.MainPlayer and actor.mBaseAttr.Prof > 0 then stranger = actor end
    end
    return stranger ~= nil
end, 60)
Panel.Open('UIOtherPlayer').ShowPlayer(stranger.ServerID)
Show.WaitFor('the looks', function() return Orvex.OtherPlayerModelShow.CurModeShow ~= nil end)
Picture('other')
Show.Swipe('UIOtherPlayer', 'Frame/Model')
Picture('other_turned')

panels:Open('UISkill')
Picture('skill', 0.5)
Show.Tap('UISkill', 'Frame/List/Viewport/Content/2')
Picture('skill_other', 0.1)

Show.Order('me earn 900 200')
Show.WaitFor('the mounts', function() return role.RideData.Stage > 0 end)
panels:Open('UIRide')
Picture('mount_rears', 0.5)
Show.Swipe('UIRide', 'Frame/View/Picture')
Picture('mount')
Show.Tap('UIRide', 'Frame/List/Viewport/Content/3')
Picture('mount_other', 0.2)

panels:Open('UIMagicKey')
Picture('key')
Show.Tap('UIMagicKey', 'Frame/Other')
Show.Tap('UICommonTk', 'Frame/Answers/OK')
Show.WaitFor('another key', function() return role.MagicKeyDataMgr:GetMagicKeyInfo(role.RoleID * 100 + 92) ~= nil end)
Show.Tap('UIMagicKey', 'Frame/List/Viewport/Content/2')
Show.Tap('UIMagicKey', 'Frame/Main')
Picture('key_other')

panels:Open('UITreasure')
Picture('treasures')
Show.Swipe('UITreasure', 'Frame/Shelf/Place/Drag')
Show.Tap('UITreasure', 'Frame/Shelf/Place/Use')
Show.WaitFor('the gourd', function() return role.BaseAttr.FaBao == 1 end)
Picture('treasures_worn')

-- One that no panel has yet.
local window = SceneObject.Instantiate(core.gResLoader:LoadResource('UI/Prefabs/Window'))
window:SetActive(true)
local part = Panel.Add('UI/Prefabs/Preview/Picture', Panel.Part(window, 'Frame'))
local drag = part:AddComponent('Orvex.RoleDrag')
drag.modelParentPath = 'UI/Prefabs/Preview/RoleRig'
drag:SetModel(103)
Panel.Picture(part, drag.CameraObj)
Picture('role_drag')
drag:OnClick()
Picture('role_drag_poses', 0.5)
SceneObject.Destroy(window)

panels:Open('UIMain')
Picture('main')
Orvex.NetLogicGame.Instance:SendReqLeaveGame()
Show.WaitFor('the roles', function()
    return panels:IsShow('UIRoleSelect') and not Orvex.MapMgr.Instance.IsLoading
end, 30)
Picture('select_enters', 0.3)
Picture('select_waits', 3)
panels:GetLoadedPanel('UIRoleSelect').object:GetComponent('Orvex.RoleModelShow'):OnClick()
Picture('select_poses', 0.5)
Show.Wait(2)
Show.Tap('UIRoleSelect', 'Frame/Roles/Viewport/Content/2')
Picture('select_new', 0.3)
Show.Log('the end')
