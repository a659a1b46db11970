#pragma once
#include <algorithm>

namespace KovraEngine {

// A head-on crash throws the car round once, its tyres smoking, until its nose points onwards again: evenly at first, then ever more
// slowly. Meanwhile it goes where it was thrown, and nothing that the driver does counts.
class SpinOut {
 public:
  void Begin(float turn) {  // radians to the right
    left = turn;
    time = duration;
  }
  void Forget() { time = 0; }
  bool IsOn() const { return time > 0; }
  float Turn(float step) {  // rad/s to the right
    const float rate = time > step ? std::clamp(2 * left / time, -fastest, fastest) : 0;
    left -= rate * step;
    time -= step;
    return rate;
  }

 private:
  static constexpr float duration = 1.15f, fastest = 6.8f;  // s; rad/s, as a body turns at most
  float left = 0, time = 0;                                 // radians; s
};

}  // namespace KovraEngine
