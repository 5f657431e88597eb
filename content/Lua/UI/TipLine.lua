-- One line for the player that goes away by itself. Injected: label.

function Open(message)
    label:GetComponent('Text').text = message
    Tween.Wait(2.5):SetOwner(self):OnDone(Close)
end

function Close()
    if self then SceneObject.Destroy(self.object) end
end

function OnDestroy() self = nil end
