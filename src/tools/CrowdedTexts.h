#pragma once

// Called once per frame, with its number. With `--crowded`, logs each text that doesn't fit its place on any screen that the player
// visits.
void LogCrowdedTexts(int frame);
