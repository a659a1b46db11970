// How the chase camera's rig follows the car: its position, behind the car and above it.
#include "core/Layers.h"
#include "core/Timers.h"
#include "engine/physics/PhysicsQueries.h"
#include "game/race/cameras/CameraHeightNode.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp, engine::Clamp01, engine::Dot, engine::Normalized, engine::Ref, engine::Slerp, engine::SqrMagnitude,
    engine::Transform, engine::Vector3;

static constexpr float distanceAtRest = 11;  // m between camera and car

// Places the rig directly behind the car, as if the car had been standing there for a long time.
void CarCamera::PlaceBehindCar() {
  Transform& car = SubjectTransform();
  _easedSubjectForward = car.Forward();
  _easedCameraDirection = -car.Forward();
  _lowSpeedRotation = car.Rotation();
  _smoothFwdAngleY = _airbourneHeightAdd = _muscleCamLagBuffer = _lowCameraBoostCounterEased = 0;
  _sideLookEased = _easedLookLateral = _cameraBank = _rxInheritEased = 0;

  // Begins with a rough pose, and with a look 10 m ahead. FollowCar does the rest: 100 s are long enough to end all movements. Only
  // the distance and the shift by height nodes change gradually even now.
  _forwardTargetProject = 10;
  Rig().SetPosition(car.Position() + _easedCameraDirection * 5.f + engine::Vector3Up * 2.5f);
  Rig().LookAt(car.Position());
  FollowCar({.delta = 100, .resetting = true});
}

// Shifts the position up or down, but never into the ground.
static void ShiftUpOrDown(Vector3& position, float shift) {
  constexpr float uncheckedShift = .5f, minGroundDistance = .25f;  // m; smaller downward shifts need no check
  const Vector3 rayOrigin = position + engine::Vector3Up * uncheckedShift;
  position.y += shift;
  if (shift >= -uncheckedShift) return;

  constexpr int ground = LayerMasks::EngineWall | LayerMasks::EngineGround;
  const engine::RaycastHit hit = engine::Physics::RaycastDown(rayOrigin, std::abs(shift) + 1, ground);
  if (hit) position.y = std::max(position.y, hit.point.y + minGroundDistance);
}

// Moves the rig one step: behind and slightly above the car, looking over its bonnet into the bend.
void CarCamera::FollowCar(FollowParameters follow) {
  const float delta = follow.delta;
  AdaptToCar(follow);
  UpdateCameraDirection(follow);
  Vector3 position = FollowPosition(FollowDistance(follow), delta);
  RiseOverBigVehicles(position, delta);
  ApplyHeightNodes(position);
  const Vector3 refPosition = position;

  // Further changes of the height, which a heavy landing suspends for a moment (ApplySlam).
  constexpr float airborneHeight = 3.5f;  // m
  constexpr float modifierRate = 5;       // per second
  ShiftUpOrDown(position, _easedCameraHeightNodeValueShift);
  position += SubjectTransform().Up() * (_airbourneHeightAdd * airborneHeight);
  Ease(_easedViewModifierState.Height, _activeViewModifier.Height, modifierRate * delta);
  position.y += _easedViewModifierState.Height;

  const Vector3 target = LookTarget(follow);  // depends on the rig's last rotation
  ApplySlam(position, refPosition, delta);
  Rig().SetPosition(position);
  UpdateRigRotation(target, delta);
  UpdateFieldOfView(delta);
  if (Handling().IsLight()) RaiseForBoost(Timers::GameDT());
}

// ---- direction from the car to the camera

// The camera follows light cars closely, and heavy cars with a lag. It is higher behind cars in the air and tall cars.
void CarCamera::AdaptToCar(FollowParameters& follow) {
  if (Handling().IsLight()) AdaptToLightCar(follow);
  const Ref<LevelController> level = GameEngine::IsInstantiated() ? GameEngine::Instance()->Level() : nullptr;
  const bool ignoresWeight = level && level->IgnoreClassFrictionTraits;
  if (Handling().IsHeavy() && !ignoresWeight) AdaptToHeavyCar(follow);

  constexpr float slopeInAir = .2f;              // added to follow.slope while the car is in the air
  constexpr float riseRate = .6f, sinkRate = 2;  // per second
  if (Handling().IsTouchingGround()) Ease(_airbourneHeightAdd, 0.f, sinkRate * follow.delta);
  else Ease(_airbourneHeightAdd, 1.f, riseRate * follow.delta);
  follow.slope += _airbourneHeightAdd * slopeInAir;

  constexpr float slopePerMeter = .23f;  // for each metre by which the car is taller than others
  constexpr float nodeFactor = .5f;      // where a height node lowers the camera, a tall car raises it less
  float slopeForCar = cameraSubject->vehicle->CarData->cameraHeightOffset * slopePerMeter;
  if (slopeForCar > 0) slopeForCar = std::max(slopeForCar + _easedCameraHeightNodeValueShift * nodeFactor, 0.f);
  follow.slope = (follow.slope + slopeForCar) * _heightBySpeed.Evaluate(_subjectSpeedRatioEased);
}

void CarCamera::AdaptToLightCar(FollowParameters& follow) const {
  constexpr float slope = .41f, extraSlopeInBoost = .075f;
  follow.maxSmoothYChange = .2f;
  follow.smoothYEase = 25;
  follow.tightness = 1.5f;
  follow.slope = _lowCameraBoostCounterEased * extraSlopeInBoost + slope;
}

// Raises the camera behind a light car while it boosts: quickly at the start of a long boost, slowly at the end.
void CarCamera::RaiseForBoost(float delta) {
  constexpr float riseRate = 2, sinkRate = .5f;  // per second
  const bool isBoosting = Handling().IsBoosting();
  const float rate = isBoosting ? riseRate * Handling().BoostLeftTimer() : sinkRate;
  Ease(_lowCameraBoostCounterEased, float(isBoosting), rate * delta);
}

void CarCamera::AdaptToHeavyCar(FollowParameters& follow) {
  follow.maxSmoothYChange = .1f;
  follow.smoothYEase = 15;
  follow.lookFactor = 1.1f;

  // The camera only lags just after the steering has changed, most of all near the straight-ahead position.
  constexpr float lagRate = .8f;             // per second
  constexpr float straightTightness = .25f;  // while the player drives straight on; grows to 1 at full steering
  constexpr float maxLag = .85f;
  const float steer = Steer();
  Ease(_muscleCamLagBuffer, steer, follow.delta * lagRate);
  const float steeringChange = Clamp01(std::abs(steer - _muscleCamLagBuffer));
  const float absSteer = std::abs(steer);
  const float turn = absSteer + absSteer * (1 - absSteer);  // 0 to 1, rising most steeply near the straight-ahead position
  const float tightness = turn * (1 - straightTightness) + straightTightness;
  follow.tightness = Clamp(tightness, steeringChange * -maxLag + 1, 1);
}

// Updates the direction from the car to the camera: opposite to the car's forward direction, with stronger smoothing in height.
void CarCamera::UpdateCameraDirection(const FollowParameters& follow) {
  // Uphill and at high speed, the camera is lower, and so the view from the camera to the car points less downwards.
  constexpr float hillFactor = 1.5f, speedFactor = .11f;
  const Vector3 carForward = SubjectTransform().Forward();
  const float viewSlope = carForward.y * hillFactor + _subjectSpeedRatio * speedFactor - follow.slope;
  const Vector3 viewDirection = Normalized(Vector3(carForward.x, viewSlope, carForward.z));

  const float maxChange = follow.resetting ? 2 : follow.maxSmoothYChange;  // 2 allows any change, since y is within -1 and 1
  const float change = Clamp(viewDirection.y - _smoothFwdAngleY, -maxChange, maxChange);
  _smoothFwdAngleY += change * Clamp01(follow.smoothYEase * follow.delta);

  constexpr float easeRate = 30, turnRate = 1.6f;  // per second
  const float share = easeRate * follow.delta;
  Ease(_easedSubjectForward, Vector3(viewDirection.x, _smoothFwdAngleY, viewDirection.z), share);
  // Eases x and z a second time, so that the camera follows bends faster than slopes.
  Ease(_easedSubjectForward.x, carForward.x, share);
  Ease(_easedSubjectForward.z, carForward.z, share);
  _easedCameraDirection = Slerp(_easedCameraDirection, -_easedSubjectForward, turnRate * follow.delta * follow.tightness);
}

// ---- distance and position

float CarCamera::ModifierDistance() const { return ModifierScale() * _activeViewModifier.Distance * distanceAtRest; }

float CarCamera::FollowDistance(const FollowParameters& follow) {
  const float modifierRate = Handling().IsBoosting() ? 2 : .5f;  // per second
  Ease(_easedViewModifierState.Distance, ModifierDistance(), modifierRate * follow.delta);

  constexpr float distanceAtSpeed = 7.2f;    // m, at the top speed
  constexpr float airborneDistance = 1.5f;   // m; added while no wheel touches the ground
  constexpr float distancePerHeight = 1.5f;  // m; added for each metre by which the car is taller than others
  // Also added for each metre. A sum of both constants would change the rounding, and so the course of races.
  constexpr float extraDistancePerHeight = .63f;
  const float atRest = _easedViewModifierState.Distance + distanceAtRest;
  const float atSpeed = _easedViewModifierState.Distance + distanceAtSpeed;
  const float extraHeight = cameraSubject->vehicle->CarData->cameraHeightOffset;
  const float targetDistance = atRest + extraHeight * distancePerHeight + (atSpeed - atRest) * _subjectSpeedRatio +
      _airbourneHeightAdd * airborneDistance + extraHeight * extraDistancePerHeight;

  const bool isFirstPlacement = _camDistCurrent == 0;
  Ease(_camDistCurrent, targetDistance, isFirstPlacement ? 1 : Timers::Frac10());
  AdaptDistanceToSequence();
  return _camDistCurrent;
}

// Returns the rig's position. At low speed it is level behind the car's heading; at higher speed it swings out with the car's
// direction.
Vector3 CarCamera::FollowPosition(float distance, float delta) {
  constexpr float turnRate = 7;     // per second
  constexpr float lowHeight = .2f;  // height at low speed, as a share of the distance
  const Vector3 flatForward(_easedSubjectForward.x, 0, _easedSubjectForward.z);
  _lowSpeedRotation = Slerp(_lowSpeedRotation, engine::LookRotation(flatForward), turnRate * delta);
  const Vector3 backDirection = _lowSpeedRotation * -engine::Vector3Forward;

  const Vector3 car = SubjectTransform().Position();
  const Vector3 lowSpeedPosition = car + Vector3(backDirection.x, lowHeight, backDirection.z) * distance;
  const Vector3 highSpeedPosition = car + _easedCameraDirection * distance;
  const float slowness = 1 - _subjectSpeedRatioEased;
  const float highSpeedWeight = std::pow(_subjectSpeedRatioEased, slowness * slowness);  // at a third of the top speed already 0.6
  // Slerp moves the position along an arc around the world's origin, which is almost a straight line far from there. Lerp would
  // change the course of races.
  return Slerp(lowSpeedPosition, highSpeedPosition, highSpeedWeight);
}

// ---- height

// Returns how many m the camera must rise to see the road beyond a lorry or tanker ahead of the player. It rises as the vehicle
// gets nearer, and stays raised until the player has passed the vehicle's front.
static float RiseForBigVehicles(const Transform& rig) {
  constexpr float range = 50, maxRise = 3, vehicleLength = 15;  // m
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || !race->CarManager() || !GameEngine::PlayerCar()) return 0;
  const Vector3 player = GameEngine::CarPosition();
  float rise = 0;
  for (const Ref<KovraEngine::DriftCar>& rival : race->CarManager()->GetRivalCarsNonAlloc()) {
    if (!rival || !rival->Handling() || !rival->Handling()->isBigVehicle) continue;
    const Transform& vehicle = *rival->object->Transform();
    const Vector3 front = vehicle.Position() + vehicle.Forward() * vehicleLength;
    const bool isPassed = Dot(front - player, rig.Forward()) <= 0;
    const float squaredDistanceRatio = SqrMagnitude(vehicle.Position() - rig.Position()) / (range * range);
    if (!isPassed && squaredDistanceRatio < 1) rise = std::max(rise, maxRise * (1 - squaredDistanceRatio));
  }
  return rise;
}

void CarCamera::RiseOverBigVehicles(Vector3& position, float delta) {
  constexpr float riseRate = 2, sinkRate = 3;  // per second
  constexpr Vector3 upAndBackAlongTheRoad(0, .6f, -.9f);
  const float rise = RiseForBigVehicles(Rig());
  Ease(_bigVehicleRiseEased, rise, (rise != 0 ? riseRate : sinkRate) * delta);
  position += upAndBackAlongTheRoad * _bigVehicleRiseEased;
}

// Lowers the camera under bridges and in tunnels.
void CarCamera::ApplyHeightNodes(Vector3& position) {
  constexpr float shiftRate = .25f, returnRate = .75f;  // factors that slow down the easing by Timers::Frac10 and Frac5
  float& shift = _easedCameraHeightNodeValueShift;
  const Vector3 rig = Rig().Position();
  const Vector3 car = SubjectTransform().Position();
  bool isNearNode = false;
  for (const Ref<CameraHeightNode>& node : CameraHeightNode::AllNodes) {
    const Vector3 nodePosition = node->object->Transform()->Position();
    const float squaredDistance = std::min(SqrMagnitude(nodePosition - rig), SqrMagnitude(nodePosition - car));
    const float squaredRadius = node->radius * node->radius;
    if (squaredDistance >= squaredRadius || !node->IsWithinBorders(rig)) continue;
    if (nodePosition.y >= position.y) continue;  // the camera is already below the node
    if (node->ignoreIfCarAboveNode && car.y > nodePosition.y) continue;

    const float nearness = 1 - squaredDistance / squaredRadius;  // 0 at the edge, 1 at the centre
    const float weight = node->falloff.Evaluate(nearness);
    if (node->useHardLimiterAtTransformY) position.y += (nodePosition.y - position.y) * weight;
    shift += (weight * node->yValueShift - shift) * Timers::Frac10() * shiftRate;
    isNearNode = true;
  }
  if (!isNearNode) shift -= shift * Timers::Frac5() * returnRate;
}

// ---- not used by the game yet

void CarCamera::AdaptDistanceToSequence() {
  const Ref<KovraEngine::ScriptedSequence> sequence = RunningSequence();
  if (!sequence) return;
  _camDistCurrent += (sequence->gameplayCameraDistanceOverride - _camDistCurrent) *
      sequence->EvaluateCurve(sequence->cameraDistanceAffectCurve, /*defaultValue=*/0);
}
