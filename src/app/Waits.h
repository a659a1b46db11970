#pragma once

// Calls RunFrame and measures what a player would have to wait for: --slow-frames, --waits and --costs.
void RunMeasured(int frame, double seconds);
bool IsCostRequested();          // true with --costs
bool IsCostMeasured(int frame);  // true if the costs of this frame are measured, for which it has to be drawn
void LogCosts();
