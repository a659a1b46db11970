#pragma once

// Simulates the input that `--tap` defines for this frame. frame: counted from the program's start
void PlayTaps(int frame);
