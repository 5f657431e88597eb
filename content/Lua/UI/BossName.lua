-- Who makes an entrance, for as long as that takes. The signs over heads would stand where the player's own view has
-- them. Injected: title.
local seconds = 3.3
local leaving

function Tell(name)
    Panel.Text(title, nil, name)
    if leaving then leaving:Kill(false) end
    leaving = Tween.Wait(seconds):OnDone(function() self:Close() end)
end

function OnShow() Orvex.MainPanelMgr.Instance:SetOtherUIRootState(false) end

function OnHide()
    Orvex.MainPanelMgr.Instance:SetOtherUIRootState(true)
    if leaving then leaving:Kill(false) end
    leaving = nil
end
