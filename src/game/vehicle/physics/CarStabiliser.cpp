#include "game/vehicle/physics/CarStabiliser.h"
#include "core/Timers.h"
#include "engine/core/Register.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp01, engine::Vector3;

namespace KovraEngine {

REGISTER(CarStabiliser);

// Constants for damping and righting a car. Tilts are sines: 0 is level. Angular speeds are in rad/s.
struct StabiliserTuning {
  float minUpright = .75f;  // cosine of 41 degrees; a car that leans further counts as tipped over

  // ---- with two wheels or fewer on the ground
  // These torques turn the car towards the road. They are for a mass of 1.
  float noseDownTorque = 40;
  float noseUpTorque = 20;
  float rollTorque = 15;
  // While only one axle touches the ground, the car keeps this share of its rotation.
  float retainedOnFront = .75f;
  float retainedOnRear = .9f;

  float retainedOnSide = .9f;  // the same while the car tips over sideways

  // If the car pitches faster than this, it keeps only a small share of its rotation.
  float maxRate = 1;
  float retainedAboveMaxRate = .1f;

  // ---- in the air
  float airDamping = 7.5f;  // share of the angular velocity that is lost each second
  // A force couple rolls the car upright, more strongly while it drifts.
  float force = 10;
  float minForce = .1f;
  float arm = 2.5f;        // m
  float armGrowth = .75f;  // per s
  float armDecay = 1.5f;   // per s

  // ---- always, unless the car has tipped over: damps pitching, and fast rolling back to level
  float passiveUpright = .2f;  // uprightness, from 0 (tipped over) to 1, above which this applies
  float passiveTilt = .1f;
  float passiveSpeed = .1f;

  // Share of the rotation that is lost in a frame of 1/60 s.
  float passivePitchDamping = .6f;
  float passiveRollDamping = .33f;
};
static constexpr StabiliserTuning tuning;

// Angular velocity relative to the car's heading. In world axes, the rules would only fit cars that drive along z.
struct CarStabiliser::Spin {
  engine::Quaternion heading;
  float pitch;      // rad/s; positive if the nose goes down
  float yaw;        // rad/s to the right
  float roll;       // rad/s; positive if the left side goes down
  Vector3 forward;  // the car's axes in world space
  Vector3 right;
};

CarStabiliser::Spin CarStabiliser::ReadSpin() const {
  const engine::Transform& transform = *car->object->Transform();
  const Vector3 forward = transform.Forward(), right = transform.Right();
  const engine::Quaternion heading = engine::AngleAxis(std::atan2(forward.x, forward.z) * engine::Rad2Deg, engine::Vector3Up);
  const Vector3 angularVelocity = engine::Inverse(heading) * carRB->AngularVelocity();
  return {heading, angularVelocity.x, angularVelocity.y, angularVelocity.z, forward, right};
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
  const float uprightness = Clamp01(car->object->Transform()->Up().y - tuning.minUpright) / (1 - tuning.minUpright);
  const int wheels = handling->NumContactWheels();
  const bool isDead = car->IsDead();
  if (!wheels) {
    if (!isDead) StabiliseAirborne(uprightness);
    _airStabiliserMultipler = Clamp01(_airStabiliserMultipler + tuning.armGrowth * step);
  } else {
    _airStabiliserMultipler = Clamp01(_airStabiliserMultipler - tuning.armDecay * step);
    if (wheels <= 2 && !isDead) StabiliseGrounded();
  }
  const float shareOfWheels = float(wheels) * .25f;
  handling->LerpAngularVelocity(engine::Vector3Zero, Clamp01(shareOfWheels * handling->Handling_statP() * Timers::GameFixedDP()));
  if (wheels <= 2) {  // brings nose and sides back to the road
    const Spin spin = ReadSpin();
    const float mass = carRB->Mass(), noseTilt = spin.forward.y;
    const float pitch = mass * noseTilt * (noseTilt > 0 ? tuning.noseDownTorque : tuning.noseUpTorque);
    carRB->AddTorque(spin.heading * Vector3(pitch, 0, -mass * spin.right.y * tuning.rollTorque));
  }
  if (!isDead && uprightness > tuning.passiveUpright) StabilisePassive();
}

void CarStabiliser::StabiliseGrounded() {
  constexpr int front = 0b0011, rear = 0b1100, left = 0b0101, right = 0b1010;
  int wheelsInContact = 0;
  for (int i = 0; i < 4; ++i)
    if (handling->WheelData()[i].HasContact) wheelsInContact |= 1 << i;
  Spin spin = ReadSpin();
  if (wheelsInContact == front) {
    if (spin.pitch < 0) spin.pitch *= tuning.retainedOnFront;
    if (spin.pitch < -tuning.maxRate) spin.pitch *= tuning.retainedAboveMaxRate;
  } else if (wheelsInContact == rear) {
    if (spin.pitch > 0) spin.pitch *= tuning.retainedOnRear;
    if (spin.pitch > tuning.maxRate) spin.pitch *= tuning.retainedAboveMaxRate;
  } else if ((wheelsInContact == left && spin.roll > 0) || (wheelsInContact == right && spin.roll < 0)) {
    spin.roll *= tuning.retainedOnSide;
  }
  WriteSpin(spin);
}

void CarStabiliser::StabiliseAirborne(float uprightness) {
  const float step = engine::Clock::delta;
  Spin spin = ReadSpin();
  const float noseTilt = spin.forward.y, sideTilt = spin.right.y, retained = 1 - Clamp01(tuning.airDamping * step);
  spin.pitch *= retained;
  spin.yaw *= retained;
  spin.roll *= retained;
  // Reverses a rotation that brings the nose back to level, and one that tips the car sideways; the stronger, the further the car
  // is tilted.
  struct Correction {
    float target;    // rad/s
    float tilt;      // from 0 to 1, which is the full effect
    float strength;  // share of the difference that is corrected in this step
  };
  const auto correct = [](float& rate, const Correction& c) { rate += (c.target - rate) * Clamp01(Clamp01(c.tilt) * c.strength); };
  const float pitchStrength = _springStabilityX * step, rollStrength = _springStabilityZ * step;
  if (noseTilt > .02f && spin.pitch > 0)
    correct(spin.pitch, {.target = -.5f, .tilt = (noseTilt - .02f) / .2f, .strength = pitchStrength * 30});
  if (noseTilt < -.005f && spin.pitch < 0)
    correct(spin.pitch, {.target = .5f, .tilt = (-noseTilt + .005f) / .05f, .strength = pitchStrength * 45});
  if (sideTilt > .02f && spin.roll > 0)
    correct(spin.roll, {.target = -.1f, .tilt = (sideTilt - .02f) / .2f, .strength = rollStrength * 15});
  if (sideTilt < -.02f && spin.roll < 0)
    correct(spin.roll, {.target = .1f, .tilt = (-sideTilt - .02f) / .2f, .strength = rollStrength * 15});
  WriteSpin(spin);

  // A force couple that rolls the car upright.
  const Vector3 up = car->object->Transform()->Up(), centre = carRB->WorldCenterOfMass();
  const float force = carRB->Mass() * (handling->DriftP() + tuning.minForce) * tuning.force * (1 - Clamp01(uprightness));
  const float arm = tuning.arm * _airStabiliserMultipler * (1 - up.y) * .5f;
  carRB->AddForceAtPosition(engine::Vector3Up * force, centre + up * arm);
  carRB->AddForceAtPosition(engine::Vector3Up * -force, centre - up * arm);
}

void CarStabiliser::StabilisePassive() {
  constexpr float minTilt = tuning.passiveTilt, minSpeed = tuning.passiveSpeed;
  const float frames = engine::Clock::delta * 60;
  Spin spin = ReadSpin();
  const float noseTilt = spin.forward.y, sideTilt = spin.right.y;
  if ((spin.pitch < minSpeed && noseTilt > minTilt) || (spin.pitch > minSpeed && noseTilt < -minTilt))
    spin.pitch *= 1 - Clamp01(frames * _springStabilityX * tuning.passivePitchDamping);
  if ((spin.roll < -minSpeed && sideTilt > minTilt) || (spin.roll > minSpeed && sideTilt < -minTilt))
    spin.roll *= 1 - Clamp01(frames * _springStabilityZ * tuning.passiveRollDamping);
  WriteSpin(spin);
}

}  // namespace KovraEngine
