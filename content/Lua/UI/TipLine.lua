-- One line for the player that goes away by itself; what others say may take two. Injected: label.
local second = 24  -- its height

function Open(message)
    local text, box = label:GetComponent('Text'), label.node.parent
    text.text = message
    if text.preferredHeight > box.size.y then box.size = {x = box.size.x, y = box.size.y + second} end
    Tween.Wait(2.5):SetOwner(self):OnDone(Close)
end

function Close()
    if self then SceneObject.Destroy(self.object) end
end

function OnDestroy() self = nil end
