#include "game/vehicle/physics/CarStabiliser.h"
#include "core/Timers.h"
#include "engine/core/Register.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp01, engine::Vector3;

namespace KovraEngine {

REGISTER(CarStabiliser);

// The rotation is relative to the car's heading. In world axes, the rules would only fit cars that drive along z.
struct CarStabiliser::Spin {
  engine::Quaternion heading;
  // Angular velocity in rad/s
  float pitch;  // positive if the nose goes down
  float yaw;    // positive to the right
  float roll;   // positive if the left side goes down
  // Tilt as a sine: 0 is level
  float noseTilt;  // positive if the nose is up
  float sideTilt;  // positive if the right side is up
};

CarStabiliser::Spin CarStabiliser::ReadSpin() const {
  const engine::Transform& transform = *car->object->Transform();
  const Vector3 forward = transform.Forward();
  const engine::Quaternion heading = engine::AngleAxis(std::atan2(forward.x, forward.z) * engine::Rad2Deg, engine::Vector3Up);
  const Vector3 angularVelocity = engine::Inverse(heading) * carRB->AngularVelocity();
  return {.heading = heading,
      .pitch = angularVelocity.x,
      .yaw = angularVelocity.y,
      .roll = angularVelocity.z,
      .noseTilt = forward.y,
      .sideTilt = transform.Right().y};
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
  constexpr float tippedOver = .75f;  // cosine of 41 degrees
  const float uprightness = Clamp01(car->object->Transform()->Up().y - tippedOver) / (1 - tippedOver);
  const int wheels = handling->NumContactWheels();
  const bool isInAir = wheels == 0, isUnstable = wheels <= 2;
  if (!car->IsDead()) {
    if (isInAir) StabiliseAirborne(uprightness);
    else if (isUnstable) StabiliseGrounded();
  }

  constexpr float growthInAir = .75f, decreaseOnGround = 1.5f;  // per s
  const float change = isInAir ? growthInAir : -decreaseOnGround;
  _airStabiliserMultipler = Clamp01(_airStabiliserMultipler + change * engine::Clock::delta);

  // Tyres stop a rotation that isn't steered: on four wheels and with the best handling, all of it in each step.
  const float shareOfWheels = float(wheels) * .25f;
  handling->LerpAngularVelocity(engine::Vector3Zero, Clamp01(shareOfWheels * handling->Handling_statP() * Timers::GameFixedDP()));
  if (isUnstable) TurnTowardsRoad();

  constexpr float minPassiveUprightness = .2f;
  if (!car->IsDead() && uprightness > minPassiveUprightness) StabilisePassive();
}

// ---- on the ground

// Brings nose and sides back to the level of the road.
void CarStabiliser::TurnTowardsRoad() {
  constexpr float noseDownTorque = 40, noseUpTorque = 20, rollTorque = 15;  // for a mass of 1 and a tilt of 1
  const Spin spin = ReadSpin();
  const float mass = carRB->Mass();
  const float pitch = mass * spin.noseTilt * (spin.noseTilt > 0 ? noseDownTorque : noseUpTorque);
  const float roll = -mass * spin.sideTilt * rollTorque;
  carRB->AddTorque(spin.heading * Vector3(pitch, 0, roll));
}

// Damps the rotation of a car that falls back onto all four wheels, so that it doesn't bounce, and of a car that tips over.
void CarStabiliser::StabiliseGrounded() {
  // Shares of the rotation that remain in each step
  constexpr float retainedOnFront = .75f;  // on the front wheels: the tail falls back
  constexpr float retainedOnRear = .9f;    // on the rear wheels: the nose falls back
  constexpr float retainedOnSide = .9f;    // on the wheels of one side: the car tips over
  // If the car pitches faster than this, it keeps only a small share of its rotation.
  constexpr float maxPitchRate = 1;  // rad/s
  constexpr float retainedAboveMaxRate = .1f;

  // At most two wheels touch the ground here. If a pair of wheels does, the other two are in the air.
  const auto& wheels = handling->WheelData();
  const auto standsOn = [&](int first, int second) { return wheels[first].HasContact && wheels[second].HasContact; };
  Spin spin = ReadSpin();
  if (standsOn(frontLeft, frontRight)) {
    if (spin.pitch < 0) spin.pitch *= retainedOnFront;
    if (spin.pitch < -maxPitchRate) spin.pitch *= retainedAboveMaxRate;
  } else if (standsOn(rearLeft, rearRight)) {
    if (spin.pitch > 0) spin.pitch *= retainedOnRear;
    if (spin.pitch > maxPitchRate) spin.pitch *= retainedAboveMaxRate;
  }
  const bool tipsToLeft = standsOn(frontLeft, rearLeft) && spin.roll > 0;
  const bool tipsToRight = standsOn(frontRight, rearRight) && spin.roll < 0;
  if (tipsToLeft || tipsToRight) spin.roll *= retainedOnSide;
  WriteSpin(spin);
}

// ---- in the air

// Correction of a rotation in the air. Its effect grows from 0 at a tilt of fadeStart to 1 after another fadeRange.
struct AirCorrection {
  float minTilt = 0;  // smaller tilts aren't corrected
  float fadeStart;
  float fadeRange;
  float targetRate;  // rad/s
  float strength;    // share of the difference to the target that is corrected per second, at a full spring stability
};
static constexpr AirCorrection whenNoseIsUp{.fadeStart = .02f, .fadeRange = .2f, .targetRate = -.5f, .strength = 30};
// Begins with a fifth of its effect.
static constexpr AirCorrection whenNoseIsDown{
    .minTilt = .005f, .fadeStart = -.005f, .fadeRange = .05f, .targetRate = .5f, .strength = 45};
static constexpr AirCorrection whenRightIsUp{.fadeStart = .02f, .fadeRange = .2f, .targetRate = -.1f, .strength = 15};
static constexpr AirCorrection whenLeftIsUp{.fadeStart = .02f, .fadeRange = .2f, .targetRate = .1f, .strength = 15};

static void Correct(float& rate, float tilt, const AirCorrection& correction, float stability) {
  if (tilt <= correction.minTilt) return;
  const float effect = Clamp01((tilt - correction.fadeStart) / correction.fadeRange);
  rate += (correction.targetRate - rate) * Clamp01(effect * (stability * correction.strength));
}

// Keeps the car's attitude in the air. A nose that is on its way back to level stops early, so that it doesn't swing beyond, and a
// car that tips sideways turns back.
void CarStabiliser::StabiliseAirborne(float uprightness) {
  constexpr float damping = 7.5f;  // per s; the rotation decays to 1/e within 0.13 s
  const float step = engine::Clock::delta;
  const float retained = 1 - Clamp01(damping * step);
  Spin spin = ReadSpin();
  spin.pitch *= retained;
  spin.yaw *= retained;
  spin.roll *= retained;

  const float pitchStability = _springStabilityX * step, rollStability = _springStabilityZ * step;
  if (spin.pitch > 0) Correct(spin.pitch, spin.noseTilt, whenNoseIsUp, pitchStability);
  if (spin.pitch < 0) Correct(spin.pitch, -spin.noseTilt, whenNoseIsDown, pitchStability);
  if (spin.roll > 0) Correct(spin.roll, spin.sideTilt, whenRightIsUp, rollStability);
  if (spin.roll < 0) Correct(spin.roll, -spin.sideTilt, whenLeftIsUp, rollStability);
  WriteSpin(spin);
  RollUpright(uprightness);
}

// Rolls a leaning car upright by two opposite forces, more strongly while it drifts. They have no effect on an upright car, and the
// strongest effect on a car that has tipped over by 120 degrees.
void CarStabiliser::RollUpright(float uprightness) {
  constexpr float acceleration = 10;  // m/s²
  constexpr float baseDrift = .1f;    // is added to the drift, so that a car that flies straight on is righted, too
  constexpr float maxArm = 2.5f;      // m
  const Vector3 up = car->object->Transform()->Up(), center = carRB->WorldCenterOfMass();
  const float force = carRB->Mass() * (handling->DriftP() + baseDrift) * acceleration * (1 - uprightness);
  const float tipped = (1 - up.y) / 2;  // 0 upright, 1 on the roof
  const float arm = maxArm * _airStabiliserMultipler * tipped;
  carRB->AddForceAtPosition(engine::Vector3Up * force, center + up * arm);
  carRB->AddForceAtPosition(engine::Vector3Up * -force, center - up * arm);
}

// ---- always

// Slows down two rotations of the car: pitching away from the horizontal, so that the nose stays level; and rolling back to it, so
// that the car doesn't swing over to the other side.
void CarStabiliser::StabilisePassive() {
  constexpr float minTilt = .1f;
  constexpr float minSpeed = .1f;                          // rad/s
  constexpr float pitchDamping = .6f, rollDamping = .33f;  // share that is lost in 1/60 s, at a full spring stability
  const float frames = engine::Clock::delta * 60;
  Spin spin = ReadSpin();

  const bool raisesNose = spin.noseTilt > minTilt && spin.pitch < minSpeed;  // also true while the nose stays raised
  const bool lowersNose = spin.noseTilt < -minTilt && spin.pitch > minSpeed;
  if (raisesNose || lowersNose) spin.pitch *= 1 - Clamp01(frames * _springStabilityX * pitchDamping);

  const bool lowersRaisedRightSide = spin.sideTilt > minTilt && spin.roll < -minSpeed;
  const bool lowersRaisedLeftSide = spin.sideTilt < -minTilt && spin.roll > minSpeed;
  if (lowersRaisedRightSide || lowersRaisedLeftSide) spin.roll *= 1 - Clamp01(frames * _springStabilityZ * rollDamping);
  WriteSpin(spin);
}

}  // namespace KovraEngine
