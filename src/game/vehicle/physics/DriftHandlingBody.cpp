// The lean of the visible body, which has no effect on the physics. It is updated in each physics step.
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/CarInput.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp, engine::Ref, engine::Vector3;

namespace KovraEngine {

void DriftHandling::ReloadBodyDynamicsSettings() {
  Ref<ICarBodyDynamicsProvider> provider;
  if (!IsPlayer() && _car->vehicle) provider = _car->vehicle->object->Get<ICarBodyDynamicsProvider>();
  if (!provider) provider = object->Get<ICarBodyDynamicsProvider>();
  if (provider) _bodyDynamicsSettings = provider->GetSettings();
}

// Lets the body roll and slide sideways in bends, and dip under braking.
void DriftHandling::UpdateBodyDynamics(float step) {
  engine::Transform& body = *_car->vehicle->TransformBody;
  if (DidCrash()) {
    body.SetLocalPosition(engine::Vector3Zero);
    body.SetLocalRotation({1, 0, 0, 0});
    return;
  }

  // offset: m; angles: degrees; ease: share of the way per s
  const auto easeTo = [&](Vector3 offset, Vector3 angles, float ease) {
    body.SetLocalPosition(engine::Lerp(body.LocalPosition(), offset, ease * step));
    body.SetLocalRotation(engine::Slerp(body.LocalRotation(), engine::Euler(angles), ease * step));
  };
  if (_numContactWheels < 4) {
    constexpr float easeOffGround = 60;  // the body returns to its place at once
    _carBodyPitch = 0;
    return easeTo(engine::Vector3Zero, engine::Vector3Zero, easeOffGround);
  }

  UpdateBodyPitch(step);
  constexpr float maxSidewaysOffset = .05f;  // m, at full steering
  constexpr float minSteer = .05f;
  const float turn = Clamp(SteeringTimeScale() * _clampedTurnAngle, -1, 1);
  const float pitch = _carBodyPitch + std::abs(turn) * _bodyDynamicsSettings.bodyPitchAngleMax;
  const float roll = -turn * _bodyDynamicsSettings.bodyRollAngleMax;
  const bool isSteering = std::abs(_car->CInput()->CurrentSteer()) > minSteer;
  const float ease = isSteering ? _bodyDynamicsSettings.bodyRollSteeringEase : _bodyDynamicsSettings.bodyRollReturnEase;
  easeTo({turn * maxSidewaysOffset, 0, 0}, {pitch, 0, roll}, ease);
}

// The nose dips under braking, and then returns to its place.
void DriftHandling::UpdateBodyPitch(float step) {
  constexpr float pitchPerVelocityChange = 5;  // degrees for each m/s that the car loses in a step
  constexpr float maxPitch = 3;                // degrees
  constexpr float returnRate = 2;              // per s
  const Vector3 velocityChange = velocity() - _cachedVelocity;
  const float alignment = engine::Dot(engine::Normalized(velocityChange), _TransformForward);
  if (alignment < 0) {
    const float dip = -alignment * engine::Magnitude(velocityChange) * pitchPerVelocityChange;
    _carBodyPitch = Clamp(_carBodyPitch + dip, -maxPitch, maxPitch);
  }
  _carBodyPitch -= returnRate * step * _carBodyPitch;
}

}  // namespace KovraEngine
