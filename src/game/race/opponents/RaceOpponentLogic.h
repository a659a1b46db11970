#pragma once
#include <cmath>
#include "game/race/opponents/RivalLogic.h"

namespace KovraEngine {

// Controls the speed of rivals that race for a position: close enough to the player for an exciting race, and as far ahead or
// behind as their car deserves.
//   RaceOpponentLogic.cpp           boosts, the start, speed-ups during the race
//   RaceOpponentLogicPosition.cpp   distance to the other cars
class RaceOpponentLogic : public RivalLogic {
 public:
  // Called when the player rams this rival, which then drives faster for a while. amount: twice the damage in %; the sum of all
  // hits counts up to 100.
  void Agitate(float amount) { _agitationFromPlayerDamage += amount; }
  bool CanBoost() const override;

  void AtFirstFrame() override;
  void EachFrame() override;

 private:
  struct RaceStatus {
    float lead;      // m ahead of the player
    float progress;  // share of the track
    float parity;    // strength of the rival's car compared with the player's, from -1 (much weaker) to 1 (much stronger)
    float ParityGap() const { return std::abs(parity); }
    bool IsStronger() const { return parity > 0; }
    bool IsWeaker() const { return parity < 0; }
  };
  RaceStatus CurrentStatus() const;
  float EarlyParity(const RaceStatus& status);  // the parity for the rules, which differs in the first half of the race
  void BoostAtStart();
  static float SecondsOfAcceleration(const RaceStatus& status);

  // Each of these functions returns its part of the speed modifier: above 0 for a speed-up, below 0 for a slowdown. Those that
  // aren't const have to be called once per frame.
  float LeaveStart(const RaceStatus& status) const;
  float DriveWell(const RaceStatus& status) const;
  float AccelerateOnce(const RaceStatus& status);  // SecondsOfAcceleration chooses the duration

  // ---- distance to the other cars (RaceOpponentLogicPosition.cpp)
  float KeepPosition(const RaceStatus& status) const;  // combines the following rules
  float SpacingFromRivals(float progress) const;
  static float WaitForPlayer(const RaceStatus& status, bool hasFinish);
  static float FinalStretch(const RaceStatus& status);

  float _initialBoost = 1;                // factor of the speed-up in LeaveStart; fades out
  float _initialBoostRandom = 0;          // random factor of the same speed-up, drawn when the race begins
  float _parityWavePhase = 0;             // radians; of the waves of EarlyParity
  bool _didTachoSimulationBoost = false;  // true once the rival has used its boost (nitro) at the start

  // ---- for AccelerateOnce
  float _midRaceAccelRandom = 0;   // share of the track after which the acceleration can start
  float _midRaceAccelSeconds = 0;  // s left
  bool _midRaceAccelUsed = false;

  float _agitationFromPlayerDamage = 0;  // 0 to 100; fades by 1 per second
  float _easedSpeedAdjust = 0;           // speed modifier, smoothed
};

}  // namespace KovraEngine
