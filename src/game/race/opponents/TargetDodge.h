#pragma once
#include "engine/core/Maths.h"

namespace KovraEngine {

class DriftCar;

// How a car that is to be taken down gets out of the way: as the player is about to ram it from behind it jinks to the side that he
// isn't on, once, and then has to settle. So he has to follow it, or to press it against a wall. The numbers:
// TakedownTargetTuning::dodging.
class TargetDodge {
 public:
  void Watch(const DriftCar& car, float delta);
  engine::Vector3 Aim(const DriftCar& car, engine::Vector3 otherwise) const;

 private:
  bool IsThreatened(const DriftCar& car) const;

  float _lane = 0;               // m to the right of its line
  float _dodges = 0, _rest = 0;  // s left
};

}  // namespace KovraEngine
