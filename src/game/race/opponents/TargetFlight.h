#pragma once
#include "game/race/opponents/RoadPace.h"

namespace KovraEngine {

class DriftCar;

// How a car flees that is to be taken down: as fast as its road is usually driven, whoever hunts it. So a better line, a slide or a
// boost gains on it, and a mistake lets it get away. A hurt one is slower, and in the end it tires. The numbers:
// TakedownTargetTuning::flight.
class TargetFlight {
 public:
  void Watch(const DriftCar& car, bool isHunted, float delta);
  void Rest() { _hunted = 0; }
  float Freshness() const;                     // 1, and 0 once it is tired
  float SpeedAt(float way, float lead) const;  // m/s, at so many m of the road, so many before the player

 private:
  float PaceOfFresh() const;

  RoadPace _road;
  float _untilForeseen = 0, _hunted = 0;  // s; s that it has been the next
  float _startled = 0;                    // 1 while the player boosts
  float _health = 1;
};

}  // namespace KovraEngine
