#pragma once

// Applies the touches and keys that `--tap` defines for this frame.
void PlayTaps(int frame);
