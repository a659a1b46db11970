#pragma once
#include "engine/core/Maths.h"
#include "game/race/opponents/RivalLogic.h"

namespace KovraEngine {

// Controls the speed of rivals that are to be taken down: just ahead of the player, escaping when the player draws level, and
// within reach after a while. On endless tracks, a target that the player has left far behind reappears ahead. The weights are in
// TakedownTargetTuning.h.
class TakedownOpponentLogic : public RivalLogic {
 public:
  TakedownOpponentLogic();
  // Factor on the push for a target that the player has overtaken. It has to get ahead again, since the player can't take it down
  // from in front.
  float overshootStrength = .5f;
  bool AllowSlowdownForPlayer = true;  // false: the target doesn't wait or reappear for a player who can't catch it yet

  bool CanBoost() const override;
  bool DidEscape() const;  // true once the target has crossed the finish line, where it can't be caught
  // Make a used car ready again: ResetState after it was pooled, ReappearAt to place it further along the road, repaired and at
  // full speed.
  void ResetState();
  void ReappearAt(engine::Vector3 position, engine::Quaternion rotation);

  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override { RandomizeTimers(); }
  void EachFrame() override;

 private:
  void RandomizeTimers();
  void ShortenEvasion();  // affects DriftCar::takedownEvasionTimer
  void CompareWithRivals();
  void AdjustGroupSeparationVal(float change);  // the sum stays within -1 to 1

  // The functions below change the speed modifier (_currentSpeedModification): above 0, the target is faster than normal. lead: m
  // by which it is ahead of the player. delta: duration of the frame in s.

  // Rules that the modifier follows gradually.
  float SlowDownForPlayer(float lead) const;               // returns the change of the modifier: 0 or less
  float KeepApartFromRivals(float delta);                  // returns the change of the modifier
  float SpeedUpWhenOvertaken(float lead, float modifier);  // returns the new modifier; also starts a boost if necessary

  // Rules that take effect at once.
  float ExtraSpeed(float delta);            // returns an additional push, apart from the modifier
  float Evade(float lead) const;            // returns the lowest modifier of an evading target; 0: it doesn't evade
  void StayAhead(float lead, float delta);  // changes the modifier
  void KeepWithinReach(float lead);         // changes the modifier

  void ReappearAhead(float lead);
  void RemindToBrake(float lead) const;
  bool IsAtEndOfTrack() const;

  float _currentSpeedModification = 0;  // as passed to the handling, which limits it to -1.25 to 1
  float _groupSeparationVal = 0;        // above 0 if other rivals follow closely
  float _groupSeparationValEased = 0;
  float _rivalComparisonTimer = 0;     // s
  float _numNodesAheadCheckTimer = 0;  // time in s since the target appeared, plus a random share of a second
  float _playerOvershootSpeedUp = 0;   // 0 to about 5, while the player is level with the target or ahead of it
  float _overshootBuffer = 0;          // s for which the target is still pushed once it is ahead again
  float _gameplayStayAheadBuffer;      // s left of the race's first seconds
  bool _isLowestRank = false;          // is the next target: no other target is between it and the player
};

}  // namespace KovraEngine
