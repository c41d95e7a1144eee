-- The windows that are there as long as the player is in the world.
LoadMainUI = {}
