#pragma once
#include <array>

namespace KovraEngine {

// The countdown "three, two, one, go", with a sound for each step.
class StartCountdown {
 public:
  static constexpr int GoStep = 4;
  float delay = 0;                                     // time in s before the countdown begins
  std::array<float, 4> times{.2f, 1.35f, 2.6f, 3.3f};  // when each step begins, in s after the delay
  void Reset() {
    step = 0;
    time = 0;
  }
  int Advance(float seconds);  // returns the step that begins now, from 1 to GoStep, else 0

 private:
  int step = 0;    // the step that began last; 0 before the first
  float time = 0;  // time in s since the last Reset
};

}  // namespace KovraEngine
