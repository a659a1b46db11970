#pragma once
#include "engine/core/Scene.h"
#include "game/race/session/GameEvents.h"

namespace KovraEngine {
class DriftCar;
}

namespace KovraEngine::Vehicles {

class Vehicle;

// Marks components that are attached to a car, but aren't part of its models. VehicleVisuals keeps their objects when it replaces
// the models, and VehicleOptimizer doesn't merge their meshes.
class IVehicleTemplateAddon {
 protected:
  ~IVehicleTemplateAddon() = default;
};

// A component that works with the car whose template contains it, such as a turret. It waits until the car is complete, finds the
// DriftCar that it belongs to, and receives changes of the race state.
class VehicleAddon : public engine::Component, public IVehicleTemplateAddon {
 public:
  engine::Ref<Vehicles::Vehicle> Vehicle() const { return mVehicle; }
  engine::Ref<KovraEngine::DriftCar> DriftCar() const { return mDriftCar; }  // null outside races

  void AtCreation() override;
  void AtFirstFrame() override;
  void AtDestruction() override;

  // ---- not called by the game yet
  bool IsInitialized() const { return mInitialized; }

 protected:
  virtual void OnAwake() {}         // called when the add-on is first active
  virtual void OnInitializing() {}  // called once, when the car is complete

  // ---- no add-on overrides these yet
  virtual void OnStart() {}                                          // called in the first frame, if the add-on belongs to a car
  virtual void OnVehicleSetupCompleted(Vehicles::Vehicle&) {}        // called after each set-up of the car, before OnInitializing
  virtual void OnGameEngineStateChanged(const EngineStateEvent&) {}  // called when the state of the race changes
  virtual void OnDestroying() {}

 private:
  void InternalOnVehicleSetupCompleted(Vehicles::Vehicle& vehicle);
  void InternalOnEngineStateChanged(const EngineStateEvent& event) { OnGameEngineStateChanged(event); }

  bool mInitialized = false;
  engine::Ref<Vehicles::Vehicle> mVehicle;
  engine::Ref<KovraEngine::DriftCar> mDriftCar;
};

}  // namespace KovraEngine::Vehicles
