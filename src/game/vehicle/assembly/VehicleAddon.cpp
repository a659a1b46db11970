/*
 * Ties an add-on's start to that of its car. In the first frame it looks for the car among its
 * ancestors, then handles the completed set-up at once or when SetupCompleted is raised. Without a
 * car it disables itself before any set-up hook runs.
 */
#include "game/vehicle/assembly/VehicleAddon.h"
#include "engine/core/Log.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/DriftCar.h"

namespace KovraEngine::Vehicles {

void VehicleAddon::AtCreation() {
  GameEvents::EngineStateChanged.Add<&VehicleAddon::InternalOnEngineStateChanged>(this);
  OnAwake();
}

void VehicleAddon::AtFirstFrame() {
  mVehicle = object->Get<Vehicles::Vehicle>(engine::Scope::Ancestors);
  if (!mVehicle) {
    engine::LogError("[VehicleAddon] No Vehicle component found in parent. Disabling.", this);
    return SetEnabled(false);
  }
  // OnInitializing precedes OnStart if the car is already complete, and otherwise follows it.
  if (mVehicle->IsReady()) InternalOnVehicleSetupCompleted(*mVehicle);
  else mVehicle->SetupCompleted.Add<&VehicleAddon::InternalOnVehicleSetupCompleted>(this);
  OnStart();
}

void VehicleAddon::InternalOnVehicleSetupCompleted(Vehicles::Vehicle& vehicle) {
  OnVehicleSetupCompleted(vehicle);
  if (mInitialized) return;
  mInitialized = true;
  mDriftCar = object->Get<KovraEngine::DriftCar>(engine::Scope::Ancestors);
  OnInitializing();
}

void VehicleAddon::AtDestruction() { OnDestroying(); }

}  // namespace KovraEngine::Vehicles
