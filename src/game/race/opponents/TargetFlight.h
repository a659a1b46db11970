#pragma once
#include "game/race/opponents/RoadPace.h"

namespace KovraEngine {

class DriftCar;

// How a car flees that is to be taken down: as fast as its road is usually driven, whoever hunts it. So a better line, a slide or a
// boost gains on it, and a mistake lets it get away. As the player comes near it spurts, with a boost, and then has to rest: that is
// the moment to strike. A hurt one is slower, and so is whoever has been hunted for long. The numbers: TakedownTargetTuning::flight.
class TargetFlight {
 public:
  void Watch(const DriftCar& car, bool isNext, float delta);
  static float Resistance();    // how hard they fight back: 0 before a hunt's first takedown, up to 1 before its last
  static float PlayersSkill();  // 0 to 1: how well he usually drives
  static float Resolve();       // the same, but only before good drivers: how hard they fight for their lives
  float HuntedFor() const { return _hunted; }  // s that it has been the next
  float Tired() const;                         // 0 to 1: by that
  bool BeginsSpurt() const { return _beginsSpurt; }
  float SpeedAt(float way, float tooFar) const;  // m/s, at so many m of the road, so many further ahead than it keeps

 private:
  void Foresee(const DriftCar& car, float delta);
  void WatchPlayer(const DriftCar& car, bool isNext, float delta);
  float Pace() const;  // share of the road's own
  bool Spurts() const { return _spurts > 0; }

  RoadPace _road;
  float _untilForeseen = 0;             // s
  float _near = 0, _hunted = 0;         // s that the player has been right behind; that it has been the next
  float _spurts = 0, _untilRested = 0;  // s
  bool _beginsSpurt = false;
  int _takedowns = 0;  // that it knew of as it was last the next
  float _health = 1;
};

}  // namespace KovraEngine
