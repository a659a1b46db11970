#pragma once
#include "game/race/opponents/RoadPace.h"

namespace KovraEngine {

class DriftCar;

// How well a rival drives that races for a place. In its thoughts it drives a race in earnest, as well as the player usually does,
// with a strength drawn for it: what he gains or loses on that he has earned, up to the finish. On the road it keeps near him,
// attacks and falls back, and the last stretch shows what he has earned. How much each thing counts: RaceRivalPace in RivalTuning.h.
class RivalPace {
 public:
  // A share of the road's own pace, 0 without a road. hurry: more, for what has angered or helped it
  float In(const DriftCar& car, float hurry);
  const RoadPace& Road() const { return _road; }
  void GiveUpAttack(float seconds, float lost);  // for so long; s that the player has earned by it
  bool Attacks() const { return _attacks; }      // it wants to be in front of the player

 private:
  void Begin(const DriftCar& car);
  float WatchPlayer();
  void ChangeItsMind(float lead);
  float ForCompany(float lead) const;
  float WantedLead() const;

  RoadPace _road;
  float _strength = 1;                 // share of the player's pace
  float _paceOfPlayer = 1;             // that he usually has: share of the road's own
  float _playerIsAt = 0, _earned = 0;  // s of the road's clock; s that it would be ahead of him in earnest
  bool _attacks = true;
  float _untilItChanges = 0;  // s
};

}  // namespace KovraEngine
