#include "vehicle/physics/CarStabiliser.h"
#include "core/Timers.h"
#include "engine/core/Register.h"
#include "vehicle/physics/DriftCar.h"
#include "vehicle/physics/DriftHandling.h"

using engine::Clamp01, engine::Vector3;

namespace KovraEngine {

REGISTER(CarStabiliser);

// Rolling and pitching as the driver feels them. In the world's axes the rules would fit only a car that looks along z.
struct CarStabiliser::Spin {
  engine::Quaternion heading;
  float pitch, yaw, roll;  // rad/s: nose down, to the right, left side down
  Vector3 forward, right;  // of the car, in the world
};

CarStabiliser::Spin CarStabiliser::ReadSpin() const {
  const engine::Transform& place = *car->object->Transform();
  const Vector3 forward = place.Forward(), right = place.Right();
  const engine::Quaternion heading = engine::AngleAxis(std::atan2(forward.x, forward.z) * engine::Rad2Deg, engine::Vector3Up);
  const Vector3 spin = engine::Inverse(heading) * carRB->AngularVelocity();
  return {heading, spin.x, spin.y, spin.z, forward, right};
}
void CarStabiliser::WriteSpin(const Spin& spin) {
  handling->SetAngularVelocity(spin.heading * Vector3(spin.pitch, spin.yaw, spin.roll));
}

void CarStabiliser::Init(engine::Ref<DriftCar> inCar, engine::Ref<DriftHandling> inHandling, engine::Ref<engine::RigidBody> inRB) {
  car = inCar;
  handling = inHandling;
  carRB = inRB;
}

void CarStabiliser::EachStep() {
  if (!car || !carRB || car->DidCrash || car->IsReplayMode()) return;
  const float step = engine::Clock::delta, upright = 4 * Clamp01(car->object->Transform()->Up().y - .75f);  // 0 from 41 degrees on
  const int wheels = handling->NumContactWheels();
  const bool dead = car->IsDead();
  if (!wheels) {
    if (!dead) StabiliseAirborne(upright);
    _airStabiliserMultipler = Clamp01(_airStabiliserMultipler + .75f * step);
  } else {
    _airStabiliserMultipler = Clamp01(_airStabiliserMultipler - 1.5f * step);
    if (wheels <= 2 && !dead) StabiliseGrounded();
  }
  handling->LerpAngularVelocity(
      engine::Vector3Zero, Clamp01(float(wheels) * .25f * handling->Handling_statP() * Timers::GameFixedDP()));
  if (wheels <= 2) {  // brings nose and sides down to the road, from either way
    const Spin spin = ReadSpin();
    const float m = carRB->Mass(), nose = spin.forward.y;
    carRB->AddTorque(spin.heading * Vector3(m * nose * (nose > 0 ? 40.f : 20.f), 0, -m * spin.right.y * 15));
  }
  if (!dead && upright > .2f) StabilisePassive();
}

void CarStabiliser::StabiliseGrounded() {
  int mask = 0;
  for (int i = 0; i < 4; ++i) mask |= handling->WheelData()[i].HasContact << i;
  Spin spin = ReadSpin();
  switch (mask) {
    case 3:  // on its front wheels
      if (spin.pitch < 0) spin.pitch *= .75f;
      if (spin.pitch < -1) spin.pitch *= .1f;
      break;
    case 12:  // on its rear wheels
      if (spin.pitch > 0) spin.pitch *= .9f;
      if (spin.pitch > 1) spin.pitch *= .1f;
      break;
    case 5:
      if (spin.roll > 0) spin.roll *= .9f;
      break;  // on its left ones
    case 10:
      if (spin.roll < 0) spin.roll *= .9f;
      break;  // on its right ones
  }
  WriteSpin(spin);
}

void CarStabiliser::StabiliseAirborne(float upright) {
  const float step = engine::Clock::delta;
  Spin spin = ReadSpin();
  const float nose = spin.forward.y, side = spin.right.y, calm = 1 - Clamp01(7.5f * step);
  spin.pitch *= calm;
  spin.yaw *= calm;
  spin.roll *= calm;
  auto ease = [](float& rate, float to, float tilt, float strength) { rate += (to - rate) * Clamp01(Clamp01(tilt) * strength); };
  if (nose > .02f && spin.pitch > 0) ease(spin.pitch, -.5f, (nose - .02f) / .2f, _springStabilityX * step * 30);
  if (nose < -.005f && spin.pitch < 0) ease(spin.pitch, .5f, (-nose + .005f) / .05f, _springStabilityX * step * 45);
  if (side > .02f && spin.roll > 0) ease(spin.roll, -.1f, (side - .02f) / .2f, _springStabilityZ * step * 15);
  if (side < -.02f && spin.roll < 0) ease(spin.roll, .1f, (-side - .02f) / .2f, _springStabilityZ * step * 15);
  WriteSpin(spin);

  // A couple that rolls it back upright, the stronger the further it is from that.
  const Vector3 up = car->object->Transform()->Up(), centre = carRB->WorldCenterOfMass();
  const float force = carRB->Mass() * (handling->DriftP() + .1f) * 10 * (1 - Clamp01(upright)),
              arm = 2.5f * _airStabiliserMultipler * (1 - up.y) * .5f;
  carRB->AddForceAtPosition(engine::Vector3Up * force, centre + up * arm);
  carRB->AddForceAtPosition(engine::Vector3Up * -force, centre - up * arm);
}

void CarStabiliser::StabilisePassive() {
  const float step = engine::Clock::delta;
  Spin spin = ReadSpin();
  const float nose = spin.forward.y, side = spin.right.y;
  if ((spin.pitch < .1f && nose > .1f) || (spin.pitch > .1f && nose < -.1f))
    spin.pitch *= 1 - Clamp01(step * 60 * _springStabilityX * .6f);
  if ((spin.roll < -.1f && side > .1f) || (spin.roll > .1f && side < -.1f))
    spin.roll *= 1 - Clamp01(step * 60 * _springStabilityZ * .33f);
  WriteSpin(spin);
}

}  // namespace KovraEngine
