#pragma once
#include <algorithm>
#include <cmath>

namespace KovraEngine {

// A head-on crash throws the car round once, its tyres smoking, until its nose points onwards again: evenly at first, then ever more
// slowly. Meanwhile it goes where it was thrown, and nothing that the driver does counts, unless he steers against it at once: that
// catches the car, which swings back and has some of its speed again.
class SpinOut {
 public:
  static constexpr float saved = 16;  // m/s for whoever catches it

  void Begin(float turn) {  // radians to the right
    left = turn;
    time = duration;
    isCaught = false;
  }
  void Forget() { time = 0; }
  bool IsOn() const { return time > 0; }
  // True as it happens. steer: -1 left to 1 right; back: radians to the right, the short way
  bool Catch(float steer, float back) {
    constexpr float swings = .15f, quick = .45f, much = .3f;  // s, the first until it can be felt; of the wheel
    const float since = duration - time;
    if (!IsOn() || isCaught || since < swings || since > quick || (left > 0 ? -steer : steer) < much) return false;
    left = back;
    time = 2 * std::abs(back) / fastest;
    return isCaught = true;
  }
  float Turn(float step) {  // rad/s to the right
    const float rate = time > step ? std::clamp(2 * left / time, -fastest, fastest) : 0;
    left -= rate * step;
    time -= step;
    return rate;
  }

 private:
  static constexpr float duration = 1.15f, fastest = 6.8f;  // s; rad/s, as a body turns at most
  float left = 0, time = 0;                                 // radians; s
  bool isCaught = false;
};

}  // namespace KovraEngine
