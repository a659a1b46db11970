#pragma once
#include "game/race/opponents/RoadPace.h"

namespace KovraEngine {

class DriftCar;

// How a car flees that is to be taken down: as fast as its road is usually driven, whoever hunts it. So a better line, a slide or a
// boost gains on it, and a mistake lets it get away. A hurt one is slower, and whom one has been close behind for long grows careless.
// The numbers: TakedownTargetTuning::flight.
class TargetFlight {
 public:
  void Watch(const DriftCar& car, float delta);
  float SpeedAt(float way, float tooFar) const;  // m/s, at so many m of the road, so many further ahead than it keeps

 private:
  float Pace() const;  // share of the road's own

  RoadPace _road;
  float _untilForeseen = 0;  // s
  float _startled = 0;       // 1 while the player boosts
  float _chased = 0;         // s that he has been close behind without a blow
  float _health = 1;
};

}  // namespace KovraEngine
