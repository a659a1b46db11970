#pragma once
#include <array>
#include <cstddef>
#include <string>

// Measures the frame rate during a benchmark, which DeviceConfigurator::BenchMark starts and ends.
class FrameRateMeter {
 public:
  struct Second {
    // Frames per second; -1: already taken, or not measured yet.
    int average = -1;
    int highest = -1;
    int lowest = -1;
  };

  void Reset(bool measures) {
    *this = FrameRateMeter();
    isMeasuring = measures;
  }
  void CountFrame();  // called in each frame

  float LastSecond() const { return fps; }  // frame rate in the last second
  float Average() const { return average; }
  int FrameCount() const { return count; }
  float Duration() const { return time; }  // s since the benchmark began

  // Returns the rates of the last seconds, at most 60, as two hexadecimal digits each. Each value is returned only once.
  std::string Take(int Second::*rate);

 private:
  void EndSecond();

  bool isMeasuring = false;
  int count = 0;
  float time = 0;
  float fps = 0;
  float average = 0;
  // The current second
  int framesInSecond = 0;
  float secondElapsed = 0;  // s
  float longest = 0;        // s; time of the slowest frame
  float shortest = 0;       // s
  std::array<Second, 60> seconds{};
  size_t nextSecond = 0;
};
