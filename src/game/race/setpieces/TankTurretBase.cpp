/*
 * Adds a turret to the TankGroupController's list when enabled and removes it when disabled,
 * provided that the controller exists.
 */
#include "game/race/setpieces/TankTurretBase.h"
#include "game/race/setpieces/TankGroupController.h"

namespace KovraEngine {

void TankTurretBase::AtEnable() {
  if (TankGroupController::IsInstantiated()) TankGroupController::Instance()->Register(this);
}

void TankTurretBase::AtDisable() {
  if (TankGroupController::IsInstantiated()) TankGroupController::Instance()->Deregister(this);
}

}  // namespace KovraEngine
