-- Tells that a place can't be entered yet. Injected: message, ok.
function Start() ok:GetComponent('Button').onClick:AddListener(function() self:Close() end) end

function OnShow() message:GetComponent('Text').text = Common.GetDoc(10011) end
