#pragma once
#include "game/race/opponents/RoadPace.h"

namespace KovraEngine {

class DriftCar;

// How fast a rival drives by itself that races for a place. How good it is, is settled before the start, and suits how the player
// usually drives (DriverForm). Only far ahead, out of his sight, it takes things easier. What it does beside him and behind him
// stands in RaceOpponentLogic; how much each thing counts: RaceRivalPace in RivalTuning.h.
class RivalPace {
 public:
  // A share of the road's own pace, 0 without a road. hurry: more, for what has angered or helped it
  float In(const DriftCar& car, float hurry);
  const RoadPace& Road() const { return _road; }
  float OfPlayer() const;  // the same of him, in this race

 private:
  void Begin(const DriftCar& car);
  float Raced() const;  // s

  RoadPace _road;
  float _strength = 1, _quickness = 0;  // shares of the road's own pace; the second on top at the start
  float _playerBegan = 0, _began = 0;   // s of the road's clock, and of the game's
};

}  // namespace KovraEngine
