-- A player's head; Head.Show says whose. Injected: nobody, portrait, picture.
local function Choose(part)
    for _, one in ipairs {nobody, portrait, picture} do one:SetActive(one == part) end
end

-- That of the player's job; without one a mere sign.
function ShowPortrait(texture)
    portrait:GetComponent('RawImage').texture = texture
    Choose(texture and portrait or nobody)
end

function ShowPicture(sprite)
    picture:GetComponent('Image').sprite = sprite
    Choose(picture)
end

function OnDestroy() Head.Forget(_ENV) end
