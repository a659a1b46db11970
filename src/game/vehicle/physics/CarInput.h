#pragma once
#include "engine/core/Transform.h"

namespace KovraEngine {

class DriftCar;

// Who steers a car: what it chose, from -1 left to 1 right, plus what collisions knock it by for a moment.
class CarInput : public engine::Component {
 public:
  engine::Ref<DriftCar> Car();  // of its own object, unless it was given another
  void SetCar(engine::Ref<DriftCar> car) { mCar = car; }
  virtual float CurrentSteer() const { return mCurrentSteerBase + _knockSteering; }
  virtual void Setup() {}                          // as its car is set up
  virtual bool HasInput() const { return false; }  // somebody is at the controls now
  void KnockSteering(float val) { _knockSteering = val * .33f; }
  void ClearSteering() { mCurrentSteerBase = 0; }
  void OnBoostInput();       // lets go of the brake first
  void OnBrakeInput();       // ends a boost first
  bool InputEnabled = true;  // off: the player steers straight on

  void AfterFrame() override;
  void AtDestruction() override;

 protected:
  virtual void OnDestroyed() {}
  virtual void OnCarRespawned(engine::Vector3) {}
  float mCurrentSteerBase = 0;

 private:
  void CarRespawned(engine::Vector3 position) { OnCarRespawned(position); }
  engine::Ref<DriftCar> mCar;
  float _knockSteering = 0;  // fades
};

}  // namespace KovraEngine
