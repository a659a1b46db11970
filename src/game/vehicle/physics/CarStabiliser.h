#pragma once
#include "engine/physics/RigidBody.h"

namespace KovraEngine {

class DriftCar;
class DriftHandling;

// Damps rolling and pitching of a car and rights it, on the ground and in the air. Runs before DriftHandling in each step.
class CarStabiliser : public engine::Component {
 public:
  void Init(engine::Ref<DriftCar> inCar, engine::Ref<DriftHandling> inHandling, engine::Ref<engine::RigidBody> inRB);
  void EachStep() override;

 private:
  struct Spin;  // rotation and tilt of the car
  Spin ReadSpin() const;
  void WriteSpin(const Spin& spin);

  // uprightness: from 0 for a car that has tipped over by more than 41 degrees, to 1 for an upright one
  void StabiliseAirborne(float uprightness);  // while no wheel touches the ground
  void RollUpright(float uprightness);
  void StabiliseGrounded();  // while one or two wheels touch the ground
  void TurnTowardsRoad();    // in addition to StabiliseAirborne or StabiliseGrounded, while at most two wheels touch the ground
  void StabilisePassive();   // always, unless the car has tipped over

  // Factors from 0 to 1 of the corrections in StabiliseAirborne and StabilisePassive
  static constexpr float _springStabilityX = .5f;  // of pitching
  static constexpr float _springStabilityZ = .5f;  // of rolling

  engine::Ref<DriftCar> car;
  engine::Ref<DriftHandling> handling;
  engine::Ref<engine::RigidBody> carRB;
  float _airStabiliserMultipler = 0;  // how strongly the car is rolled upright: grows in the air up to 1, and falls on the ground
};

}  // namespace KovraEngine
