#include "game/vehicle/physics/CarStabiliser.h"
#include "core/Timers.h"
#include "engine/core/Register.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp01, engine::Vector3;

namespace KovraEngine {

REGISTER(CarStabiliser);

// How a car is calmed and righted. Tilts are sines, 0 is level; speeds of turning are in rad/s.
struct StabiliserTuning {
  float leastUpright = .75f;  // cosine to straight up; 41 degrees: whoever leans further counts as tipped over

  // On two wheels or fewer
  float noseDown = 40, noseUp = 20, sidesLevel = 15;  // torque towards the road, for a mass of 1
  float keptOnFront = .75f, keptOnRear = .9f;         // share of the turn by which the other end comes down
  float keptOnSide = .9f;                             // of the one by which it tips over
  float tooFast = 1, keptWhenTooFast = .1f;

  // In the air
  float calm = 7.5f;                               // share of all turning that is lost, in a second
  float force = 10, leastForce = .1f, arm = 2.5f;  // m; of the couple that rolls it upright, the stronger the more it drifts
  float armComes = .75f, armGoes = 1.5f;           // in a second

  // Everywhere, unless it has tipped over: its nose is kept from going further off level, its sides from coming back too fast
  float passiveUpright = .2f, passiveTilt = .1f, passiveSpeed = .1f;
  float passiveNose = .6f, passiveSides = .33f;  // share of the turn that is lost, in a frame of 1/60 s
};
static constexpr StabiliserTuning tuning;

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
  const float step = engine::Clock::delta;
  const float upright = Clamp01(car->object->Transform()->Up().y - tuning.leastUpright) / (1 - tuning.leastUpright);
  const int wheels = handling->NumContactWheels();
  const bool dead = car->IsDead();
  if (!wheels) {
    if (!dead) StabiliseAirborne(upright);
    _airStabiliserMultipler = Clamp01(_airStabiliserMultipler + tuning.armComes * step);
  } else {
    _airStabiliserMultipler = Clamp01(_airStabiliserMultipler - tuning.armGoes * step);
    if (wheels <= 2 && !dead) StabiliseGrounded();
  }
  handling->LerpAngularVelocity(
      engine::Vector3Zero, Clamp01(float(wheels) * .25f * handling->Handling_statP() * Timers::GameFixedDP()));
  if (wheels <= 2) {  // brings nose and sides down to the road, from either way
    const Spin spin = ReadSpin();
    const float mass = carRB->Mass(), nose = spin.forward.y;
    const float pitch = mass * nose * (nose > 0 ? tuning.noseDown : tuning.noseUp);
    carRB->AddTorque(spin.heading * Vector3(pitch, 0, -mass * spin.right.y * tuning.sidesLevel));
  }
  if (!dead && upright > tuning.passiveUpright) StabilisePassive();
}

void CarStabiliser::StabiliseGrounded() {
  constexpr int front = 0b0011, rear = 0b1100, left = 0b0101, right = 0b1010;
  int touching = 0;
  for (int i = 0; i < 4; ++i) touching |= handling->WheelData()[i].HasContact << i;
  Spin spin = ReadSpin();
  if (touching == front) {
    if (spin.pitch < 0) spin.pitch *= tuning.keptOnFront;
    if (spin.pitch < -tuning.tooFast) spin.pitch *= tuning.keptWhenTooFast;
  } else if (touching == rear) {
    if (spin.pitch > 0) spin.pitch *= tuning.keptOnRear;
    if (spin.pitch > tuning.tooFast) spin.pitch *= tuning.keptWhenTooFast;
  } else if ((touching == left && spin.roll > 0) || (touching == right && spin.roll < 0)) {
    spin.roll *= tuning.keptOnSide;
  }
  WriteSpin(spin);
}

void CarStabiliser::StabiliseAirborne(float upright) {
  const float step = engine::Clock::delta;
  Spin spin = ReadSpin();
  const float nose = spin.forward.y, side = spin.right.y, calm = 1 - Clamp01(tuning.calm * step);
  spin.pitch *= calm;
  spin.yaw *= calm;
  spin.roll *= calm;
  // The further off level, the more: a nose that comes back to it, and a side that tips, are turned round.
  auto ease = [](float& rate, float to, float tilt, float strength) { rate += (to - rate) * Clamp01(Clamp01(tilt) * strength); };
  if (nose > .02f && spin.pitch > 0) ease(spin.pitch, -.5f, (nose - .02f) / .2f, _springStabilityX * step * 30);
  if (nose < -.005f && spin.pitch < 0) ease(spin.pitch, .5f, (-nose + .005f) / .05f, _springStabilityX * step * 45);
  if (side > .02f && spin.roll > 0) ease(spin.roll, -.1f, (side - .02f) / .2f, _springStabilityZ * step * 15);
  if (side < -.02f && spin.roll < 0) ease(spin.roll, .1f, (-side - .02f) / .2f, _springStabilityZ * step * 15);
  WriteSpin(spin);

  // A couple that rolls it back upright, the stronger the further it is from that.
  const Vector3 up = car->object->Transform()->Up(), centre = carRB->WorldCenterOfMass();
  const float force = carRB->Mass() * (handling->DriftP() + tuning.leastForce) * tuning.force * (1 - Clamp01(upright));
  const float arm = tuning.arm * _airStabiliserMultipler * (1 - up.y) * .5f;
  carRB->AddForceAtPosition(engine::Vector3Up * force, centre + up * arm);
  carRB->AddForceAtPosition(engine::Vector3Up * -force, centre - up * arm);
}

void CarStabiliser::StabilisePassive() {
  constexpr float tilt = tuning.passiveTilt, speed = tuning.passiveSpeed;
  const float frames = engine::Clock::delta * 60;
  Spin spin = ReadSpin();
  const float nose = spin.forward.y, side = spin.right.y;
  if ((spin.pitch < speed && nose > tilt) || (spin.pitch > speed && nose < -tilt))
    spin.pitch *= 1 - Clamp01(frames * _springStabilityX * tuning.passiveNose);
  if ((spin.roll < -speed && side > tilt) || (spin.roll > speed && side < -tilt))
    spin.roll *= 1 - Clamp01(frames * _springStabilityZ * tuning.passiveSides);
  WriteSpin(spin);
}

}  // namespace KovraEngine
