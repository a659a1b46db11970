#pragma once
#include "engine/core/Curve.h"
#include "game/race/opponents/RoadPace.h"

namespace KovraEngine {

class DriftCar;

// Where a rival is due that races for a place, and the pace at which it drives to be there. Its own pace suits the player on this road,
// so that the better drive wins; what it shows of it keeps him company. How much each thing counts: RaceRivalPace in RivalTuning.h.
class RivalPace {
 public:
  // A share of the road's own pace, 0 without a road. hurry: more, for what has angered or helped it
  float In(const DriftCar& car, float hurry);
  const RoadPace& Road() const { return _road; }

 private:
  void Plan(const DriftCar& car);
  void WatchPlayer();
  float OwnPace(float progress, float mostSlower) const;
  void FallDue(const DriftCar& car, float progress, float isAt, float pace);
  float ShownLead(const DriftCar& car, float due, float progress) const;

  // In s of the road's clock
  RoadPace _road;
  engine::Curve _plannedLead;  // by the share of the track that the player has behind him
  float _playerIsAt = 0, _isDueAt = 0;
  float _paceOfPlayer = 0, _watched = 0, _mood = 0;
};

}  // namespace KovraEngine
