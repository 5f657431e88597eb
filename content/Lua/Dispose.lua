-- The last script to run: nothing of the game may be called from here on.
ModelManager.updates = {}
Net.handlers = {}
