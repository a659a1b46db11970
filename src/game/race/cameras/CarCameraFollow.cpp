#include "core/DzMath.h"
#include "core/Layers.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/physics/PhysicsQueries.h"
#include "game/race/cameras/CameraHeightNode.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cameras/CarCameraAntiClipSolver.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"
#include "toolkit/framework/DeviceScreen.h"

using engine::Clamp, engine::Clamp01, engine::Deg2Rad, engine::Dot, engine::Lerp, engine::Normalized, engine::Ref, engine::Slerp,
    engine::SqrMagnitude, engine::Transform, engine::Vector3;

// Lengths in m, from the car's middle.
static constexpr float distanceAtRest = 11, distanceAtSpeed = 7.2f;
static constexpr float backForTall = 1.5f, backForTallToo = .63f;  // for each metre that a car is taller than others
static constexpr float lookHeight = 2.15f, sideLookLength = 3;
static constexpr float upInAir = 3.5f, backInAir = 1.5f;  // as long as no wheel touches the ground
static constexpr float intoAir = .6f, ontoGround = 2;     // how fast it goes there and comes back, in a second

// A lorry or tanker before the player hides the road: from that far on, the nearer, the higher.
static constexpr float bigVehicleRange = 50, bigVehicleRise = 3;
static constexpr float bigVehicleLength = 15;  // until this end of it is passed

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

// One step: behind the car and a little above it, looking over its bonnet into the bend.
void CarCamera::FollowCar(float delta, bool resetting) {
  Follow follow = Tune(delta, resetting);
  AimBehind(follow);
  const float distance = FollowDistance(follow);
  Vector3 place = Candidate(distance, delta);
  RiseOverBigVehicles(place, delta);
  ObeyHeightNodes(place, delta);
  place += SubjectPlace().Up() * (_airbourneHeightAdd * upInAir);
  Ease(_easedViewModifierState.Height, _activeViewModifier.Height, 5 * delta);
  place.y += _easedViewModifierState.Height;
  const Vector3 target = LookTarget(follow);
  Slam(place, delta);
  Rig().SetPosition(place);
  TurnTo(target, delta);
  FollowFieldOfView(delta);
}

CarCamera::Follow CarCamera::Tune(float delta, bool resetting) {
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
  if (Handling().IsTouchingGround()) Ease(_airbourneHeightAdd, 0.f, ontoGround * delta);
  else Ease(_airbourneHeightAdd, 1.f, intoAir * delta);
  follow.angleOffsetHeight += _airbourneHeightAdd * .2f;
  float height = cameraSubject->vehicle->CarData->cameraHeightOffset * .23f;
  if (height > 0) height = std::max(height + _easedCameraHeightNodeValueShift * .5f, 0.f);
  follow.angleOffsetHeight = (follow.angleOffsetHeight + height) * _heightBySpeed.Evaluate(_subjectSpeedRatioEased);
  return follow;
}

// Where the car points; that of one which spins after a crash would whirl the view round.
static Vector3 NoseOf(const KovraEngine::DriftHandling& car) {
  return car.IsSpinningRound() ? car.VelocityNormal() : car.object->Transform()->Forward();
}

// The way from the car to the camera: against where the car points, smoother up and down than sideways.
void CarCamera::AimBehind(const Follow& follow) {
  const Vector3 nose = NoseOf(Handling());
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
      (Handling().IsBoostShown() ? 2 : .5f) * follow.delta);
  const float atRest = _easedViewModifierState.Distance + distanceAtRest;
  const float atSpeed = _easedViewModifierState.Distance + distanceAtSpeed;
  const float tall = cameraSubject->vehicle->CarData->cameraHeightOffset;
  const float wanted = atRest + tall * backForTall + (atSpeed - atRest) * _subjectSpeedRatio + _airbourneHeightAdd * backInAir +
      tall * backForTallToo;
  const float change = (wanted - _camDistCurrent) * (_camDistCurrent == 0 ? 1 : Timers::Frac10());
  _camDistCurrent += change > 0 ? change * (1 - Clamp01(_lurch.at)) : change;  // who is slower is farther, but not by a hit at once
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (Ref<KovraEngine::ScriptedSequence> sequence = race ? race->CurrentScriptedSequence() : nullptr)
    _camDistCurrent +=
        (sequence->gameplayCameraDistanceOverride - _camDistCurrent) * sequence->At(sequence->cameraDistanceAffectCurve, 0);
  return _camDistCurrent;
}

// Slow, it hangs flat behind the car's heading; the faster, the more it swings out behind the car's way.
Vector3 CarCamera::Candidate(float distance, float delta) {
  const Vector3 flat(_easedSubjectForward.x, 0, _easedSubjectForward.z);
  _lowSpeedRotation = Slerp(_lowSpeedRotation, engine::LookRotation(flat), 7 * delta);
  const Vector3 back = _lowSpeedRotation * -engine::Vector3Forward;
  const Vector3 low = Vector3(back.x, .2f, back.z) * distance, high = _easedCameraDirection * distance;
  const float slow = 1 - _subjectSpeedRatioEased, share = std::pow(_subjectSpeedRatioEased, slow * slow);
  return SubjectPlace().Position() + (_subjectSpeedRatioEased <= 0 ? low : Slerp(low, high, share));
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

// Up or down, but never into the ground.
static void Shift(Vector3& place, float shift) {
  constexpr float harmless = .5f, leastAboveGround = .25f;  // m
  const Vector3 above = place + engine::Vector3Up * harmless;
  place.y += shift;
  if (shift >= -harmless) return;
  if (engine::RaycastHit hit = engine::Physics::Raycast(
          above, -engine::Vector3Up, std::abs(shift) + 1, LayerMasks::EngineWall | LayerMasks::EngineGround))
    place.y = std::max(place.y, hit.point.y + leastAboveGround);
}

void CarCamera::ObeyHeightNodes(Vector3& place, float delta) {
  float& shift = _easedCameraHeightNodeValueShift;
  const Vector3 rig = Rig().Position(), car = SubjectPlace().Position();
  const float free = place.y;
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
  constexpr float quickest = 7;  // m/s: a car that lands there comes below them from one moment to the next
  _loweredByNodes = engine::MoveTowards(_loweredByNodes, free - place.y, quickest * delta);
  place.y = free - _loweredByNodes;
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

// The further a sliding car is seen from the side, the more of it there is; and its tail is nearer than its middle.
float CarCamera::HalfCarSeenFrom(Vector3 from) const {
  constexpr float halfWidth = 1, halfLength = 2.9f, usual = 2.7f;       // m; of the longest cars
  const float room = Kovra::DeviceScreen::IsLandscape() ? .36f : .12f;  // by its distance; wide, its flames are seen whole, too
  const Vector3 toCar = SubjectPlace().Position() - from, nose = SubjectPlace().Forward();
  const float turned = std::abs(Wrapped(std::atan2(nose.x, nose.z), std::atan2(toCar.x, toCar.z))),
              far = std::hypot(toCar.x, toCar.z);
  const float aside = halfWidth * std::cos(turned) + halfLength * std::sin(turned), tail = far - halfLength * std::cos(turned);
  return std::max(usual, far * (aside / std::max(tail, 1.f) + room));
}

float CarCamera::EdgeOfPicture() const {
  return std::tan(FieldOfView() / 2 * Deg2Rad) * Kovra::ScreenDimensions::Current().AspectRatio();
}

// In a long fast bend the rig lags behind the car and looks past it: upright, the car would leave the picture. So it would where a
// wreck flies aside.
Vector3 CarCamera::KeepCarInPicture(Vector3 from, Vector3 target, float halfCar) const {
  const Vector3 toCar = SubjectPlace().Position() - from, toTarget = target - from;
  const float aside = Wrapped(std::atan2(toCar.x, toCar.z), std::atan2(toTarget.x, toTarget.z));
  const float far = std::tan(std::min(std::abs(aside), 1.5f));
  constexpr float inside = .88f;  // share of the picture's half width, where all of it is to be seen
  const float most = std::max(inside * EdgeOfPicture() - halfCar / std::hypot(toCar.x, toCar.z), .05f), free = most / 2;
  if (far <= free) return target;
  const float kept = std::atan(free + (most - free) * std::tanh((far - free) / (most - free)));
  return from + engine::Euler(0, std::copysign(std::abs(aside) - kept, aside) / Deg2Rad, 0) * toTarget;
}

// As the view draws in after a boost's first blow, the camera comes after the car, which has leapt away from it.
void CarCamera::CatchUpInBoost() {
  constexpr float nearest = .15f, height = .8f;  // share of the way to it; m above the car's middle
  Transform& camera = *_renderCamera->object->Transform();
  const Vector3 car = SubjectPlace().Position() + Vector3(0, height, 0);
  camera.SetPosition(Lerp(camera.Position(), car, engine::SmoothStep(0, nearest, _drawnIn)));
}

// Whoever is at one's heels to one side is seen before he is past: the camera falls back until his nose is in the picture. Upright
// there is no room beside the car, so that it moves to his side, too.
void CarCamera::ShowPursuer(float delta) {
  const bool isWide = Kovra::DeviceScreen::IsLandscape();
  const float nearest = isWide ? 3 : -2;               // m behind the car's middle
  constexpr float close = 10, gone = 30;               // of them; in between it falls back ever faster
  constexpr float behind = 1.2f, beside = 2.4f;        // m aside: straight behind, he would hide the car
  const float back = 2.6f, aside = isWide ? 0 : 1.5f;  // m
  constexpr float slow = 30, brisk = 60;               // m/s: it is far back anyway as the race begins
  constexpr float comes = 2.5f, leaves = 1;            // shares in a second
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || !race->CarManager()) return;
  float shown = 0, side = 0;
  for (const Ref<KovraEngine::DriftCar>& rival : race->CarManager()->GetRivalCarsNonAlloc()) {
    if (!rival || rival == cameraSubject || rival->IsDead() || !rival->object->IsActive()) continue;
    const Vector3 off = SubjectPlace().InverseTransformPoint(rival->object->Transform()->Position());
    if (off.z > -nearest) continue;
    const float near = Clamp01((gone + off.z) / (gone - close));
    const float his = near * near * Clamp01((std::abs(off.x) - behind) / (beside - behind));
    if (his > shown) side = std::copysign(1.f, off.x);
    shown = std::max(shown, his);
  }
  shown *= Clamp01((Handling().VelocityMagnitude() - slow) / (brisk - slow)) * (1 - BoostShown());  // that shows him anyway
  const float rate = (shown > _pursuerShown ? comes : leaves) * delta;
  Ease(_pursuerShown, shown, rate);
  Ease(_pursuerSide, shown * side, rate);
  Transform& camera = *_renderCamera->object->Transform();
  const Vector3 away = camera.Position() - SubjectPlace().Position(), right = camera.Right();
  camera.SetPosition(camera.Position() + Normalized(Vector3(away.x, 0, away.z)) * (back * _pursuerShown) +
      Normalized(Vector3(right.x, 0, right.z)) * (aside * _pursuerSide));
}

// A hit takes speed from the car, and not from whoever looks on: the view runs up onto its boot, nods, and is pulled back. So it does
// when one brakes, by less.
void CarCamera::LurchInHit(float delta) {
  constexpr float rolls = 15;                 // m/s²: a car that only rolls, or slides, loses no more
  constexpr float weight = 1.8f, most = 34;   // of what was lost; m/s: more would be a cut
  constexpr float farthest = 2.8f, nods = 4;  // m; degrees for each of them
  constexpr float nearest = 4.8f;             // m from the car's middle, or its tail would leave the picture
  const float speed = Handling().VelocityMagnitude(), lost = std::exchange(_speedBefore, speed) - speed;
  if (delta <= 0) return;
  _lurch.speed += Clamp((lost - rolls * delta) * weight, 0, most) * Unsuppressed();
  _lurch.Swing(10, .55f, delta);
  Transform& camera = *_renderCamera->object->Transform();
  const Vector3 toCar = SubjectPlace().Position() - camera.Position();
  const float way = std::min(farthest * std::tanh(_lurch.at / farthest), std::max(std::hypot(toCar.x, toCar.z) - nearest, 0.f));
  camera.SetPosition(camera.Position() + Normalized(Vector3(toCar.x, 0, toCar.z)) * way);
  camera.Rotate({way * nods, 0, 0});
}

void CarCamera::Buffet(Vector3 from) {
  constexpr float slow = 30, quick = 85, hardest = 15;  // m/s; the last one of the view
  const float speed = Clamp01((Handling().VelocityMagnitude() - slow) / (quick - slow));
  _sway.speed = (Dot(from - SubjectPlace().Position(), Rig().Right()) > 0 ? -hardest : hardest) * speed * Unsuppressed();
}
void CarCamera::SwayInGust(float delta) {
  constexpr float rolls = 9, turns = 3;  // degrees for each metre
  _sway.Swing(13, .4f, delta);
  Transform& camera = *_renderCamera->object->Transform();
  camera.SetPosition(camera.Position() + camera.Right() * _sway.at);
  camera.Rotate({0, -turns * _sway.at, -rolls * _sway.at});
}

// The longer a slide is held, the further the view swings round the car, and the more of its side is seen. It turns less than that,
// and the car moves aside: the road ahead stays in the picture. The rig knows nothing of it, since steering leans on where that looks.
void CarCamera::SwingAroundSlide(float delta) {
  constexpr float slowest = 15;                            // m/s
  constexpr float begins = 6, full = 14;                   // degrees from the car's way to where its nose points
  constexpr float builds = .9f, ends = 1.8f, follows = 4;  // shares in a second
  const bool isWide = Kovra::DeviceScreen::IsLandscape();  // there is more room aside
  const float farthest = isWide ? 20 : 13;                 // degrees
  const float turnsAlong = isWide ? .35f : .6f;            // share of them
  const Vector3 way = Handling().velocity(), nose = NoseOf(Handling());
  const float slip = Wrapped(std::atan2(nose.x, nose.z), std::atan2(way.x, way.z)) * engine::Rad2Deg;
  const bool isSliding = Handling().IsTouchingGround() && engine::Magnitude(way) > slowest;
  const float depth = isSliding ? std::copysign(Clamp01((std::abs(slip) - begins) / (full - begins)), slip) : 0;
  const bool isDeeper = std::abs(depth) > std::abs(_slideHeld) && depth * _slideHeld >= 0;
  Ease(_slideHeld, depth, (isDeeper ? builds : ends) * delta);
  Ease(_swingAroundSlide, _slideHeld * farthest, follows * delta);

  Transform& camera = *_renderCamera->object->Transform();
  const Vector3 car = SubjectPlace().Position(), place = car + engine::Euler(0, -_swingAroundSlide, 0) * (camera.Position() - car);
  const Vector3 look = engine::Euler(0, -turnsAlong * _swingAroundSlide, 0) * camera.Forward();
  const float halfCar = HalfCarSeenFrom(place), far = std::hypot(place.x - car.x, place.z - car.z);
  const Vector3 kept = KeepCarInPicture(place, place + look, halfCar) - place;
  const float turn = Wrapped(std::atan2(kept.x, kept.z), std::atan2(camera.Forward().x, camera.Forward().z));
  // Upright, its near tail would leave the picture, though there is room before its nose.
  const float tail = Clamp(halfCar / far - EdgeOfPicture() + .05f, 0, .2f) * _slideHeld;
  camera.SetPositionAndRotation(place, engine::Euler(0, (turn - tail) * engine::Rad2Deg, 0) * camera.Rotation());
}

// On a fast straight hardly anything moves but the road: the nearer the eye is to it, the faster it rushes by.
void CarCamera::CrouchAtSpeed(float delta) {
  constexpr float lower = .7f;                 // m
  constexpr float brisk = 65, quickest = 100;  // m/s
  constexpr float sinks = 1.2f, rises = 2.5f;  // shares in a second
  const float speed = engine::SmoothStep(0, 1, (PaceShown() - brisk) / (quickest - brisk));
  const bool isStraight = Kovra::DeviceScreen::IsLandscape() && Handling().IsTouchingGround();
  const float wanted = isStraight ? speed * (1 - Clamp01(2 * std::abs(_slideHeld))) * (1 - BoostShown()) : 0;
  Ease(_crouched, wanted, (wanted > _crouched ? sinks : rises) * delta);
  Transform& camera = *_renderCamera->object->Transform();
  camera.SetPosition(camera.Position() - engine::Vector3Up * (lower * _crouched));
}

// The rig climbs and looks onto the roof of a car that flies. This view is late instead: the car rises before the sky, hangs there, and
// drops towards a road that comes up.
void CarCamera::StayLowInLeap(float delta) {
  constexpr float steepest = 7;                // degrees that it looks down
  constexpr float late = .3f;                  // s
  constexpr float below = 2.8f, above = 1.8f;  // m, at most
  constexpr float takesOff = 7, lands = 7;     // shares in a second
  constexpr float nearer = .2f;                // share of the way to the car
  constexpr float slowest = 15;                // m/s: who is set down on the road only drops
  const bool flies = !Handling().IsTouchingGround() && Handling().VelocityMagnitude() > slowest;
  _inLeap = engine::MoveTowards(_inLeap, float(flies), (flies ? 2 : 3) * delta);
  Ease(_leftInLeap, flies ? Clamp(Handling().velocity().y * late, -above, below) : 0, (flies ? takesOff : lands) * delta);
  Transform& camera = *_renderCamera->object->Transform();
  const float down = std::asin(Clamp(-camera.Forward().y, -1, 1)) * engine::Rad2Deg;
  const float share = engine::SmoothStep(0, 1, _inLeap);
  const Vector3 car = SubjectPlace().Position(), aside = Normalized(Vector3(camera.Right().x, 0, camera.Right().z));
  const engine::Quaternion up = engine::AngleAxis(std::min(steepest - down, 0.f) * share, aside);
  camera.SetPositionAndRotation(
      car + up * (camera.Position() - car) * (1 - nearer * share) - engine::Vector3Up * _leftInLeap, up * camera.Rotation());
}

// Upright, half of the picture would be sky: seen from further up and back there is more road in it, and whoever drives beside one.
void CarCamera::RiseUpright() {
  constexpr float up = 12, straight = 1.2f, sliding = 1.5f;  // degrees round the car; shares of the way to it
  if (Kovra::DeviceScreen::IsLandscape()) return;
  const float back = Lerp(straight, sliding, std::abs(_slideHeld));  // it is seen from the side then
  Transform& camera = *_renderCamera->object->Transform();
  const Vector3 car = SubjectPlace().Position(), aside = Normalized(Vector3(camera.Right().x, 0, camera.Right().z));
  const engine::Quaternion round = engine::AngleAxis(up, aside);
  camera.SetPositionAndRotation(car + round * (camera.Position() - car) * back, round * camera.Rotation());
}

// Above a car that flies close to a roof it would be among the ribs and lamps there: it goes down round the car, which stays in sight.
void CarCamera::StayBelowRoof(float delta) {
  constexpr float most = .4f, sees = 15;  // share of the room above the car; m
  constexpr float quickest = 12;          // m/s
  const Vector3 car = SubjectPlace().Position();
  const engine::RaycastHit roof = CarCameraAntiClipSolver::FirstWall(car, engine::Vector3Up, sees, LayerMasks::Default);
  Transform& camera = *_renderCamera->object->Transform();
  const Vector3 away = camera.Position() - car;
  const float over = roof ? std::max(away.y - most * roof.distance, 0.f) * engine::SmoothStep(0, 1, _inLeap) : 0;
  _belowRoof = engine::MoveTowards(_belowRoof, over, quickest * delta);
  if (_belowRoof <= 0) return;
  const float far = std::max(engine::Magnitude(away), 1.f), up = std::asin(Clamp(away.y / far, -1, 1));
  const float down = up - std::asin(Clamp((away.y - _belowRoof) / far, -1, 1));
  const engine::Quaternion round =
      engine::AngleAxis(-down * engine::Rad2Deg, Normalized(Vector3(camera.Right().x, 0, camera.Right().z)));
  camera.SetPositionAndRotation(car + round * away, round * camera.Rotation());
}

// Upright, a bend soon leads out of the picture: the view goes round the car, to the outside of the bend, until both fit in. Then it
// turns after the road, as far as the car leaves room.
void CarCamera::LookIntoBend(float delta) {
  constexpr float near = 20, soon = 1.1f;             // m; s
  constexpr float inside = .55f;                      // share of half the picture's width
  constexpr float farthestRound = 40, farthest = 22;  // degrees
  constexpr float follows = 3;                        // shares in a second
  if (Kovra::DeviceScreen::IsLandscape()) {
    _goneRoundInBend = _lookedIntoBend = 0;
    return;
  }
  KovraEngine::AISteering::AheadPointData there;
  const bool isKnown = Handling().IsTouchingGround() && cameraSubject->Navigator() &&
      cameraSubject->Navigator()->TryFindPointAheadOnSteeringPath(near + soon * Handling().VelocityMagnitude(), there);
  const auto yaw = [](Vector3 way) { return std::atan2(way.x, way.z); };
  const auto beyond = [&](Vector3 from, Vector3 look, float seen, float most) {  // degrees that the road is farther aside
    const float aside = isKnown ? Wrapped(yaw(there.Position - from), yaw(look)) : 0;
    return std::copysign(Clamp((std::abs(aside) - seen) * engine::Rad2Deg, 0, most), aside);
  };
  Transform& camera = *_renderCamera->object->Transform();
  const Vector3 car = SubjectPlace().Position(), toCar = car - camera.Position();
  Ease(_goneRoundInBend, beyond(car, toCar, .75f * std::atan(EdgeOfPicture()), farthestRound), follows * delta);
  const engine::Quaternion round = engine::Euler(0, _goneRoundInBend, 0);
  const Vector3 from = car - round * toCar, look = round * camera.Forward();
  Ease(_lookedIntoBend, beyond(from, look, std::atan(inside * EdgeOfPicture()), farthest), follows * delta);
  constexpr float halfCar = 2.8f;  // m
  const Vector3 kept = KeepCarInPicture(from, from + engine::Euler(0, _lookedIntoBend, 0) * look, halfCar) - from;
  camera.SetPositionAndRotation(
      from, engine::Euler(0, Wrapped(yaw(kept), yaw(look)) * engine::Rad2Deg, 0) * round * camera.Rotation());
}

// Towards its target, and with a little of how the car leans. Steering leans on where the rig looks, which must not hang on how the
// device is held: the car is kept in the picture below, by the rendering camera.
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
