#pragma once
#include <array>
#include <cstddef>
#include <optional>
#include <string>

// Measures the frame rate during a benchmark, which DeviceConfigurator::BenchMark starts and ends. Not used by the game yet.
class FrameRateMeter {
 public:
  // The frame rates of one second. A rate is empty if it hasn't been measured yet, or if Take has already returned it.
  struct Second {
    std::optional<int> average;
    std::optional<int> highest;  // from the shortest frame
    std::optional<int> lowest;   // from the longest frame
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

  // Returns one of the three rates of each second, such as &Second::average, and deletes it. The oldest comes first. Each rate
  // takes two hexadecimal digits: a short text for analytics.
  std::string Take(std::optional<int> Second::*rate);

 private:
  void EndSecond();

  // ---- the whole benchmark
  bool isMeasuring = false;
  int frameCount = 0;
  float duration = 0;  // s
  float average = 0;

  // ---- the current second
  int framesInSecond = 0;
  float secondElapsed = 0;  // s
  float longest = 0;        // s; duration of the slowest frame
  float shortest = 0;       // s; duration of the fastest frame

  // ---- the last 60 complete seconds
  float lastSecondRate = 0;
  std::array<Second, 60> seconds;
  size_t nextSecond = 0;  // index of the oldest second, which is overwritten next
};
