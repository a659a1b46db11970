#pragma once

// RunFrame, watched for what a player would have to wait for: --slow-frames, --waits and --costs tell.
void RunMeasured(int frame, double seconds);
bool IsCostAsked();
bool IsCostMeasured(int frame);  // then it is drawn
void TellCosts();
