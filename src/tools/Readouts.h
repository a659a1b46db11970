#pragma once
#include "engine/interface/DeveloperPanel.h"

// How the game runs, in a corner of the screen. --readout shows one over whatever is played.

// Frames a second, now and on average; drawing, memory, and whether the game waits for the web.
class UI_FPSCounter {
 public:
  void Draw();                                         // lines within a window of ImGui
 private:
  void Count();
  std::chrono::steady_clock::time_point begun{}, last{};
  int64_t frames = 0, framesBefore = 0;
  float now = 0, average = 0;                          // frames a second
};

class PerformanceReadout : public engine::DeveloperPanel {
 public:
  void Draw() override;
 private:
  UI_FPSCounter counter;
};

class TouchInputDebugInfo : public engine::DeveloperPanel {
 public:
  void Draw() override;
};

class VisibleRenderers : public engine::DeveloperPanel {               // by name, the most frequent ones first
 public:
  void Draw() override;
};

class MemoryDebug : public engine::DeveloperPanel {                    // what fills the scene, and a button that frees what nobody uses
 public:
  void Draw() override;
};
