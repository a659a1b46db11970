#pragma once
#include "game/race/opponents/RivalLogic.h"

namespace KovraEngine {

// How fast a rival drives that races for a place: near enough to the player that there is a race, and where its car belongs beside
// the player's. How much each thing counts stands in RivalTuning.h.
class RaceOpponentLogic : public RivalLogic {
 public:
  void Agitate(float amount) { _agitationFromPlayerDamage += amount; }  // the player rammed it: it drives harder for a while
  bool CanBoost() const override;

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
  float PassForBetter(const Standing& at);
  void StartMidRaceAcceleration(const Standing& at);
  float SpacingFromRivals(float progress) const;
  static float WaitForPlayer(const Standing& at, bool finite);
  static float CatchUp(const Standing& at, float sum);
  static float FinalStretch(const Standing& at);
  float LeaveStart(const Standing& at) const;
  float KeepCompany(const Standing& at);

  float _initialBoost = 1, _initialBoostRandom = 0, _initialBuffParitySinOffset = 0;
  bool _didTachoSimulationBoost = false;
  float _midRaceAccelRandom = 0, _midRaceAccelSeconds = 0;  // from which share of the track on; s left
  bool _midRaceAccelUsed = false;
  float _agitationFromPlayerDamage = 0;  // 0 to 100
  float _playersPace = 0;                // m/s
  float _easedSpeedAdjust = 0;
};

}  // namespace KovraEngine
