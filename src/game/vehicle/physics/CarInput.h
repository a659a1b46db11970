#pragma once
#include "engine/core/Transform.h"

namespace KovraEngine {

class DriftCar;

// Steering input of a car, from -1 (left) to 1 (right), to which collisions add a knock that fades.
class CarInput : public engine::Component {
 public:
  engine::Ref<DriftCar> Car();  // the car of the same object, unless another one was set
  void SetCar(engine::Ref<DriftCar> car) { mCar = car; }
  virtual float CurrentSteer() const { return mCurrentSteerBase + _knockSteering; }
  virtual void Setup() {}                                         // called when the car is set up
  virtual bool HasInput() const { return false; }                 // true while the driver touches the controls
  void KnockSteering(float val) { _knockSteering = val * .33f; }  // val: -1 to 1, of which a third takes effect
  void ClearSteering() { mCurrentSteerBase = 0; }
  void OnBoostInput();       // ends braking; boosts if the car wasn't braking
  void OnBrakeInput();       // ends boosting; brakes if the car wasn't boosting
  bool InputEnabled = true;  // if false, the player's car drives straight on

  void AfterFrame() override;
  void AtDestruction() override;

 protected:
  virtual void OnDestroyed() {}
  virtual void OnCarRespawned(engine::Vector3) {}
  float mCurrentSteerBase = 0;

 private:
  void CarRespawned(engine::Vector3 position) { OnCarRespawned(position); }
  engine::Ref<DriftCar> mCar;
  float _knockSteering = 0;  // decays over time
};

}  // namespace KovraEngine
