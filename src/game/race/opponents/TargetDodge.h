#pragma once
#include <optional>

namespace KovraEngine {

class DriftCar;

// How a car that is to be taken down gets out of the way: as the player is about to ram it from behind it jinks to the side that he
// isn't on, once, and then has to settle. On its guard it keeps out of his lane anyway. So he has to follow it, or to press it against
// a wall. The numbers: TakedownTargetTuning::dodging.
class TargetDodge {
 public:
  void Watch(const DriftCar& car, float guard, float delta);                                       // guard: 0 to 1
  static void PullAside(const DriftCar& car, float way, float delta);                              // m to the right
  std::optional<float> Lane() const { return _dodges > 0 ? std::optional(_lane) : std::nullopt; }  // m to the right of its line

 private:
  static bool IsThreatened(const DriftCar& car);
  static bool IsNear(const DriftCar& car, float guard);

  float _lane = 0;
  float _dodges = 0, _rest = 0;  // s left
};

}  // namespace KovraEngine
