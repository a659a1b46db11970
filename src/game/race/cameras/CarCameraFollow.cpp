#include "core/DzMath.h"
#include "core/Layers.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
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
#include "toolkit/framework/DeviceScreen.h"

using engine::Clamp, engine::Clamp01, engine::Deg2Rad, engine::Dot, engine::Normalized, engine::Ref, engine::Slerp,
    engine::SqrMagnitude, engine::Transform, engine::Vector3;

// Lengths in m from the car's centre.
static constexpr float distanceAtRest = 11, distanceAtSpeed = 7.2f;
static constexpr float backForTall = 1.5f, backForTallToo = .63f;  // per metre of additional car height
static constexpr float lookHeight = 2.15f, sideLookLength = 3;
static constexpr float raiseInAir = 3.5f, backInAir = 1.5f;  // while no wheel touches the ground
static constexpr float easeIntoAir = .6f, easeToGround = 2;  // easing into and out of the airborne view, per second

// A lorry or tanker ahead of the player hides the road: within this range, the camera rises as the vehicle gets nearer.
static constexpr float bigVehicleRange = 50, bigVehicleRise = 3;
static constexpr float bigVehicleLength = 15;  // the camera stays raised until the player has passed the vehicle's front

REGISTER(CameraHeightNode);
engine::Static<std::vector<Ref<CameraHeightNode>>> CameraHeightNode::AllNodes;

void CameraHeightNode::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(radius);
  FIELD(useLeftBorder);
  FIELD(leftBorderOffset);
  FIELD(useRightBorder);
  FIELD(rightBorderOffset);
  FIELD(falloff);
  FIELD(ignoreIfCarAboveNode);
  FIELD(useHardLimiterAtTransformY);
  FIELD(yValueShift);
}

template <class T> static void Ease(T& value, T to, float rate) { value += (to - value) * Clamp01(rate); }
static float Wrapped(float a, float b) { return DzMath::getShortestAngleDiff(a, b); }

// Moves the rig one step: behind and slightly above the car, looking over its bonnet into the bend.
void CarCamera::FollowCar(float delta, bool resetting) {
  Follow follow = ComputeFollow(delta, resetting);
  AimBehind(follow);
  const float distance = FollowDistance(follow);
  Vector3 place = Candidate(distance, delta);
  RiseOverBigVehicles(place, delta);
  ObeyHeightNodes(place);
  place += SubjectPlace().Up() * (_airbourneHeightAdd * raiseInAir);
  Ease(_easedViewModifierState.Height, _activeViewModifier.Height, 5 * delta);
  place.y += _easedViewModifierState.Height;
  const Vector3 target = LookTarget(follow);
  Slam(place, delta);
  Rig().SetPosition(place);
  TurnTo(target, delta);
  FollowFieldOfView(delta);
}

CarCamera::Follow CarCamera::ComputeFollow(float delta, bool resetting) {
  Follow follow{delta, resetting};
  if (Handling().IsLight()) {
    follow.maxSmoothYChange = .2f;
    follow.smoothYEase = 25;
    follow.tightness = 1.5f;
    follow.angleOffsetHeight = _lowCameraBoostCounterEased * .075f + .41f;
  }
  Ref<LevelController> level = GameEngine::IsInstantiated() ? GameEngine::Instance()->Level() : nullptr;
  if (Handling().IsHeavy() && !(level && level->IgnoreClassFrictionTraits)) {
    const float steer = Steer(), much = std::abs(steer);
    _muscleCamLagBuffer += (steer - _muscleCamLagBuffer) * Clamp01(delta * .8f);
    follow.maxSmoothYChange = .1f;
    follow.smoothYEase = 15;
    follow.look = 1.1f;
    follow.tightness =
        Clamp((much + much * (1 - much)) * .75f + .25f, Clamp01(std::abs(steer - _muscleCamLagBuffer)) * -.85f + 1, 1);
  }
  if (Handling().IsTouchingGround()) Ease(_airbourneHeightAdd, 0.f, easeToGround * delta);
  else Ease(_airbourneHeightAdd, 1.f, easeIntoAir * delta);
  follow.angleOffsetHeight += _airbourneHeightAdd * .2f;
  float height = cameraSubject->vehicle->CarData->cameraHeightOffset * .23f;
  if (height > 0) height = std::max(height + _easedCameraHeightNodeValueShift * .5f, 0.f);
  follow.angleOffsetHeight = (follow.angleOffsetHeight + height) * _heightBySpeed.Evaluate(_subjectSpeedRatioEased);
  return follow;
}

// Updates the direction from the car to the camera: opposite to the car's forward direction, with stronger smoothing in height.
void CarCamera::AimBehind(const Follow& follow) {
  const Vector3 nose = SubjectPlace().Forward();
  const Vector3 view = Normalized(Vector3(nose.x, nose.y * 1.5f + _subjectSpeedRatio * .11f - follow.angleOffsetHeight, nose.z));
  const float rise = view.y - _smoothFwdAngleY, most = follow.resetting ? 2 : follow.maxSmoothYChange;
  _smoothFwdAngleY += Clamp(rise, -most, most) * Clamp01(follow.smoothYEase * follow.delta);
  const float quick = 30 * follow.delta;
  Ease(_easedSubjectForward, Vector3(view.x, _smoothFwdAngleY, view.z), quick);
  Ease(_easedSubjectForward.x, nose.x, quick);
  Ease(_easedSubjectForward.z, nose.z, quick);
  _easedCameraDirection = Slerp(_easedCameraDirection, -_easedSubjectForward, 1.6f * follow.delta * follow.tightness);
}

float CarCamera::FollowDistance(const Follow& follow) {
  const auto screen = Kovra::ScreenDimensions::Current();
  const float wide = screen.IsLandscape() ? screen.InverseAspectRatio() : 1;
  Ease(_easedViewModifierState.Distance, wide * _activeViewModifier.Distance * distanceAtRest,
      (Handling().IsBoosting() ? 2 : .5f) * follow.delta);
  const float atRest = _easedViewModifierState.Distance + distanceAtRest;
  const float atSpeed = _easedViewModifierState.Distance + distanceAtSpeed;
  const float tall = cameraSubject->vehicle->CarData->cameraHeightOffset;
  const float wanted = atRest + tall * backForTall + (atSpeed - atRest) * _subjectSpeedRatio + _airbourneHeightAdd * backInAir +
      tall * backForTallToo;
  _camDistCurrent += (wanted - _camDistCurrent) * (_camDistCurrent == 0 ? 1 : Timers::Frac10());
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (Ref<KovraEngine::ScriptedSequence> sequence = race ? race->CurrentScriptedSequence() : nullptr)
    _camDistCurrent +=
        (sequence->gameplayCameraDistanceOverride - _camDistCurrent) * sequence->At(sequence->cameraDistanceAffectCurve, 0);
  return _camDistCurrent;
}

// Returns the rig's position. At low speed it is level behind the car's heading; at higher speed it swings out with the car's
// direction.
Vector3 CarCamera::Candidate(float distance, float delta) {
  const Vector3 flat(_easedSubjectForward.x, 0, _easedSubjectForward.z);
  _lowSpeedRotation = Slerp(_lowSpeedRotation, engine::LookRotation(flat), 7 * delta);
  const Vector3 back = _lowSpeedRotation * -engine::Vector3Forward;
  const Vector3 car = SubjectPlace().Position();
  const Vector3 low = car + Vector3(back.x, .2f, back.z) * distance, high = car + _easedCameraDirection * distance;
  const float slow = 1 - _subjectSpeedRatioEased, share = std::pow(_subjectSpeedRatioEased, slow * slow);
  return Slerp(low, high, share);
}

void CarCamera::RiseOverBigVehicles(Vector3& place, float delta) {
  float rise = 0;
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (race && race->CarManager() && GameEngine::PlayerCar()) {
    const Vector3 player = GameEngine::PlayerCar()->object->Transform()->Position();
    for (Ref<KovraEngine::DriftCar> rival : race->CarManager()->GetRivalCarsNonAlloc()) {
      if (!rival || !rival->Handling() || !rival->Handling()->isBigVehicle) continue;
      const Transform& big = *rival->object->Transform();
      const Vector3 front = big.Position() + big.Forward() * bigVehicleLength;
      const float near = SqrMagnitude(big.Position() - Rig().Position()) / (bigVehicleRange * bigVehicleRange);
      if (near < 1 && Dot(front - player, Rig().Forward()) > 0) rise = std::max(rise, bigVehicleRise * (1 - near));
    }
  }
  Ease(_bigVehicleRiseEased, rise, (rise != 0 ? 2 : 3) * delta);
  place += Vector3(0, .6f, -.9f) * _bigVehicleRiseEased;
}

// Shifts the place up or down, but never into the ground.
static void Shift(Vector3& place, float shift) {
  constexpr float uncheckedShift = .5f, minGroundDistance = .25f;  // m; smaller downward shifts need no check
  const Vector3 above = place + engine::Vector3Up * uncheckedShift;
  place.y += shift;
  if (shift >= -uncheckedShift) return;
  if (engine::RaycastHit hit = engine::Physics::Raycast(
          above, -engine::Vector3Up, std::abs(shift) + 1, LayerMasks::EngineWall | LayerMasks::EngineGround))
    place.y = std::max(place.y, hit.point.y + minGroundDistance);
}

void CarCamera::ObeyHeightNodes(Vector3& place) {
  float& shift = _easedCameraHeightNodeValueShift;
  const Vector3 rig = Rig().Position(), car = SubjectPlace().Position();
  bool any = false;
  for (Ref<CameraHeightNode> node : CameraHeightNode::AllNodes) {
    const Transform& centre = *node->object->Transform();
    const Vector3 at = centre.Position(), right = centre.Right();
    const float near = std::min(SqrMagnitude(at - rig), SqrMagnitude(at - car)), reach = node->radius * node->radius;
    if (near >= reach || at.y >= place.y || (node->ignoreIfCarAboveNode && car.y > at.y)) continue;
    if (node->useLeftBorder && Dot(at - right * node->leftBorderOffset - rig, -right) < 0) continue;
    if (node->useRightBorder && Dot(at + right * node->rightBorderOffset - rig, right) < 0) continue;
    const float pull = node->falloff.Evaluate(1 - near / reach);
    if (node->useHardLimiterAtTransformY) place.y += (at.y - place.y) * pull;
    shift += (pull * node->yValueShift - shift) * Timers::Frac10() * .25f;
    any = true;
  }
  if (!any) shift -= shift * Timers::Frac5() * .75f;
  refPosition = place;
  Shift(place, shift);
}

Vector3 CarCamera::LookTarget(const Follow& follow) {
  const Transform& car = SubjectPlace();
  const float aside = Wrapped(Rig().EulerAngles().y * Deg2Rad, car.EulerAngles().y * Deg2Rad), steer = Steer();
  _forwardTargetProject =
      Clamp01(_forwardTargetProject + Clamp01(.5f * follow.delta) * (std::abs(aside) * 10 - _forwardTargetProject));
  Ease(_easedLookLateral, aside, 3.1f * follow.delta);
  Ease(_sideLookEased, steer, .15f * follow.delta);
  if (_sideLookEased * steer < 0) Ease(_sideLookEased, 0.f, 2 * follow.delta);
  return car.Position() + Vector3(0, lookHeight, 0) + _easedSubjectForward * _forwardTargetProject +
      car.Right() * (_easedLookLateral * -3.5f * follow.look + _sideLookEased * sideLookLength);
}

// Returns half the visible width of the car in m. A sliding car is seen from the side, and its rear is nearer than its centre.
float CarCamera::VisibleHalfWidth(Vector3 from) const {
  constexpr float halfWidth = 1, halfLength = 2.9f;  // m; of the longest cars
  const Vector3 toCar = SubjectPlace().Position() - from, nose = SubjectPlace().Forward();
  const float turned = std::abs(Wrapped(std::atan2(nose.x, nose.z), std::atan2(toCar.x, toCar.z)));
  const float far = std::max(std::hypot(toCar.x, toCar.z), 1.f), tail = std::max(far - halfLength * std::cos(turned), 1.f);
  return (halfWidth * std::cos(turned) + halfLength * std::sin(turned)) * far / tail;
}

// Moves the target towards the car as far as needed to keep the car in the picture.
Vector3 CarCamera::KeepCarInPicture(Vector3 from, Vector3 target, float halfCar) const {
  const Vector3 toCar = SubjectPlace().Position() - from, toTarget = target - from;
  const float aside = Wrapped(std::atan2(toCar.x, toCar.z), std::atan2(toTarget.x, toTarget.z));
  const float far = std::tan(std::min(std::abs(aside), 1.5f));
  const float edge = std::tan(FieldOfView() / 2 * Deg2Rad) * Kovra::ScreenDimensions::Current().AspectRatio();
  const float most = std::max(edge - halfCar / std::hypot(toCar.x, toCar.z), .05f), free = most / 2;
  if (far <= free) return target;
  const float kept = std::atan(free + (most - free) * std::tanh((far - free) / (most - free)));
  return from + engine::Euler(0, std::copysign(std::abs(aside) - kept, aside) / Deg2Rad, 0) * toTarget;
}

// In long fast bends and strong slides the rig lags behind and looks past the car, which would leave an upright picture. Only the
// rendering camera is turned towards the car, since the player's steering depends on the rig's direction.
void CarCamera::KeepCarInPicture() {
  Transform& camera = *_renderCamera->object->Transform();
  const Vector3 from = camera.Position(), look = camera.Forward();
  const Vector3 kept = KeepCarInPicture(from, from + look, VisibleHalfWidth(from)) - from;
  const float turn = Wrapped(std::atan2(kept.x, kept.z), std::atan2(look.x, look.z));
  camera.SetRotation(engine::Euler(0, turn * engine::Rad2Deg, 0) * camera.Rotation());
}

// Turns the rig to the target, and adds a little of the car's lean.
void CarCamera::TurnTo(Vector3 target, float delta) {
  const Vector3 lean = SubjectPlace().LocalEulerAngles() * Deg2Rad;
  const float aside = Wrapped(Rig().EulerAngles().y * Deg2Rad, SubjectPlace().EulerAngles().y * Deg2Rad);
  Rig().LookAt(target);
  const float roll = Clamp(Wrapped(0, lean.z) * 30, -12, 12), much = std::abs(roll) / 12;
  _rzInheritEased = roll * (1 - .9f * much * much);
  Ease(_rxInheritEased, Wrapped(0, lean.x) * 10, 45 * delta);
  Ease(_cameraBank, aside * -45, delta);
  Rig().Rotate(
      {_rxInheritEased, 0, _heightBySpeed.Evaluate(_subjectSpeedRatioEased) * _cameraBank * 1.4f + _rzInheritEased * 1.1f});
  Rig().Rotate({_bigVehicleRiseEased * .5f, 0, 0});
}
