-- Players' heads on the template `Head`: the picture that they have picked, else one of their job, if
-- that is given: Head.Show(Panel.Part(frame, 'Head'), roleId, job)
Head = {server = Orvex.UpSetting.Instance:GetStringValue('HeadUrl')}

local shown = {}  -- whose head each copy of the template shows, by its script's table

-- Taken by a camera of its own, once for each job.
local portraits = {}
local function Portrait(job)
    local row = t_playerinfo[job]
    if portraits[job] or not row then return portraits[job] end
    local load = Orvex.CoreEntry.gResLoader
    local stage = SceneObject.Instantiate(load:LoadResource('UI/Prefabs/ModelStage'))
    stage.node.position = {x = 10 * job, y = -200, z = 0}  -- not before another one's camera
    SceneObject.Instantiate(load:LoadResource(t_model[row.model].skl), stage.node:Find('Model'))
    portraits[job] = stage.node:Find('Camera').object:GetComponent('Camera').target
    SceneObject.Destroy(stage, 0.5)
    return portraits[job]
end

function Head.Show(part, roleId, job)
    local head = part:GetComponent('Orvex.LuaBehaviour'):GetEnvTable()
    if shown[head] ~= roleId then head.ShowPortrait(Portrait(job)) end
    shown[head] = roleId
    Orvex.GalleryMgr.Instance:DownloadImage(Head.server, roleId, function(id, picture)
        if picture and shown[head] == id then head.ShowPicture(picture) end
    end)
end

-- The role has another picture from now on.
function Head.Change(roleId, picture)
    for head, id in pairs(shown) do
        if id == roleId then head.ShowPicture(picture) end
    end
end

function Head.Forget(head) shown[head] = nil end
