#pragma once
#include "engine/core/Scene.h"
#include "game/race/session/GameEvents.h"

namespace KovraEngine {
class DriftCar;
}

namespace KovraEngine::Vehicles {

class Vehicle;

// Marks an attachment that stays in place when the car's visuals are rebuilt.
class IVehicleTemplateAddon {
 protected:
  ~IVehicleTemplateAddon() = default;
};

// A component that works with the car whose template contains it, such as a turret. It waits until the car is complete, finds the
// DriftCar that it belongs to, and receives changes of the race state.
class VehicleAddon : public engine::Component, public IVehicleTemplateAddon {
 public:
  bool IsInitialized() const { return mInitialized; }
  engine::Ref<Vehicles::Vehicle> Vehicle() const { return mVehicle; }
  engine::Ref<KovraEngine::DriftCar> DriftCar() const { return mDriftCar; }  // null outside races

  void AtCreation() override;
  void AtFirstFrame() override;
  void AtDestruction() override;

 protected:
  virtual void OnAwake() {}
  virtual void OnStart() {}  // in the first frame, if it belongs to a car
  virtual void OnDestroying() {}
  virtual void OnVehicleSetupCompleted(Vehicles::Vehicle&) {}  // after each set-up of the car
  virtual void OnInitializing() {}                             // after the first one only
  virtual void OnGameEngineStateChanged(const EngineStateEvent&) {}

 private:
  void InternalOnVehicleSetupCompleted(Vehicles::Vehicle& vehicle);
  void InternalOnEngineStateChanged(const EngineStateEvent& event) { OnGameEngineStateChanged(event); }
  bool mInitialized = false;
  engine::Ref<Vehicles::Vehicle> mVehicle;
  engine::Ref<KovraEngine::DriftCar> mDriftCar;
};

}  // namespace KovraEngine::Vehicles
