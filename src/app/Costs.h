#pragma once

// The option --costs: measures the processing time of whole frames. RunMeasured (in Waits.h) records it, and main.cpp prints the
// result when the program ends.
struct FrameCosts {
  double allThreads = 0;  // s of processing time
  double mainThread = 0;  // s of processing time
  double interval = 0;    // s since the last frame
};

bool IsCostRequested();          // true with --costs
bool IsCostMeasured(int frame);  // true if this frame is measured; it then has to be drawn, even without a window
void RecordCosts(const FrameCosts& costs);
void PrintCosts();  // prints the medians for each stage of the race (ENGINESTATE), and for menus
