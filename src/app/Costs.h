#pragma once

// The work of drawing frames, for the option --costs. Measured by RunMeasured, and printed when the program ends.
struct FrameCosts {
  double allThreads = 0;  // s of processing time
  double mainThread = 0;  // s of processing time
  double interval = 0;    // s since the last frame
};

bool IsCostRequested();          // true with --costs
bool IsCostMeasured(int frame);  // true if the costs of this frame are measured, for which it has to be drawn
void RecordCosts(const FrameCosts& costs);
void PrintCosts();  // the medians for each stage of the race
