-- The next map is still being downloaded when the player wants to go there: a note says so, and the way goes on once the
-- map is complete. Needs an empty data folder and a slow server: ContentServer FOLDER --slow 900 --only -1-
local maps, panels = Orvex.MapMgr.Instance, Orvex.MainPanelMgr.Instance
local function Picture(name) Show.Picture('build/play/download_' .. name .. '.png') end

Show.WaitFor('the player', function() return Orvex.CoreEntry.gActorMgr.MainPlayer ~= nil end, 60)
Travel.To(1002)
Show.WaitFor('the note', function() return panels:IsShow('UIResDownload') end)
Show.Wait(1)
Picture('note')
Show.WaitFor('the other map', function() return maps.EnterMapId == 1002 and not maps.IsLoading end, 300)
Show.Wait(2)
Picture('arrived')
