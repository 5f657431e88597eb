-- A question in front of everything else. Injected: title, message, ok, cancel.

-- `choice` holds the button's text and what to call; without a text there is no such button.
local function Offer(button, choice)
    local has = (choice.text or '') ~= ''
    button:SetActive(has)
    if not has then return false end
    button.node:Find('Label').object:GetComponent('Text').text = choice.text
    button:GetComponent('Button').onClick:AddListener(function()
        Close()
        if choice.call then choice.call() end
    end)
    return true
end

function Open(head, text, yes, no)
    title:GetComponent('Text').text = head
    message:GetComponent('Text').text = text
    Offer(ok, yes)
    if not Offer(cancel, no) then ok.node.anchoredPosition = {x = 0, y = ok.node.anchoredPosition.y} end
end

function Close()
    if self then SceneObject.Destroy(self.object) end
end

function OnDestroy() self = nil end
