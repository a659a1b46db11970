#pragma once
#include "game/race/opponents/RoadPace.h"

namespace KovraEngine {

class DriftCar;

// How well a rival drives that races for a place. In its thoughts it drives a race in earnest, which suits the player a little: each
// second that he gains or loses counts for it in part, whenever it was. On the road it keeps nearer to him, comes past in turns and
// falls back, and the last stretch shows what he has earned. How much each thing counts: RaceRivalPace in RivalTuning.h.
class RivalPace {
 public:
  // A share of the road's own pace, 0 without a road. hurry: more, for what has angered or helped it
  float In(const DriftCar& car, float hurry);
  const RoadPace& Road() const { return _road; }
  void GiveUpAttack(float seconds, float lost);  // for so long; s that the player has earned by it
  bool Attacks() const;                          // and a boost would help it

 private:
  void Begin(const DriftCar& car);
  void ChangeItsMind(float lead);
  float OnTheWay() const;
  float ForCompany(float lead) const;
  float WantedLead() const;

  RoadPace _road;
  float _strength = 1;                // share of the road's own pace
  float _playerIsAt = 0, _raced = 0;  // s of the road's clock, and by the race's
  float _earned = 0;                  // s that it would be ahead of him in earnest
  bool _attacks = true;
  float _untilItChanges = 0, _lacks = 0;  // s; to where it wants to be
};

}  // namespace KovraEngine
