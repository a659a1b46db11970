#pragma once

// Runs a frame of the game. For the options --slow-frames, --waits and --costs, also measures its processing time.
// frame: its number since the start, for messages; frameTime: s since the last frame
void RunMeasured(int frame, double frameTime);
