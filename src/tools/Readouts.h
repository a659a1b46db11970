#pragma once
#include <chrono>
#include "engine/core/EnumNames.h"
#include "engine/core/Routine.h"
#include "engine/input/Input.h"
#include "engine/interface/DeveloperPanel.h"

// How the game runs, in a corner of the screen. --readout shows one over whatever is played.

// Frames a second, now and on average; drawing, memory, and whether the game waits for the web.
class UI_FPSCounter {
 public:
  void Draw();                               // lines within a window of ImGui
  static std::string GetWebRequestOutput();  // "-" while nothing is asked
 private:
  void Count();
  std::chrono::steady_clock::time_point begun{}, last{};
  int64_t frames = 0, framesBefore = 0;
  float now = 0, average = 0;  // frames a second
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

 private:
  struct Tap {
    double time = 0;  // real seconds
    engine::Vector2 at{0};
    int count = 0;  // with those just before it
  };
  int CountTaps(const engine::Touch& touch);
  std::map<int, Tap> taps;  // the last one of each finger
};

class VisibleRenderers : public engine::DeveloperPanel {  // by name, the most frequent ones first
 public:
  void Draw() override;
};

// What fills memory: kinds of component, whole objects and loaded assets, with buttons that free what nobody uses, take things
// away, or begin the game anew. What is still there after that is kept by something.
class MemoryDebug : public engine::DeveloperPanel {
 public:
  void Draw() override;

 private:
  ENUM_IN_CLASS(Page, Components, Objects, Assets)
  void DrawObjects();
  void DrawAssets();
  engine::Routine DestroyAll();
  engine::Routine CleanMemory();
  Page page = Page::Components;
  std::string search;  // in the assets' paths
};

// Shows the marks of ExtensionsGizmos where they stand in the world: of whoever looks for a fault and draws a path or a ray.
class WorldMarks : public engine::DeveloperPanel {
 public:
  void Draw() override;
  void AtEnable() override;
  void AtDisable() override;
};

// Sends how the game runs to another machine, as lines of text over UDP.
class BenchmarkClient : public engine::DeveloperPanel {
 public:
  static constexpr int port = 8051;
  static std::string IP();  // of the stored settings
  static void SetIP(const std::string& to);
  static void SendString(const std::string& message);  // what goes wrong is logged
  void Draw() override;

 private:
  int frames = 0;
  double since = 0;  // real seconds at the last line
};
