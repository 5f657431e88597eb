-- The player that is looked at, as a live model in a panel. Injected: picture.
local View = Orvex.OtherPlayerModelShow
local isOpen

function Awake()
    Panel.Follow(self, function() isOpen = true end, function()
        isOpen = false
        picture:SetActive(false)
        View.HideModel()
    end)
    Panel.Hear(self, 'GE_OTHER_PLAYER_BASIC', function()
        if not isOpen then return end
        View.ShowOtherPlayerModel()
        picture:SetActive(true)
        Panel.Picture(picture, View.CurModeShow.object)
    end)
end
