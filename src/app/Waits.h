#pragma once

// RunFrame, watched for what a player would have to wait for: --slow-frames and --waits tell.
void RunMeasured(int frame, double seconds);
