-- One line for the player that goes away by itself. Injected: label.
local closed = false

function Open(message)
    label:GetComponent('Text').text = message
    Tween.Wait(2.5):SetOwner(self):OnDone(Close)
end

function Close()
    if closed then return end
    closed = true
    SceneObject.Destroy(self.object)
end

function OnDestroy() closed = true end
