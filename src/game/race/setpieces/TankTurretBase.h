#pragma once
#include "game/vehicle/assembly/VehicleAddon.h"

namespace KovraEngine {

// The gun of a tank. While it is enabled, it is registered with the race's TankGroupController, which decides when it fires.
class TankTurretBase : public Vehicles::VehicleAddon {
 public:
  bool FiringSequenceCompleted() const { return mCompleted; }  // true once the current attack has ended
  virtual void StartAttackSequence() = 0;
  virtual void CancelAttack() = 0;
  virtual void UpdateState(float dt) = 0;  // called each frame, also between attacks
  void AtEnable() override;
  void AtDisable() override;

 protected:
  bool mCompleted = false;
};

}  // namespace KovraEngine
