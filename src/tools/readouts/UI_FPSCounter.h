#pragma once
#include <chrono>
#include <cstdint>
#include <string>

// Text with the current and average frame rate, rendering times, memory and the progress of network requests. Shown by --readout
// fps and by the panel of the track tester.
class UI_FPSCounter {
 public:
  void Draw();  // counts a frame, and draws the text in the current ImGui window; call it once per frame

 private:
  void Count();
  // Returns the progress of the current request's upload and download; "-" if no request is running.
  static std::string GetWebRequestOutput();

  std::chrono::steady_clock::time_point startTime{};
  std::chrono::steady_clock::time_point lastUpdate{};
  int64_t frames = 0;
  int64_t framesAtLastUpdate = 0;
  float current = 0;  // frames/s
  float average = 0;  // frames/s since the first call
};
