-- A film over everything, until it ends or the player taps. Injected: screen.
local core = Orvex.CoreEntry
local player, picture

local function Close() Orvex.MainPanelMgr.Instance:Close('UIMovie') end
local function Quieten(isQuiet)
    local music = core.g_CurrentSceneMusic
    if music then music.mute = isQuiet or not core.bMusicToggle end
end

function Awake()
    player, picture = screen:GetComponent('VideoPlayer'), screen:GetComponent('RawImage')
    player.onEnd:AddListener(Close)
    player.onError:AddListener(Close)
    Panel.Click(self.object, 'Back', Close)
end

function Play(film)
    player.clip = film
    player:Play()
    Quieten(true)
    Common.Raise('GE_VIDEO_STARTS_PLAYING')
end

function Update()
    picture.texture = player.picture
    picture.enabled = player.picture ~= nil
end

function OnHide()
    Quieten(false)
    Common.Raise('GE_VIDEO_PLAYBACK_COMPLETED')
end
