#pragma once
#include "game/vehicle/assembly/VehicleAddon.h"

namespace KovraEngine {

// The gun of a tank. While it is enabled, it is registered with the race's TankGroupController, which decides when it fires.
class TankTurretBase : public Vehicles::VehicleAddon {
 public:
  // ---- for the TankGroupController
  virtual void StartAttackSequence() = 0;
  virtual void CancelAttack() = 0;         // also called after a completed attack
  virtual void UpdateState(float dt) = 0;  // called each frame, also between attacks
  bool FiringSequenceCompleted() const { return mAttack == Attack::Completed; }

  void AtEnable() override;
  void AtDisable() override;

 protected:
  enum class Attack { None, Running, Completed };
  Attack mAttack = Attack::None;
};

}  // namespace KovraEngine
