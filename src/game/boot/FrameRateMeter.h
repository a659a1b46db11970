#pragma once
#include <array>
#include <cstddef>
#include <string>

// Measures the frame rate during a benchmark, which DeviceConfigurator::BenchMark starts and ends. Not used by the game yet.
class FrameRateMeter {
 public:
  // The rates of one second, in frames per second; -1: already taken, or not measured yet.
  struct Second {
    int average = -1;
    int highest = -1;  // from the shortest frame
    int lowest = -1;   // from the longest frame
  };

  // Deletes all results. measures: true to begin a benchmark, false to end it
  void Reset(bool measures) {
    *this = FrameRateMeter();
    isMeasuring = measures;
  }
  void CountFrame();  // called in each frame

  float LastSecond() const { return lastSecondRate; }  // frame rate in the last second
  float Average() const { return average; }            // frame rate in the whole benchmark
  int FrameCount() const { return frameCount; }
  float Duration() const { return duration; }  // s since the benchmark began

  // Returns one of the three rates of each second, the oldest first, as two hexadecimal digits each: a short text for analytics.
  // Only the last 60 seconds are kept, and each value is returned only once. rate: a member of Second
  std::string Take(int Second::*rate);

 private:
  void EndSecond();

  bool isMeasuring = false;
  int frameCount = 0;
  float duration = 0;
  float lastSecondRate = 0;
  float average = 0;

  // ---- the current second
  int framesInSecond = 0;
  float secondElapsed = 0;  // s
  float longest = 0;        // s; time of the slowest frame
  float shortest = 0;       // s

  std::array<Second, 60> seconds{};
  size_t nextSecond = 0;
};
