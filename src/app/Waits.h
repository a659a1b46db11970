#pragma once

// Calls RunFrame and measures what a player would have to wait for: --slow-frames, --waits and --costs.
void RunMeasured(int frame, double seconds);
bool IsCostRequested();
bool IsCostMeasured(int frame);  // such frames are drawn
void LogCosts();
