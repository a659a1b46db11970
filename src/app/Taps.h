#pragma once

// What `--tap` asked for in this frame: touches and keys, as a player would give them.
void PlayTaps(int frame);
