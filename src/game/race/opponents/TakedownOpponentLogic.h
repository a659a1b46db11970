#pragma once
#include "engine/core/Maths.h"
#include "engine/core/Static.h"
#include "game/race/opponents/RivalLogic.h"

namespace KovraEngine {

// How fast a rival drives that is to be taken down: just ahead of the player, away when the player draws level, and after a
// while within reach. How much each thing counts stands in RivalTuning.h.
class TakedownOpponentLogic : public RivalLogic {
 public:
  TakedownOpponentLogic();
  float overshootStrength = .5f;  // how hard it makes up for being passed: behind the player nobody can be caught
  bool AllowSlowdownForPlayer = true;

  bool CanBoost() const override;
  bool DidEscape() const;  // behind the finish it can't be caught any more
  void AdjustGroupSeparationVal(float by);
  // To serve again: from a pool; further along the road, whole and at full speed
  void ResetState();
  void ComeInAt(engine::Vector3 place, engine::Quaternion rotation);

  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override { DrawTimers(); }
  void EachFrame() override;

 private:
  void DrawTimers();
  void ShortenEvasion();
  float SlowForPlayer(float lead) const;
  float KeepFromRivals(float delta);
  void CompareWithRivals();
  float SpeedPastPlayer(float lead, float speed);
  float Evade(float lead) const;
  float ExtraSpeed(float delta);
  void StayAhead(float lead, float delta);
  void KeepWithinReach(float lead);
  void ComeInAgain(float lead);
  void RemindToBrake(float lead) const;
  bool IsAtEndOfTrack() const;

  float _currentSpeedModification = 0;                            // -1.25 to 1, as the handling takes it
  float _groupSeparationVal = 0, _groupSeparationValEased = 0;    // above 0: others follow closely
  float _rivalComparisonTimer = 0, _numNodesAheadCheckTimer = 0;  // s
  float _playerOvershootSpeedUp = 0, _overshootBuffer = 0;        // while the player is level or past; what is left of it
  float _gameplayStayAheadBuffer;                                 // s of the race
  bool _isLowestRank = false;                                     // no other is between the player and it
};

}  // namespace KovraEngine
