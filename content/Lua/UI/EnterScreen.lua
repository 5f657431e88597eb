-- While the scripts get ready for the world. `self` has the bar, too.
function OnShow() self.object:GetComponent('Orvex.LuaEnter'):DoLoad() end
