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

  // ---- TurnTowardsRoad: at most two wheels on the ground. Torques for a mass of 1, and a sine of 1.
  float noseDownTorque = 40;
  float noseUpTorque = 20;
  float rollTorque = 15;

  // ---- StabiliseGrounded: one or two wheels on the ground
  // Share of the rotation that remains in each step
  float retainedOnFront = .75f;  // on the front wheels: the tail falls back
  float retainedOnRear = .9f;    // on the rear wheels: the nose falls back
  float retainedOnSide = .9f;    // on the wheels of one side: the car tips over

  // If the car pitches faster than this, it keeps only a small share of its rotation.
  float maxPitchRate = 1;
  float retainedAboveMaxRate = .1f;

  // ---- StabiliseAirborne
  float airDamping = 7.5f;  // per s; the rotation decays to 1/e within 0.13 s
  // A force couple rolls the car upright, more strongly while it drifts.
  float rightingForce = 10;       // m/s²
  float baseRightingDrift = .1f;  // is added to the drift, so that a car that flies straight on is righted, too
  float rightingArm = 2.5f;       // m
  float armGrowth = .75f;         // share per s in the air
  float armDecay = 1.5f;          // share per s on the ground

  // ---- StabilisePassive: always, unless the car has tipped over
  float passiveUpright = .2f;  // uprightness, from 0 (tipped over) to 1, above which this applies
  float passiveTilt = .1f;
  float passiveSpeed = .1f;

  // Share of the rotation that is lost in a frame of 1/60 s, at a full spring stability (see CarStabiliser.h)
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
  const float uprightness = Clamp01(car->object->Transform()->Up().y - tuning.minUpright) / (1 - tuning.minUpright);
  const int wheels = handling->NumContactWheels();
  const bool isInAir = wheels == 0, isUnstable = wheels <= 2;
  if (!car->IsDead()) {
    if (isInAir) StabiliseAirborne(uprightness);
    else if (isUnstable) StabiliseGrounded();
  }
  const float armChange = isInAir ? tuning.armGrowth : -tuning.armDecay;
  _airStabiliserMultipler = Clamp01(_airStabiliserMultipler + armChange * engine::Clock::delta);

  // Tyres stop a rotation that isn't steered: on four wheels and with the best handling, all of it in each step.
  const float shareOfWheels = float(wheels) * .25f;
  handling->LerpAngularVelocity(engine::Vector3Zero, Clamp01(shareOfWheels * handling->Handling_statP() * Timers::GameFixedDP()));
  if (isUnstable) TurnTowardsRoad();
  if (!car->IsDead() && uprightness > tuning.passiveUpright) StabilisePassive();
}

// Brings nose and sides back to the level of the road.
void CarStabiliser::TurnTowardsRoad() {
  const Spin spin = ReadSpin();
  const float mass = carRB->Mass(), noseTilt = spin.forward.y;
  const float pitch = mass * noseTilt * (noseTilt > 0 ? tuning.noseDownTorque : tuning.noseUpTorque);
  carRB->AddTorque(spin.heading * Vector3(pitch, 0, -mass * spin.right.y * tuning.rollTorque));
}

// Damps the rotation of a car on one or two wheels: softly when it falls back onto all four, so that it doesn't bounce.
void CarStabiliser::StabiliseGrounded() {
  // One bit for each wheel: front left, front right, rear left, rear right, beginning with the lowest bit
  constexpr int frontWheels = 0b0011, rearWheels = 0b1100, leftWheels = 0b0101, rightWheels = 0b1010;
  int wheelsInContact = 0;
  for (int i = 0; i < 4; ++i)
    if (handling->WheelData()[i].HasContact) wheelsInContact |= 1 << i;
  Spin spin = ReadSpin();
  if (wheelsInContact == frontWheels) {
    if (spin.pitch < 0) spin.pitch *= tuning.retainedOnFront;
    if (spin.pitch < -tuning.maxPitchRate) spin.pitch *= tuning.retainedAboveMaxRate;
  } else if (wheelsInContact == rearWheels) {
    if (spin.pitch > 0) spin.pitch *= tuning.retainedOnRear;
    if (spin.pitch > tuning.maxPitchRate) spin.pitch *= tuning.retainedAboveMaxRate;
  } else if ((wheelsInContact == leftWheels && spin.roll > 0) || (wheelsInContact == rightWheels && spin.roll < 0)) {
    spin.roll *= tuning.retainedOnSide;
  }
  WriteSpin(spin);
}

// Correction of a rotation in the air. It applies from a tilt of minTilt on. Its effect grows from 0 at fadeStart to 1 after
// another fadeRange.
struct AirCorrection {
  float minTilt;
  float fadeStart;
  float fadeRange;
  float targetRate;  // rad/s
  float strength;    // share of the difference to the target that is corrected per second, at a full spring stability
};
static constexpr AirCorrection whenNoseIsUp{
    .minTilt = .02f, .fadeStart = .02f, .fadeRange = .2f, .targetRate = -.5f, .strength = 30};
// Begins with a fifth of its effect.
static constexpr AirCorrection whenNoseIsDown{
    .minTilt = .005f, .fadeStart = -.005f, .fadeRange = .05f, .targetRate = .5f, .strength = 45};
static constexpr AirCorrection whenRightIsUp{
    .minTilt = .02f, .fadeStart = .02f, .fadeRange = .2f, .targetRate = -.1f, .strength = 15};
static constexpr AirCorrection whenLeftIsUp{
    .minTilt = .02f, .fadeStart = .02f, .fadeRange = .2f, .targetRate = .1f, .strength = 15};

static void Correct(float& rate, float tilt, const AirCorrection& correction, float stability) {
  if (tilt <= correction.minTilt) return;
  const float effect = Clamp01((tilt - correction.fadeStart) / correction.fadeRange);
  rate += (correction.targetRate - rate) * Clamp01(effect * (stability * correction.strength));
}

// Keeps the car's attitude in the air. A nose that is on its way back to level stops early, so that it doesn't swing beyond, and a
// car that tips sideways turns back.
void CarStabiliser::StabiliseAirborne(float uprightness) {
  const float step = engine::Clock::delta;
  Spin spin = ReadSpin();
  const float noseTilt = spin.forward.y, sideTilt = spin.right.y, retained = 1 - Clamp01(tuning.airDamping * step);
  spin.pitch *= retained;
  spin.yaw *= retained;
  spin.roll *= retained;
  const float pitchStability = _springStabilityX * step, rollStability = _springStabilityZ * step;
  if (spin.pitch > 0) Correct(spin.pitch, noseTilt, whenNoseIsUp, pitchStability);
  if (spin.pitch < 0) Correct(spin.pitch, -noseTilt, whenNoseIsDown, pitchStability);
  if (spin.roll > 0) Correct(spin.roll, sideTilt, whenRightIsUp, rollStability);
  if (spin.roll < 0) Correct(spin.roll, -sideTilt, whenLeftIsUp, rollStability);
  WriteSpin(spin);
  RollUpright(uprightness);
}

// Rolls a leaning car upright by a force couple. This has no effect on an upright car, and most on one that has tipped over by 120
// degrees.
void CarStabiliser::RollUpright(float uprightness) {
  const Vector3 up = car->object->Transform()->Up(), center = carRB->WorldCenterOfMass();
  const float drift = handling->DriftP() + tuning.baseRightingDrift;
  const float force = carRB->Mass() * drift * tuning.rightingForce * (1 - uprightness);
  const float tipped = (1 - up.y) / 2;  // 0 upright, 1 on the roof
  const float arm = tuning.rightingArm * _airStabiliserMultipler * tipped;
  carRB->AddForceAtPosition(engine::Vector3Up * force, center + up * arm);
  carRB->AddForceAtPosition(engine::Vector3Up * -force, center - up * arm);
}

// Slows down two rotations of the car: pitching away from the horizontal, so that the nose stays level; and rolling back to it, so
// that the car doesn't swing over to the other side.
void CarStabiliser::StabilisePassive() {
  constexpr float minTilt = tuning.passiveTilt, minSpeed = tuning.passiveSpeed;
  const float frames = engine::Clock::delta * 60;
  Spin spin = ReadSpin();
  const float noseTilt = spin.forward.y, sideTilt = spin.right.y;

  const bool raisesNose = noseTilt > minTilt && spin.pitch < minSpeed;  // also true while the nose stays raised
  const bool lowersNose = noseTilt < -minTilt && spin.pitch > minSpeed;
  if (raisesNose || lowersNose) spin.pitch *= 1 - Clamp01(frames * _springStabilityX * tuning.passivePitchDamping);

  const bool lowersRaisedRightSide = sideTilt > minTilt && spin.roll < -minSpeed;
  const bool lowersRaisedLeftSide = sideTilt < -minTilt && spin.roll > minSpeed;
  if (lowersRaisedRightSide || lowersRaisedLeftSide)
    spin.roll *= 1 - Clamp01(frames * _springStabilityZ * tuning.passiveRollDamping);
  WriteSpin(spin);
}

}  // namespace KovraEngine
