#pragma once
#include "core/Timers.h"
#include "game/race/opponents/RivalTemper.h"
#include "game/race/opponents/RoadPace.h"

namespace KovraEngine {

class DriftCar;

// The race that a rival drives by itself, for a place: at a pace that is settled before the start, whatever the player does. What he
// gains or loses against that is seen at once, and decides who wins; only of much some is forgiven. How much each thing counts:
// RaceRivalPace in RivalTuning.h.
class RivalPace {
 public:
  // A share of the road's own pace, 0 without a road. hurry: more, for what has angered or helped it
  float In(const DriftCar& car, const RivalTemper& temper, float hurry);
  void Drive(float pace);                 // it has driven so for this frame
  float Late(const DriftCar& car) const;  // s that it lies behind the place that it should have
  const RoadPace& Road() const { return _road; }
  float OfPlayer() const;  // share of the road's own pace, in this race
  float Raced() const;     // s

 private:
  void Begin(const DriftCar& car, const RivalTemper& temper);
  float LeadWanted(float progress) const;
  float OnCourse(float progress) const;

  RoadPace _road;
  float _pace = 1, _less = 0;  // share of the road's own; how much less than a new player
  bool _isPlayerNew = false;
  float _driven = 0, _playerBegan = 0, _began = 0;  // s of the road's clock, twice, and of the game's
  float _earned = 0, _forgiven = 0, _madeGood = 0;  // s before the player, by its own race; of that
  const RivalTemper* _temper = nullptr;
  float _likes = 1;  // how much of his course he drives in this race
};

}  // namespace KovraEngine
