Show.Wait(1)
Show.Picture('build/play/first.png')
Show.WaitFor('the player', function() return Orvex.CoreEntry.gActorMgr.MainPlayer ~= nil end)
