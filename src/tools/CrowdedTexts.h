#pragma once

// With `--crowded`: a line for each text that has no room on any screen the player comes to. Once a frame.
void TellCrowdedTexts(int frame);
