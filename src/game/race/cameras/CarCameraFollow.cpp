// How the chase camera's rig follows the car: its position and its direction.
#include "core/DzMath.h"
#include "core/Layers.h"
#include "core/Timers.h"
#include "engine/physics/PhysicsQueries.h"
#include "game/race/cameras/CameraHeightNode.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"
#include "toolkit/framework/DeviceScreen.h"

using engine::Clamp, engine::Clamp01, engine::Deg2Rad, engine::Dot, engine::Normalized, engine::Ref, engine::Slerp,
    engine::SqrMagnitude, engine::Transform, engine::Vector3;

// Distance between camera and car in m.
static constexpr float distanceAtRest = 11;
static constexpr float distanceAtSpeed = 7.2f;
static constexpr float distancePerHeight = 1.5f;  // additional distance for each metre by which the car raises the camera
// Additional distance for each metre of height. Adding it to the constant above would change the rounding, and so the course of
// races.
static constexpr float extraDistancePerHeight = .63f;

// Point at which the camera looks, in m from the car.
static constexpr float lookHeight = 2.15f;
static constexpr float sideLookLength = 3;      // sideways distance at full steering
static constexpr float driftLookLength = 3.5f;  // sideways distance for each radian of the drift angle

// Changes while no wheel touches the ground.
static constexpr float airborneHeight = 3.5f;    // m
static constexpr float airborneDistance = 1.5f;  // m
static constexpr float airborneEaseIn = .6f;     // per second
static constexpr float airborneEaseOut = 2;      // per second

// A lorry or tanker ahead of the player hides the road: within this range, the camera rises as the vehicle gets nearer.
static constexpr float bigVehicleRange = 50;   // m
static constexpr float bigVehicleRise = 3;     // m
static constexpr float bigVehicleLength = 15;  // m; the camera stays raised until the player has passed the vehicle's front

// Moves the value towards its target by this share of the difference.
template <class T> static void Ease(T& value, T to, float share) { value += (to - value) * Clamp01(share); }
static float AngleDifference(float a, float b) { return DzMath::getShortestAngleDiff(a, b); }

// Shifts the position up or down, but never into the ground.
static void ShiftUpOrDown(Vector3& position, float shift) {
  constexpr float uncheckedShift = .5f, minGroundDistance = .25f;  // m; smaller downward shifts need no check
  const Vector3 rayOrigin = position + engine::Vector3Up * uncheckedShift;
  position.y += shift;
  if (shift >= -uncheckedShift) return;
  if (engine::RaycastHit hit =
          engine::Physics::RaycastDown(rayOrigin, std::abs(shift) + 1, LayerMasks::EngineWall | LayerMasks::EngineGround))
    position.y = std::max(position.y, hit.point.y + minGroundDistance);
}

// Moves the rig one step: behind and slightly above the car, looking over its bonnet into the bend.
void CarCamera::FollowCar(FollowParameters follow) {
  const float delta = follow.delta;
  AdaptToCar(follow);
  UpdateCameraDirection(follow);
  const float distance = FollowDistance(follow);
  Vector3 position = FollowPosition(distance, delta);
  RiseOverBigVehicles(position, delta);
  ApplyHeightNodes(position, follow);
  refPosition = position;

  // Further changes of the height, which a heavy landing suspends for a moment (ApplySlam).
  constexpr float modifierRate = 5;  // per second
  ShiftUpOrDown(position, _easedCameraHeightNodeValueShift);
  position += SubjectTransform().Up() * (_airbourneHeightAdd * airborneHeight);
  Ease(_easedViewModifierState.Height, _activeViewModifier.Height, modifierRate * delta);
  position.y += _easedViewModifierState.Height;

  const Vector3 target = LookTarget(follow);
  ApplySlam(position, delta);
  Rig().SetPosition(position);
  UpdateRigRotation(target, delta);
  UpdateFieldOfView(delta);
  if (Handling().IsLight()) RaiseForBoost(Timers::GameDT());
}

// Light cars are followed closely, heavy ones with a lag. The camera is higher behind cars in the air and tall cars. All heights
// here are parts of the camera's direction (see angleOffsetHeight), not m.
void CarCamera::AdaptToCar(FollowParameters& follow) {
  if (Handling().IsLight()) AdaptToLightCar(follow);
  Ref<LevelController> level = GameEngine::IsInstantiated() ? GameEngine::Instance()->Level() : nullptr;
  const bool ignoresWeight = level && level->IgnoreClassFrictionTraits;
  if (Handling().IsHeavy() && !ignoresWeight) AdaptToHeavyCar(follow);

  constexpr float riseInAir = .2f;  // part of the direction
  if (Handling().IsTouchingGround()) Ease(_airbourneHeightAdd, 0.f, airborneEaseOut * follow.delta);
  else Ease(_airbourneHeightAdd, 1.f, airborneEaseIn * follow.delta);
  follow.angleOffsetHeight += _airbourneHeightAdd * riseInAir;

  constexpr float risePerMeter = .23f, nodeFactor = .5f;  // parts of the direction for each m
  float riseOverCar = cameraSubject->vehicle->CarData->cameraHeightOffset * risePerMeter;
  // Where a height node lowers the camera, a tall car raises it less.
  if (riseOverCar > 0) riseOverCar = std::max(riseOverCar + _easedCameraHeightNodeValueShift * nodeFactor, 0.f);
  follow.angleOffsetHeight = (follow.angleOffsetHeight + riseOverCar) * _heightBySpeed.Evaluate(_subjectSpeedRatioEased);
}

void CarCamera::AdaptToLightCar(FollowParameters& follow) const {
  constexpr float height = .41f, riseInBoost = .075f;
  follow.maxSmoothYChange = .2f;
  follow.smoothYEase = 25;
  follow.tightness = 1.5f;
  follow.angleOffsetHeight = _lowCameraBoostCounterEased * riseInBoost + height;
}

// Raises the camera behind a light car while it boosts: quickly with a full tank, slowly with an almost empty one.
void CarCamera::RaiseForBoost(float delta) {
  constexpr float riseRate = 2, sinkRate = .5f;  // per second
  const bool isBoosting = Handling().IsBoosting();
  const float rate = isBoosting ? riseRate * Handling().BoostLeftTimer() : sinkRate;
  Ease(_lowCameraBoostCounterEased, float(isBoosting), rate * delta);
}

void CarCamera::AdaptToHeavyCar(FollowParameters& follow) {
  constexpr float lagRate = .8f;             // per second
  constexpr float straightTightness = .25f;  // while the player drives straight on; grows to 1 at full steering
  constexpr float maxLag = .85f;
  follow.maxSmoothYChange = .1f;
  follow.smoothYEase = 15;
  follow.lookFactor = 1.1f;

  // The camera only lags just after the steering has changed, most of all near the straight-ahead position.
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
  constexpr float slopeFactor = 1.5f, speedFactor = .11f;
  constexpr float easeRate = 30, turnRate = 1.6f;  // per second
  const Vector3 carForward = SubjectTransform().Forward();
  // The larger the y of this direction, the lower the camera. It grows uphill and with the speed.
  const float height = carForward.y * slopeFactor + _subjectSpeedRatio * speedFactor - follow.angleOffsetHeight;
  const Vector3 viewDirection = Normalized(Vector3(carForward.x, height, carForward.z));
  const float heightChange = viewDirection.y - _smoothFwdAngleY;
  const float maxChange = follow.resetting ? 2 : follow.maxSmoothYChange;  // 2 allows any change, since y is within -1 and 1
  _smoothFwdAngleY += Clamp(heightChange, -maxChange, maxChange) * Clamp01(follow.smoothYEase * follow.delta);
  const float rate = easeRate * follow.delta;
  Ease(_easedSubjectForward, Vector3(viewDirection.x, _smoothFwdAngleY, viewDirection.z), rate);
  // Eases x and z a second time, so that the camera follows bends faster than slopes.
  Ease(_easedSubjectForward.x, carForward.x, rate);
  Ease(_easedSubjectForward.z, carForward.z, rate);
  _easedCameraDirection = Slerp(_easedCameraDirection, -_easedSubjectForward, turnRate * follow.delta * follow.tightness);
}

float CarCamera::ModifierScale() {
  const auto screen = Kovra::ScreenDimensions::Current();
  return screen.IsLandscape() ? screen.InverseAspectRatio() : 1;
}
float CarCamera::ModifierDistance() const { return ModifierScale() * _activeViewModifier.Distance * distanceAtRest; }

float CarCamera::FollowDistance(const FollowParameters& follow) {
  const float modifierRate = Handling().IsBoosting() ? 2 : .5f;  // per second
  Ease(_easedViewModifierState.Distance, ModifierDistance(), modifierRate * follow.delta);
  const float atRest = _easedViewModifierState.Distance + distanceAtRest;
  const float atSpeed = _easedViewModifierState.Distance + distanceAtSpeed;
  const float heightOffset = cameraSubject->vehicle->CarData->cameraHeightOffset;
  const float targetDistance = atRest + heightOffset * distancePerHeight + (atSpeed - atRest) * _subjectSpeedRatio +
      _airbourneHeightAdd * airborneDistance + heightOffset * extraDistancePerHeight;
  Ease(_camDistCurrent, targetDistance, follow.resetting ? 1 : Timers::Frac10());
  AdaptDistanceToSequence();  // no sequence does this yet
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

// Returns how many m the camera must rise to see over big vehicles.
static float RiseForBigVehicles(const Transform& rig) {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || !race->CarManager() || !GameEngine::PlayerCar()) return 0;
  const Vector3 player = GameEngine::CarPosition();
  float rise = 0;
  for (const Ref<KovraEngine::DriftCar>& rival : race->CarManager()->GetRivalCarsNonAlloc()) {
    if (!rival || !rival->Handling() || !rival->Handling()->isBigVehicle) continue;
    const Transform& vehicle = *rival->object->Transform();
    const Vector3 front = vehicle.Position() + vehicle.Forward() * bigVehicleLength;
    const bool isPassed = Dot(front - player, rig.Forward()) <= 0;
    const float squaredDistanceRatio = SqrMagnitude(vehicle.Position() - rig.Position()) / (bigVehicleRange * bigVehicleRange);
    if (!isPassed && squaredDistanceRatio < 1) rise = std::max(rise, bigVehicleRise * (1 - squaredDistanceRatio));
  }
  return rise;
}

void CarCamera::RiseOverBigVehicles(Vector3& position, float delta) {
  const float rise = RiseForBigVehicles(Rig());
  constexpr float riseRate = 2, sinkRate = 3;  // per second
  constexpr Vector3 upAndBackAlongTheRoad(0, .6f, -.9f);
  Ease(_bigVehicleRiseEased, rise, (rise != 0 ? riseRate : sinkRate) * delta);
  position += upAndBackAlongTheRoad * _bigVehicleRiseEased;
}

// Lowers the camera under bridges and in tunnels.
void CarCamera::ApplyHeightNodes(Vector3& position, const FollowParameters& follow) {
  constexpr float shiftRate = .25f, returnRate = .75f;  // factors that slow down the easing by Timers::Frac10 and Frac5
  float& shift = _easedCameraHeightNodeValueShift;
  const Vector3 rig = Rig().Position();
  const Vector3 car = SubjectTransform().Position();
  bool isNearNode = false;
  for (Ref<CameraHeightNode> node : CameraHeightNode::AllNodes) {
    const Vector3 nodePosition = node->object->Transform()->Position();
    const float squaredDistance = std::min(SqrMagnitude(nodePosition - rig), SqrMagnitude(nodePosition - car));
    const float squaredRadius = node->radius * node->radius;
    if (squaredDistance >= squaredRadius || !node->IsWithinBorders(rig)) continue;
    if (nodePosition.y >= position.y) continue;  // the camera is already below the node
    if (node->ignoreIfCarAboveNode && car.y > nodePosition.y) continue;

    const float weight = node->falloff.Evaluate(1 - squaredDistance / squaredRadius);  // 0 at the edge, 1 at the centre
    if (node->useHardLimiterAtTransformY) position.y += (nodePosition.y - position.y) * weight;
    const float missingShift = weight * node->yValueShift - shift;
    shift += follow.resetting ? missingShift : missingShift * Timers::Frac10() * shiftRate;
    isNearNode = true;
  }
  if (!isNearNode) shift -= follow.resetting ? shift : shift * Timers::Frac5() * returnRate;
}

// ---- direction

// Returns the point at which the camera looks: above the car, and to the side to which it drifts or steers.
Vector3 CarCamera::LookTarget(const FollowParameters& follow) {
  const Transform& car = SubjectTransform();
  const float drift = AngleDifference(Rig().EulerAngles().y * Deg2Rad, car.EulerAngles().y * Deg2Rad);  // radians

  // The more the car drifts, the farther ahead of it the camera looks.
  constexpr float aheadPerRadian = 10, maxAhead = 1;  // m
  constexpr float aheadRate = .5f;                    // per second
  Ease(_forwardTargetProject, std::abs(drift) * aheadPerRadian, aheadRate * follow.delta);
  _forwardTargetProject = Clamp(_forwardTargetProject, 0, maxAhead);

  constexpr float driftRate = 3.1f;  // per second
  Ease(_easedLookLateral, drift, driftRate * follow.delta);
  const float sideByDrift = _easedLookLateral * -driftLookLength * follow.lookFactor;

  // When the player steers the other way, the camera quickly returns to looking straight ahead.
  constexpr float steerRate = .15f, steerBackRate = 2;  // per second
  const float steer = Steer();
  Ease(_sideLookEased, steer, steerRate * follow.delta);
  if (_sideLookEased * steer < 0) Ease(_sideLookEased, 0.f, steerBackRate * follow.delta);
  const float sideBySteering = _sideLookEased * sideLookLength;

  return car.Position() + Vector3(0, lookHeight, 0) + _easedSubjectForward * _forwardTargetProject +
      car.Right() * (sideByDrift + sideBySteering);
}

// Returns half the visible width of the car in m. A sliding car is seen from the side, and its rear is nearer than its centre.
float CarCamera::VisibleHalfWidth(Vector3 from) const {
  constexpr float halfWidth = 1, halfLength = 2.9f;  // m; of the longest cars
  const Vector3 toCar = SubjectTransform().Position() - from;
  const Vector3 carForward = SubjectTransform().Forward();
  const float angle = std::abs(AngleDifference(std::atan2(carForward.x, carForward.z), std::atan2(toCar.x, toCar.z)));
  const float distance = std::max(std::hypot(toCar.x, toCar.z), 1.f);
  const float tailDistance = std::max(distance - halfLength * std::cos(angle), 1.f);
  return (halfWidth * std::cos(angle) + halfLength * std::sin(angle)) * distance / tailDistance;
}

// Returns the target, moved towards the car as far as needed to keep the car in the picture. Offsets are tangents of the horizontal
// angle between car and target. At maxOffset, the car would leave the picture. Up to half of that, the target stays where it is; a
// larger offset is reduced, so that it never exceeds maxOffset.
Vector3 CarCamera::LimitAngleToCar(Vector3 from, Vector3 target, float carHalfWidth) const {
  const Vector3 toCar = SubjectTransform().Position() - from;
  const Vector3 toTarget = target - from;
  const float angle = AngleDifference(std::atan2(toCar.x, toCar.z), std::atan2(toTarget.x, toTarget.z));
  constexpr float maxAngle = 1.5f;  // radians; the tangent of a right angle would be infinite
  const float offset = std::tan(std::min(std::abs(angle), maxAngle));
  const float edge = std::tan(FieldOfView() / 2 * Deg2Rad) * Kovra::ScreenDimensions::Current().AspectRatio();
  const float maxOffset = std::max(edge - carHalfWidth / std::hypot(toCar.x, toCar.z), .05f);
  const float freeOffset = maxOffset / 2;
  if (offset <= freeOffset) return target;

  const float softRange = maxOffset - freeOffset;
  const float keptAngle = std::atan(freeOffset + softRange * std::tanh((offset - freeOffset) / softRange));
  const float yaw = std::copysign(std::abs(angle) - keptAngle, angle);  // radians by which the target moves towards the car
  return from + engine::Euler(0, yaw / Deg2Rad, 0) * toTarget;
}

// In long fast bends and strong slides the rig lags behind and looks past the car, which would leave an upright picture. Only the
// rendering camera is turned towards the car, since the player's steering depends on the rig's direction.
void CarCamera::KeepCarInPicture() {
  Transform& camera = *_renderCamera->object->Transform();
  const Vector3 from = camera.Position();
  const Vector3 forward = camera.Forward();
  const Vector3 direction = LimitAngleToCar(from, from + forward, VisibleHalfWidth(from)) - from;
  const float yaw = AngleDifference(std::atan2(direction.x, direction.z), std::atan2(forward.x, forward.z));
  camera.SetRotation(engine::Euler(0, yaw * engine::Rad2Deg, 0) * camera.Rotation());
}

// Returns the degrees by which the picture rolls with the car. It hardly follows a car that rolls over. carRoll: radians
static float RollOfPicture(float carRoll) {
  constexpr float degreesPerRadian = 30, maxRoll = 12;
  constexpr float hiddenRoll = .9f;  // share of the largest roll that isn't shown
  const float roll = Clamp(AngleDifference(0, carRoll) * degreesPerRadian, -maxRoll, maxRoll);
  const float rollRatio = std::abs(roll) / maxRoll;
  return roll * (1 - hiddenRoll * rollRatio * rollRatio);
}

// Turns the rig to the target, and adds a little of the car's lean.
void CarCamera::UpdateRigRotation(Vector3 target, float delta) {
  const Vector3 lean = SubjectTransform().LocalEulerAngles() * Deg2Rad;
  const float yawOffset = AngleDifference(Rig().EulerAngles().y * Deg2Rad, SubjectTransform().EulerAngles().y * Deg2Rad);
  Rig().LookAt(target);

  constexpr float pitchFactor = 10;  // degrees for each radian by which the car tilts up or down
  constexpr float pitchRate = 45;    // per second
  Ease(_rxInheritEased, AngleDifference(0, lean.x) * pitchFactor, pitchRate * delta);

  // In bends, the camera leans to the side, by the angle between car and rig.
  constexpr float bankFactor = -45;  // degrees for each radian
  Ease(_cameraBank, yawOffset * bankFactor, delta);
  const float bank = _heightBySpeed.Evaluate(_subjectSpeedRatioEased) * _cameraBank;

  constexpr float bankStrength = 1.4f, rollStrength = 1.1f;
  Rig().Rotate({_rxInheritEased, 0, bank * bankStrength + RollOfPicture(lean.z) * rollStrength});

  constexpr float pitchPerMetre = .5f;  // degrees by which the camera looks down for each metre that it has risen
  Rig().Rotate({_bigVehicleRiseEased * pitchPerMetre, 0, 0});
}
