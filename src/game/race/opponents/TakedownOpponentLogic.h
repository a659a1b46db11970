#pragma once
#include "engine/core/Maths.h"
#include "engine/core/Static.h"
#include "game/race/opponents/RivalLogic.h"
#include "game/race/opponents/TargetDodge.h"
#include "game/race/opponents/TargetFlight.h"
#include "game/race/opponents/TargetGuard.h"
#include "game/race/opponents/TargetTricks.h"

namespace KovraEngine {

// How fast a rival drives that is to be taken down: just ahead of the player, away when the player draws level, and after a
// while within reach. How much each thing counts stands in TakedownTargetTuning.h.
class TakedownOpponentLogic : public RivalLogic {
 public:
  TakedownOpponentLogic();
  float overshootStrength = .75f;  // how hard it makes up for being passed: behind the player nobody can be caught
  bool AllowSlowdownForPlayer = true;

  bool CanBoost() const override;
  bool DidEscape() const;  // behind the finish it can't be caught any more
  void AdjustGroupSeparationVal(float by);
  std::optional<float> DodgesTo() const { return _tricks.IsBusy() ? _tricks.Lane() : _dodge.Lane(); }  // m to the right of its line
  float Cornered() const;               // 0 to 1: then the player's next blow takes it down
  float MostDamage(float skill) const;  // by a blow of that skill (0 to 1): who fights for its life survives some
  float ShrugsOff() const;              // share of his blow
  // To serve again: from a pool; further along the road, whole and at full speed
  void ResetState();
  void ComeInAt(engine::Vector3 place, engine::Quaternion rotation);
  void SetOutAtSpeed();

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
  bool Waits() const;
  bool IsNext() const { return _before == 0; }
  bool IsInPack() const;
  float PlaceInPack() const;  // m behind which others drive
  float SpeedForSlowPlayer(float lead) const;
  float SpeedToBeMet(float lead) const;
  float SpeedInFlight(float lead) const;
  float MostInFlight(float lead, float flight) const;
  void KeepTo(float most, float least, float lead, float delta);  // the first two in m/s
  void ComeInAgain(float lead);
  void RemindToBrake(float lead) const;
  bool IsAtEndOfTrack() const;

  float _currentSpeedModification = 0;                            // -1.25 to 1, as the handling takes it
  float _groupSeparationVal = 0, _groupSeparationValEased = 0;    // above 0: others follow closely
  float _rivalComparisonTimer = 0, _numNodesAheadCheckTimer = 0;  // s
  float _playerOvershootSpeedUp = 0, _overshootBuffer = 0;        // while the player is level or past; what is left of it
  float _gameplayStayAheadBuffer;                                 // s of the race
  float _speedBefore = 0;                                         // m/s, a frame ago
  engine::Vector3 _placeBefore{0};
  TargetFlight _flight;
  TargetDodge _dodge;
  TargetGuard _guard;
  TargetTricks _tricks;
  int _before = 1;  // others between the player and it, as it last looked
};

}  // namespace KovraEngine
