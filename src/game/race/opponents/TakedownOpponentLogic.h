#pragma once
#include "engine/core/Maths.h"
#include "game/race/opponents/RivalLogic.h"

namespace KovraEngine {

// Controls the speed of rivals that are to be taken down: just ahead of the player, escaping when the player draws level, and
// within reach after a while. The weights are in RivalTuning.h.
class TakedownOpponentLogic : public RivalLogic {
 public:
  TakedownOpponentLogic();
  // How strongly the car speeds up after being overtaken, since the player can't catch a target from in front.
  float overshootStrength = .5f;
  bool AllowSlowdownForPlayer = true;

  bool CanBoost() const override;
  bool DidEscape() const;  // true once the target has crossed the finish line, where it can't be caught
  // Make a used car ready again: ResetState after it was pooled, ReappearAt to place it further along the road, repaired and at
  // full speed.
  void ResetState();
  void ReappearAt(engine::Vector3 position, engine::Quaternion rotation);

  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override { RandomiseTimers(); }
  void EachFrame() override;

 private:
  void RandomiseTimers();
  void ShortenEvasion();
  float SlowDownForPlayer(float lead) const;
  float KeepApartFromRivals(float delta);
  void CompareWithRivals();
  void AdjustGroupSeparationVal(float change);          // within -1 to 1
  float SpeedUpWhenOvertaken(float lead, float speed);  // the car's speed-up once the player has overtaken it; can also boost
  float Evade(float lead) const;
  float ExtraSpeed(float delta);
  void StayAhead(float lead, float delta);
  void KeepWithinReach(float lead);
  void ReappearAhead(float lead);
  void RemindToBrake(float lead) const;
  bool IsAtEndOfTrack() const;

  float _currentSpeedModification = 0;  // as passed to the handling, which limits it to -1.25 to 1
  float _groupSeparationVal = 0;        // above 0 if other rivals follow closely
  float _groupSeparationValEased = 0;
  float _rivalComparisonTimer = 0;     // s
  float _numNodesAheadCheckTimer = 0;  // time in s since the start; the end of the track isn't looked for in the first second
  float _playerOvershootSpeedUp = 0;   // speed-up while the player is level or ahead
  float _overshootBuffer = 0;          // what is left of it afterwards
  float _gameplayStayAheadBuffer;      // s left of the race's first seconds
  bool _isLowestRank = false;          // is the next target: no other one is between the player and this one
};

}  // namespace KovraEngine
