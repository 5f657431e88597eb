-- The last script to run: from here on the client finds nothing of the game.
ModelManager, Net = nil, nil
