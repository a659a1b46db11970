#pragma once
#include "game/race/opponents/RoadPace.h"

namespace KovraEngine {

class DriftCar;

// How well a rival drives that races for a place. It has a strength of its own, drawn for each race, and is a little more like the
// player than that, once it has seen him drive. On the way it keeps near him, attacks and falls back again; the last stretch is
// driven in earnest, and all metres count there. How much each thing counts: RaceRivalPace in RivalTuning.h.
class RivalPace {
 public:
  // A share of the road's own pace, 0 without a road. hurry: more, for what has angered or helped it
  float In(const DriftCar& car, float hurry);
  const RoadPace& Road() const { return _road; }
  bool Attacks() const { return _attacks; }  // it wants to be in front of the player

 private:
  void Begin(const DriftCar& car);
  void TakeMeasureOfPlayer();
  float LikePlayer() const;
  void ChangeItsMind();
  float ForCompany(float ahead, float toGo) const;
  float MakeUp(float pace, float way);

  RoadPace _road;
  float _strength = 1;                                  // share of the road's own pace
  float _paceOfPlayer = 1, _seen = 0, _playerIsAt = 0;  // the same; s that it has watched him; s of the road's clock
  bool _attacks = true;
  float _untilItChanges = 0;    // s
  float _isAt = 0, _lacks = 0;  // s of that clock, too: where it is itself; what it has lost
};

}  // namespace KovraEngine
