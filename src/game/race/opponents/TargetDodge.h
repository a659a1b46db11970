#pragma once
#include <optional>

namespace KovraEngine {

class DriftCar;

// How a car that is to be taken down gets out of the way: as the player is about to ram it from behind it jinks to the side that he
// isn't on, once, and then has to settle. So he has to follow it, or to press it against a wall. The numbers:
// TakedownTargetTuning::dodging.
class TargetDodge {
 public:
  void Watch(const DriftCar& car, float delta);
  std::optional<float> Lane() const { return _dodges > 0 ? std::optional(_lane) : std::nullopt; }  // m to the right of its line

 private:
  bool IsThreatened(const DriftCar& car) const;

  float _lane = 0;
  float _dodges = 0, _rest = 0;  // s left
};

}  // namespace KovraEngine
