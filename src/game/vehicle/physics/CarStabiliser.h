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
  struct Spin;  // rotation of the car about its own axes
  Spin ReadSpin() const;
  void WriteSpin(const Spin& spin);
  void StabiliseAirborne(float uprightness);  // while no wheel touches the ground
  void RollUpright(float uprightness);
  void StabiliseGrounded();  // while one or two wheels touch the ground
  void TurnTowardsRoad();    // in addition to StabiliseAirborne or StabiliseGrounded, while at most two wheels touch the ground
  void StabilisePassive();   // always, unless the car has tipped over

  engine::Ref<DriftCar> car;
  engine::Ref<DriftHandling> handling;
  engine::Ref<engine::RigidBody> carRB;
  static constexpr float _springStabilityX = .5f;  // factor of all damping of pitching, 0 to 1
  static constexpr float _springStabilityZ = .5f;  // factor of all damping of rolling, 0 to 1
  float _airStabiliserMultipler = 0;               // how strongly the car is rolled upright: 0 on the ground, up to 1 in the air
};

}  // namespace KovraEngine
