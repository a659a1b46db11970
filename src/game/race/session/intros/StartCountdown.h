#pragma once
#include <array>

namespace KovraEngine {

// The countdown "three, two, one, go", with a sound for each step.
class StartCountdown {
 public:
  static constexpr int GoStep = 4;
  float delay = 0;                                     // s before the first step
  std::array<float, 4> times{.2f, 1.35f, 2.6f, 3.3f};  // s after the delay, for each step
  void Reset() {
    step = 0;
    time = 0;
  }
  int Advance(float seconds);  // returns the step that begins now, from 1 to GoStep, else 0

 private:
  int step = 0;    // the step that began last; 0 before the first
  float time = 0;  // s since Reset
};

}  // namespace KovraEngine
