// Keeps the game library valid while it has no sources.
