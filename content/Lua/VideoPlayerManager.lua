-- Films over the game. The opening movie comes before there are scripts.
VideoPlayerManager = {}

-- `url` is the path of a film below content/, without its extension.
function VideoPlayerManager:PlayVideoByURL(url)
    local film = Orvex.CoreEntry.gResLoader:Load(url, 'VideoClip')
    if film then Panel.Open('UIMovie').Play(film) end
end
