#pragma once
#include "game/race/opponents/BendPace.h"
#include "game/race/opponents/RivalLogic.h"
#include "game/race/opponents/RivalPace.h"
#include "game/race/opponents/RivalTemper.h"
#include "game/race/opponents/RivalTuning.h"

namespace KovraEngine {

// How a rival drives that races for a place. It drives its own race (RivalPace), at nearly the same speed wherever the player is. Who
// is behind the place that it should have lights boosts; who is before it goes wide in a bend, sooner or later. All have a boost for
// the end, and a hard hit shakes them. How much each thing counts stands in RivalTuning.h.
class RaceOpponentLogic : public RivalLogic {
 public:
  void Agitate(float amount);  // the player rammed it: it is shaken first, and drives harder after that
  bool CanBoost() const override;
  const RivalTemper& Temper() const { return *_temper; }
  float Acceleration() const { return _acceleration; }     // m/s² that its car is driven with; below 0 it brakes
  bool GoesWide() const { return _sinceMistake < wide; }   // by a mistake, in a bend
  float PaceOfPlayer() const { return _pace.OfPlayer(); }  // share of the road's own, in this race

  void AtFirstFrame() override;
  void EachFrame() override;

 private:
  struct Standing {
    float lead, progress, parity;  // m before the player; share of the track; above 0: the better car
    float Gap() const { return std::abs(parity); }
    bool IsStronger() const { return parity > 0; }
    bool IsWeaker() const { return parity < 0; }
  };
  Standing Measure() const;
  void Drive();
  float BehindPlayer() const;
  float Passing(float own) const;
  float KeepsPlace(float own) const;
  float RollsOut(float soon) const;
  void Err(float soon);
  void Attack();
  bool DoesAnyRivalBoost() const;
  bool IsWayStraight() const;
  float PassForBetter(const Standing& at);
  void StartMidRaceAcceleration(const Standing& at);
  float SpacingFromRivals(float progress) const;
  static float WaitForPlayer(const Standing& at, bool finite);
  static float CatchUp(const Standing& at, float sum);
  static float FinalStretch(const Standing& at);
  float LeaveStart(const Standing& at) const;

  float _initialBoost = 1, _initialBoostRandom = 0, _initialBuffParitySinOffset = 0;
  bool _didTachoSimulationBoost = false;
  float _midRaceAccelRandom = 0, _midRaceAccelSeconds = 0;  // from which share of the track on; s left
  bool _midRaceAccelUsed = false;
  float _agitationFromPlayerDamage = 0;  // 0 to 100
  float _shaken = 0;                     // 1 after a hard blow, and fading
  float _easedSpeedAdjust = 0, _acceleration = 0;
  static constexpr float wide = 1.3f;      // s
  float _rests = 0, _sinceMistake = wide;  // s: until it attacks again; since it erred
  bool _hasAttackedLast = false;
  const RivalTemper* _temper = &RivalTemper::Of({});
  RivalPace _pace;
  BendPace _bends;
};

}  // namespace KovraEngine
