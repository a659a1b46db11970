#pragma once
#include <chrono>
#include <cstdint>
#include <map>
#include <string>
#include "engine/core/EnumNames.h"
#include "engine/core/Routine.h"
#include "engine/input/Input.h"
#include "engine/interface/DeveloperPanel.h"

// Information about the running game, in a corner of the screen. The option --readout shows one during play.

// Frame rate, current and average; rendering times, memory, and the progress of network requests.
class UI_FPSCounter {
 public:
  void Draw();                               // draws text within an ImGui window
  static std::string GetWebRequestOutput();  // "-" if no request is running
 private:
  void Count();
  std::chrono::steady_clock::time_point startTime{};
  std::chrono::steady_clock::time_point lastUpdate{};
  int64_t frames = 0;
  int64_t framesAtLastUpdate = 0;
  float current = 0;  // frames/s
  float average = 0;  // frames/s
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
    double time = 0;  // real time in s
    engine::Vector2 position{0};
    int count = 0;  // number of taps in quick succession
  };
  int CountTaps(const engine::Touch& touch);
  std::map<int, Tap> taps;  // last tap by finger
};

class VisibleRenderers : public engine::DeveloperPanel {  // by name, the most frequent first
 public:
  void Draw() override;
};

// What uses memory: component types, objects and loaded assets, with buttons that release unused assets, destroy objects, or
// restart the game. Whatever remains after a restart is leaked or still referenced.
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

// Shows the marks of ExtensionsGizmos in the world, which developers draw to find errors.
class GizmoOverlay : public engine::DeveloperPanel {
 public:
  void Draw() override;
  void AtEnable() override;
  void AtDisable() override;
};

// Sends performance data to another machine, as lines of text over UDP.
class BenchmarkClient : public engine::DeveloperPanel {
 public:
  static constexpr int port = 8051;
  static std::string IP();  // from the stored settings
  static void SetIP(const std::string& address);
  static void SendString(const std::string& message);  // errors are logged
  void Draw() override;

 private:
  int frames = 0;              // since the last message
  double lastMessageTime = 0;  // real time in s
};
