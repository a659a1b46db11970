#pragma once
#include <array>

namespace KovraEngine {

// Speed display of the player's car. It shows the mean speed of the last half second, so that its digits don't flicker.
class Speedometer {
 public:
  void Record(float speed, float frames);  // speed: m/s; frames: time since the last call, in frames of 1/60 s
  int KmPerHour() const { return _kmPerHour; }

 private:
  std::array<float, 30> _distancePerSecondCache{};  // m/s in the last 30 frames of 1/60 s
  size_t _dpsIndex = 0;                             // of the oldest speed, which is replaced next
  int _kmPerHour = 0;
};

}  // namespace KovraEngine
