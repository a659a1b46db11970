#pragma once
#include "game/race/opponents/RoadPace.h"

namespace KovraEngine {

class DriftCar;

// How well a rival drives that races for a place. In its thoughts it drives its own race, whatever the player does: what he gains or
// loses on that he has earned, up to the finish. On the road it keeps nearer to him, attacks and falls back, and gets past only
// whoever has earned little. How much each thing counts: RaceRivalPace in RivalTuning.h.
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
  float PaceBeside(float gained);
  float OnTheWay() const;
  float ForCompany(float lead) const;
  float WantedLead() const;

  RoadPace _road;
  float _strength = 1;                  // share of the road's own pace
  float _playerIsAt = 0, _earned = 0;   // s of the road's clock; s that it would be ahead of him in earnest
  float _watched = 0, _gainedThen = 0;  // s that it has looked how he drives; of the road's clock
  bool _attacks = true;
  float _untilItChanges = 0, _lacks = 0;  // s; to where it wants to be
};

}  // namespace KovraEngine
