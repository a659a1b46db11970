#pragma once
#include "game/race/opponents/RoadPace.h"

namespace KovraEngine {

class DriftCar;

// How fast a rival drives by itself that races for a place. How good it is, suits how the player usually drives (DriverForm), or
// today, if that is better. Only far ahead, out of his sight, it takes things easier. What it does beside him and behind him
// stands in RaceOpponentLogic; how much each thing counts: RaceRivalPace in RivalTuning.h.
class RivalPace {
 public:
  // A share of the road's own pace, 0 without a road. hurry: more, for what has angered or helped it
  float In(const DriftCar& car, float hurry);
  const RoadPace& Road() const { return _road; }
  bool IsPlayerNew() const { return _isPlayerNew; }  // he has never raced for a place
  float OfPlayer() const;                            // the same of him, in this race
  float Raced() const;                               // s
  std::optional<float> FasterAtStart() const;        // m/s that it gets away from him, as long as that counts

 private:
  void Begin(const DriftCar& car);

  RoadPace _road;
  // Shares of the road's own pace: how he usually drives; how much better it is than he; on top of that at the start
  float _usual = 1, _strength = 0, _quickness = 0;
  bool _isPlayerNew = false;
  float _playerBegan = 0, _began = 0;  // s of the road's clock, and of the game's
};

}  // namespace KovraEngine
