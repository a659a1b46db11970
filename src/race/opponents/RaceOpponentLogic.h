#pragma once
#include "engine/core/Scene.h"

namespace KovraEngine {

class AISteering;
class DriftCar;

// How fast a rival drives that races for a place: near enough to the player that there is a race, and the better it is than
// the player, the further ahead. Its driver (AISteering) steers.
class RaceOpponentLogic : public engine::Component {
 public:
  engine::Ref<DriftCar> Car;
  engine::Ref<AISteering> Navigator;

  void Agitate(float amount) { _agitationFromPlayerDamage += amount; }  // the player rammed it: it drives harder for a while
  bool CanBoost() const;

  void AtFirstFrame() override;
  void EachFrame() override;

 private:
  struct Standing {
    float lead, progress, parity;  // m before the player; share of the track; above 0: the better car
  };
  Standing Measure() const;
  void LaunchBoost();
  void StartMidRaceAcceleration(const Standing& at);
  float SpacingFromRivals(float progress) const;
  float WaitForPlayer(const Standing& at, bool finite) const;
  float CatchUp(const Standing& at, float sum) const;
  static float FinalStretch(const Standing& at);
  float LeaveStart(float parity) const;

  float _initialBoost = 1, _initialBoostRandom = 0, _initialBuffParitySinOffset = 0;
  bool _didTachoSimulationBoost = false;
  float _midRaceAccelRandom = 0, _midRaceAccelSeconds = 0;  // from which share of the track on; s left
  bool _midRaceAccelUsed = false;
  float _agitationFromPlayerDamage = 0;  // 0 to 100
  float _easedSpeedAdjust = 0;
};

}  // namespace KovraEngine
