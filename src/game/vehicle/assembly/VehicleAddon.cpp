#include "game/vehicle/assembly/VehicleAddon.h"
#include "engine/core/Log.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/DriftCar.h"

namespace KovraEngine::Vehicles {

void VehicleAddon::AtCreation() {
  GameEvents::EngineStateChanged.Add<&VehicleAddon::InternalOnEngineStateChanged>(this);
  OnAwake();
}
void VehicleAddon::AtDestruction() { OnDestroying(); }

void VehicleAddon::AtFirstFrame() {
  // The car is inactive while it is built, so inactive objects count, too.
  mVehicle = object->Get<Vehicles::Vehicle>(engine::Scope::Ancestors, engine::Inactive::Include);
  if (!mVehicle) {
    engine::LogError("[VehicleAddon] No Vehicle component found in parent. Disabling.", this);
    return SetEnabled(false);
  }
  // A car is usually set up once. An add-on that comes later is told now.
  if (mVehicle->IsReady()) InternalOnVehicleSetupCompleted(*mVehicle);
  else mVehicle->SetupCompleted.Add<&VehicleAddon::InternalOnVehicleSetupCompleted>(this);
  OnStart();
}

void VehicleAddon::InternalOnVehicleSetupCompleted(Vehicles::Vehicle& vehicle) {
  const bool isFirstSetup = !std::exchange(mInitialized, true);
  if (isFirstSetup) mDriftCar = object->Get<KovraEngine::DriftCar>(engine::Scope::Ancestors, engine::Inactive::Include);
  OnVehicleSetupCompleted(vehicle);
  if (isFirstSetup) OnInitializing();
}

}  // namespace KovraEngine::Vehicles
