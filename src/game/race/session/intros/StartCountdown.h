#pragma once
#include <array>
#include "engine/core/Declaration.h"

namespace KovraEngine {

// Three, two, one, go: each with its sound.
class StartCountdown {
 public:
  float delay = 0;                                     // s before it all
  std::array<float, 4> times{.2f, 1.35f, 2.6f, 3.3f};  // s after that
  void Reset() {
    step = 0;
    time = 0;
  }
  int Advance(float seconds);  // the step that begins now: 1 to 4, go; else 0

 private:
  int step = 0;
  float time = 0;
};

}  // namespace KovraEngine
