#pragma once

namespace KovraEngine {

class DriftCar;

// Whether a car that is to be taken down watches out for the player: from a hunt's second one on. On its guard it gets out of his lane,
// and a push only drives it on. Whoever keeps it before his nose for a moment catches it off its guard, and his next blow counts in
// full, from wherever it comes; one that has been chased for long grows careless. Lorries take their blows as they come. The numbers:
// TakedownTargetTuning::guard.
class TargetGuard {
 public:
  void Watch(const DriftCar& car, float hunted, float delta);  // hunted: s that it has been the next
  float Share() const { return _share; }                       // 0 to 1: how much it is on its guard
  float Caught() const;                                        // 0 to 1: how near he is to that

 private:
  static bool IsAimedAt(const DriftCar& car);

  float _share = 0, _aimedAt = 0;  // the second in s
};

}  // namespace KovraEngine
