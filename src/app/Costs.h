#pragma once

// The processing time of whole frames, for the option --costs. RunMeasured (in Waits.h) measures and records it, and main.cpp
// prints it when the program ends.
struct FrameCosts {
  double allThreads = 0;  // s of processing time
  double mainThread = 0;  // s of processing time
  double interval = 0;    // s since the last frame
};

bool IsCostRequested();          // true with --costs
bool IsCostMeasured(int frame);  // true if the costs of this frame are measured; it then has to be drawn, even without a window
void RecordCosts(const FrameCosts& costs);
void PrintCosts();  // the medians for each stage of the race (ENGINESTATE), and for menus
