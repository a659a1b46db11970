#pragma once
#include "engine/core/Scene.h"
#include "game/race/session/GameEvents.h"

namespace KovraEngine {
class DriftCar;
}

namespace KovraEngine::Vehicles {

class Vehicle;

// An attachment of a car that stays in its place when the looks are built anew.
class IVehicleTemplateAddon {
 protected:
  ~IVehicleTemplateAddon() = default;
};

// Something that a car's template carries below it and that works with the car, such as a turret. It waits until the car is
// put together, finds the race's car above it, and hears of the race's states.
class VehicleAddon : public engine::Component, public IVehicleTemplateAddon {
 public:
  bool IsInitialized() const { return mInitialized; }
  engine::Ref<Vehicles::Vehicle> Vehicle() const { return mVehicle; }
  engine::Ref<KovraEngine::DriftCar> DriftCar() const { return mDriftCar; }  // none outside a race

  void AtCreation() override;
  void AtFirstFrame() override;
  void AtDestruction() override;

 protected:
  virtual void OnAwake() {}
  virtual void OnStart() {}  // in its first frame; only on a car
  virtual void OnDestroying() {}
  virtual void OnVehicleSetupCompleted(Vehicles::Vehicle&) {}  // each time that the car was set up
  virtual void OnInitializing() {}                             // once, after the first time
  virtual void OnGameEngineStateChanged(const EngineStateEvent&) {}

 private:
  void InternalOnVehicleSetupCompleted(Vehicles::Vehicle& vehicle);
  void InternalOnEngineStateChanged(const EngineStateEvent& event) { OnGameEngineStateChanged(event); }
  bool mInitialized = false;
  engine::Ref<Vehicles::Vehicle> mVehicle;
  engine::Ref<KovraEngine::DriftCar> mDriftCar;
};

}  // namespace KovraEngine::Vehicles
