#pragma once
#include <optional>
#include "engine/core/Maths.h"
#include "game/race/opponents/RivalLogic.h"

namespace KovraEngine {

// Controls the speed of rivals that are to be taken down: just ahead of the player, escaping when the player draws level, and
// within reach after a while. On endless tracks, a target that the player has left far behind reappears ahead. The "next" target is
// the one directly ahead of the player.
//   TakedownOpponentLogic.cpp            ahead of the player, and distance to other targets
//   TakedownOpponentLogicOvertaken.cpp   level with the player or behind
class TakedownOpponentLogic : public RivalLogic {
 public:
  TakedownOpponentLogic();
  // Factor on the push for a target that the player has overtaken. It has to get ahead again, since the player can't take it down
  // from in front.
  float overshootStrength = .5f;
  bool AllowSlowdownForPlayer = true;  // false: the target doesn't wait or reappear for a player who can't catch it yet

  bool CanBoost() const override;
  bool DidEscape() const;  // true once the target has crossed the finish line, where it can't be caught
  void ResetState();       // resets the logic when the car is reused
  // Repairs the car and places it on the road, where it continues at a quarter of its top speed.
  void ReappearAt(engine::Vector3 position, engine::Quaternion rotation);

  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override { RandomizeTimers(); }
  void EachFrame() override;

 private:
  void RandomizeTimers();
  void ShortenEvasion();                        // affects DriftCar::takedownEvasionTimer
  void CompareWithRivals();                     // updates _isLowestRank and the separation from other targets
  void AdjustGroupSeparationVal(float change);  // the sum stays within -1 to 1

  // The functions below affect the speed modifier (_currentSpeedModification): above 0, the target is faster than normal. lead: m
  // by which it is ahead of the player. delta: duration of the frame in s.

  // ---- rules that the modifier follows gradually. They return their part of it.
  float SlowDownForPlayer(float lead) const;
  float KeepApartFromRivals(float delta);

  // ---- rules that take effect at once
  float Evade(float lead) const;  // returns the lowest modifier of an evading target; 0: it doesn't evade
  void StayAhead(float lead, float delta);
  void KeepWithinReach(float lead);
  bool IsAtEndOfTrack() const;

  // ---- level with the player or behind (TakedownOpponentLogicOvertaken.cpp)
  struct Escape {                   // how the target gets ahead again
    std::optional<float> modifier;  // replaces the modifier of the gradual rules
    float speedUp = 0;              // 0 to 5; takes effect at once
    bool boosts = false;
  };
  Escape EscapeFromPlayer(float lead) const;
  float ExtraSpeed(float delta);  // returns an additional push, apart from the modifier
  void RemindToBrake(float lead) const;
  bool CanReappear(float lead) const;
  void ReappearAhead();

  float _currentSpeedModification = 0;  // as passed to the handling, which limits it to -1.25 to 1
  float _groupSeparationVal = 0;        // above 0 if other rivals follow closely
  float _groupSeparationValEased = 0;
  float _rivalComparisonTimer = 0;     // s
  float _numNodesAheadCheckTimer = 0;  // time in s since the target appeared, plus a random share of a second
  float _playerOvershootSpeedUp = 0;   // the speedUp of Escape in this frame
  float _overshootBuffer = 0;          // s for which the target is still pushed once it is ahead again
  float _gameplayStayAheadBuffer;      // s left of the race's first seconds
  bool _isLowestRank = false;          // is the next target: no other target is between it and the player
};

}  // namespace KovraEngine
