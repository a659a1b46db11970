#pragma once

// Calls RunFrame and measures its work, for the options --slow-frames, --waits and --costs. frameTime: s since the last frame
void RunMeasured(int frame, double frameTime);
