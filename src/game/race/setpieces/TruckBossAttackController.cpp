/*
 * Gives a formation attack its launch point on a truck, and plays a sound from this object at each
 * launch.
 */
#include "game/race/setpieces/TruckBossAttackController.h"
#include "engine/core/Register.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/race/setpieces/TruckBossController.h"
#include "game/vehicle/physics/DriftCar.h"

REGISTER(TruckBossAttackController);

// The controller must already have a car, since it is dereferenced here.
void TruckBossAttackController::Bind(engine::Ref<TruckBossController> controller) {
  mLaunchOrigin = TruckBossController::CreateLaunchOrigin(*controller->Car());
}

void TruckBossAttackController::OnProjectileLaunched(Projectile) { Data_Audio::sounds().HelicopterMissileFire()->Play(object); }
