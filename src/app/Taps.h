#pragma once

// Applies the touches and keys that `--tap` defines for this frame. frame: counted from the program's start
void PlayTaps(int frame);
