#pragma once
#include "engine/core/Transform.h"

namespace KovraEngine {

class DriftCar;

// Steering input of a car: what the driver wants, from -1 (left) to 1 (right), plus a knock after a collision, which fades. Derived
// classes read the controls of a player or steer for the AI.
class CarInput : public engine::Component {
 public:
  bool InputEnabled = true;  // has an effect only on the player's car: false lets it drive straight on

  engine::Ref<DriftCar> Car();  // the car set by SetCar; by default, the car of the same object
  void SetCar(engine::Ref<DriftCar> car);
  virtual void Setup() {}  // called when the car is set up

  virtual float CurrentSteer() const { return mCurrentSteerBase + _knockSteering; }
  virtual bool HasInput() const { return false; }  // true while a player touches the controls; always true for the AI
  void ClearSteering() { mCurrentSteerBase = 0; }
  // Replaces the knock. strength: negative to the left; 1 turns the steering by a third of full lock
  void KnockSteering(float strength);

  // If the car is braking, the first boost input only ends the braking. If it is boosting, the first brake input only ends the
  // boost.
  void OnBoostInput();
  void OnBrakeInput();

  void AfterFrame() override;
  void AtDestruction() override;

 protected:
  virtual void OnDestroyed() {}
  virtual void OnCarRespawned(engine::Vector3 /*position*/) {}
  float mCurrentSteerBase = 0;  // steering that the driver wants

 private:
  engine::Ref<DriftCar> mCar;
  float _knockSteering = 0;
};

}  // namespace KovraEngine
