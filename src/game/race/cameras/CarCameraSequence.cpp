#include "core/Layers.h"
#include "core/Timers.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/physics/RigidBody.h"
#include "engine/render/Camera.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cameras/CarCameraAntiClipSolver.h"
#include "game/race/cameras/SceneryOutline.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/setpieces/TankTurrets.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/DriftCar.h"
#include "toolkit/framework/DeviceScreen.h"

using engine::Angle, engine::Clamp01, engine::Lerp, engine::Quaternion, engine::Slerp, engine::Transform, engine::Vector3;
using KovraEngine::ScriptedSequence;

// Moves the rendering camera as the sequence specifies. The rig continues to follow the car.
void CarCamera::RunScriptedSequenceOnCamera(ScriptedSequence& sequence) {
  _updateScriptedSeqFrame = false;
  if (sequence.usePositionRelativeToCar) sequence.object->Transform()->SetPosition(SubjectPlace().Position());
  SequenceFieldOfView(sequence);
  SequencePosition(sequence);
  SequenceRotation(sequence);
  const Vector3 offset = Lerp(sequence.cameraOffsetPositionA, sequence.cameraOffsetPositionB, sequence.SequenceP());
  Transform& camera = *_renderCamera->object->Transform();
  camera.SetPosition(camera.Position() + offset * sequence.PositionOffsetPercentage());
  AimBelowDriverNames();
}

void CarCamera::AimBelowDriverNames() {
  // Time in s, and share of the distance to the lower edge of the picture. After a crash, a tip or a dialogue leaves only a narrow
  // gap below the drivers' names.
  constexpr float time = .8f, below = .08f;
  _belowNamesShare = engine::MoveTowards(_belowNamesShare, isBetweenResults ? 1 : 0, Timers::UIDT() / time);
  const float high = std::tan(_renderCamera->fieldOfView / 2 * engine::Deg2Rad) * engine::SmoothStep(0, 1, _belowNamesShare);
  Transform& camera = *_renderCamera->object->Transform();
  camera.SetRotation(camera.Rotation() * engine::Euler({-std::atan(below * high) * engine::Rad2Deg, 0, 0}));
}

void CarCamera::SequenceFieldOfView(ScriptedSequence& sequence) {
  const auto& lerp = sequence.cameraFOVLerp;
  if (!lerp.Enabled) {
    const float share =
        sequence.FOVTransform ? sequence.FOVTransform->LocalPosition().y : sequence.At(sequence.cameraFOVHijackCurve, 0);
    return SetFieldOfView(FieldOfView() + share * (sequence.cameraFOVAdjust - FieldOfView()));
  }
  if (!FixFOVJitter && FixFOV) return SetRoundedFieldOfView(Lerp(lerp.Start, lerp.End, lerp.Curve.Evaluate(sequence.SequenceP())));
  const float field = ComputeFinalFOV(_finalFOV, Timers::GameDT());
  SetFieldOfView(FixFOVJitter ? engine::Clamp(std::nearbyint(field * 10000) / 10000, 10, 107) : field);
}

static Vector3 LookPoint(const ScriptedSequence& sequence) {
  constexpr float above = 1.6f;  // m; wrecks fly up, and the lower half of an upright picture would show only the road
  const bool isWreck = sequence.isBesideTarget && !Kovra::DeviceScreen::IsLandscape();
  return sequence.customLookTarget->Position() + sequence.LookOffset * sequence.At(sequence.LookOffsetCurve, 0) +
      engine::Vector3Up * (isWreck ? above : 0);
}

static Vector3 LimitSideDistance(Vector3 line, Vector3 place, float reach) {
  const Vector3 aside = (place - line) * Vector3(1, 0, 1);
  const float far = engine::Magnitude(aside);
  return far > reach ? place - aside * (1 - reach / far) : place;
}

// Limits the place to the free space above the road: between trees and walls, above the traffic, below signs and bridges.
static Vector3 WithinRoad(Vector3 line, Vector3 place) {
  constexpr float reach = 5, minHeight = 3.4f, maxHeight = 4.6f;  // m from the driving line
  place.y = engine::Clamp(place.y, line.y + minHeight, line.y + maxHeight);
  return LimitSideDistance(line, place, reach);
}

// Moves the place above the road. If it is then too close to the car, it moves along the road to the side where it was before: from
// above a car at the roadside, the camera would see nothing else.
static Vector3 OverRoad(const KovraEngine::DriftCar& car, Vector3 place, Vector3 before) {
  constexpr float minDistance = 10;  // m, horizontally
  const auto node = car.Navigator() ? car.Navigator()->NearestNode() : nullptr;
  if (!node) return place;
  place = WithinRoad(node->NearestOnLine(place), place);
  const Vector3 level(1, 0, 1), from = (place - car.object->Transform()->Position()) * level,
                                step = node->segmentNormalForward * minDistance;
  const Vector3 along = engine::Normalized((node->NearestOnLine(place + step) - node->NearestOnLine(place - step)) * level);
  const float ahead = engine::Dot(from, along), missing = minDistance * minDistance - engine::SqrMagnitude(from);
  if (missing <= 0) return place;
  const float side = engine::Dot(before == engine::Vector3Zero ? from : before, along);
  place += along * (std::copysign(std::sqrt(ahead * ahead + missing), side) - ahead);
  return WithinRoad(node->NearestOnLine(place), place);
}

Vector3 CarCamera::WreckCameraPosition(const WreckView& view, Vector3 place) const {
  constexpr float distanceShare = .5f;  // share of the distance; towers and rocks stand close to the road
  const Vector3 car = SubjectPlace().Position(), way = engine::AngleAxis(view.turn, engine::Vector3Up) * (place - car);
  return view.isOverRoad ? OverRoad(*cameraSubject, car + way, view.fromCar) : car + way * distanceShare;
}

// True if a standing car hides the wreck. Moving cars don't count, since they are soon out of the way.
static bool IsCarStandingBetween(Vector3 from, Vector3 wreck) {
  constexpr int others = LayerMasks::EngineCivilian | LayerMasks::EngineRivalCar;
  constexpr float slow = 2;  // m/s
  const engine::RaycastHit hit = engine::Physics::Linecast(from, wreck, others, engine::Triggers::Ignore);
  return hit && hit.collider->Body() && engine::Magnitude(hit.collider->Body()->Velocity()) < slow;
}

// Chooses another camera position when a rock, a parked van or a tunnel roof hides the wreck for a while.
void CarCamera::KeepWreckInSight(const ScriptedSequence& sequence) {
  constexpr float patience = .5f, minDistance = 6;  // s, m
  constexpr int land = LayerMasks::EngineGround | LayerMasks::IgnoreRaycasts | LayerMasks::Default;
  const Vector3 car = SubjectPlace().Position() + engine::Vector3Up * .7f;
  const auto isSeenFrom = [&](Vector3 place) {
    return SceneryOutline::IsInSight(place, car, land) && !IsCarStandingBetween(place, car);
  };
  _wreckView.hiddenTime = isSeenFrom(_renderCamera->object->Transform()->Position()) ? 0 : _wreckView.hiddenTime + Timers::UIDT();
  if (_wreckView.hiddenTime < patience) return;
  _wreckView.hiddenTime = 0;  // if no position is free, the search is repeated after the same time
  for (const bool isOverRoad : {true, false})
    for (const float turn : {60, -60, 120, -120, 180, 0}) {
      const WreckView view{_wreckView.turn + turn, isOverRoad};
      const Vector3 place = WreckCameraPosition(view, sequence.PositionCurrent());
      if (engine::Distance(place, car) < minDistance || !isSeenFrom(place)) continue;
      _wreckView = view;
      return;
    }
}

static constexpr float maxRiseSpeed = 7;  // m/s, independent of slow motion

// Returns by how many metres the camera must rise so that the car doesn't pass through it; the height grows as the car gets nearer.
// Above a lorry that stands on its nose the camera would look straight down: such a car isn't avoided, but hidden (FlyingThrough).
static float RiseOver(const KovraEngine::DriftCar& car, Vector3 place) {
  constexpr float above = .8f, turret = 1.3f, maxHeight = 3;  // m
  const engine::Bounds hull = car.vehicle->MeshCollider->WorldBounds();
  if (hull.Min().y > place.y + above) return 0;  // the car flies above the camera
  const Vector3 off = glm::abs(place - hull.center) - hull.extents;
  const float rise = hull.Max().y + above - place.y - std::hypot(std::max(off.x, 0.f), std::max(off.z, 0.f));
  if (rise > maxHeight) return 0;
  const bool isTank = rise > -turret && car.vehicle->object->Get<KovraEngine::TankTurretBase>(engine::Reach::Below);
  return isTank ? rise + turret : rise;
}

void CarCamera::RiseOverOthers() {
  constexpr float cut = 2;  // m of camera movement per frame; after a cut, the camera starts at its intended height
  const engine::Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || !race->CarManager()) return;
  Transform& camera = *_renderCamera->object->Transform();
  const Vector3 fromCar = camera.Position() - SubjectPlace().Position();
  if (engine::Distance(std::exchange(_lastFromCar, fromCar), fromCar) > cut) _risenOverOthers = 0;
  const engine::Ref<ScriptedSequence> sequence = race->CurrentScriptedSequence();
  float rise = 0;
  for (const auto& car : race->CarManager()->GetAllCarsNonAlloc()) {
    if (!car || car == cameraSubject || !car->object->IsActive() || !car->vehicle || !car->vehicle->MeshCollider) continue;
    rise = std::max(rise, RiseOver(*car, camera.Position()));
  }
  _risenOverOthers = engine::MoveTowards(_risenOverOthers, rise, maxRiseSpeed * Timers::UIDT());
  camera.SetPosition(camera.Position() + engine::Vector3Up * _risenOverOthers);
  if (sequence && !sequence->keepsCarInPicture) return;
  const Vector3 toCar = SubjectPlace().Position() - camera.Position();  // otherwise the car would sink out of the picture
  camera.SetRotation(engine::LookRotation(toCar) * engine::Inverse(engine::LookRotation(-fromCar)) * camera.Rotation());
}

static Vector3 Flat(Vector3 way) { return way * Vector3(1, 0, 1); }

// Returns a position in line with both cars and in front of them.
Vector3 CarCamera::PositionBeforeBothCars(const ScriptedSequence& sequence) {
  constexpr float sideBySide = 4;                                          // m
  const Vector3 onwards = engine::Normalized(Flat(_easedSubjectForward));  // smoothed, since either car may spin
  const Vector3 lead = Flat(sequence.customLookTarget->Position() - SubjectPlace().Position());
  const float ahead = engine::Dot(lead, onwards);
  const Vector3 way = engine::Normalized(onwards * sideBySide + lead * engine::Clamp(ahead / sideBySide, -1, 1));
  const Vector3 off = Lerp(sequence.cameraDeviationPositionA, sequence.cameraDeviationPositionB, sequence.SequenceP());
  if (sequence.CurrentTime() <= 0) _isTargetBehind = ahead < 0;
  Transform& first = _isTargetBehind ? SubjectPlace() : *sequence.customLookTarget;
  const Vector3 place = first.Position() + way * off.z + engine::Vector3Up * off.y + engine::Cross(engine::Vector3Up, way) * off.x;
  return WhereRoomIs(sequence, first, place);
}

// Returns the size of the wreck compared with a car. At the usual distance a lorry would show nothing but its bonnet.
static float SizeFactor(const Transform& wreck) {
  constexpr float halfLength = 2.5f, halfHeight = .8f, most = 2;  // m, of a car
  const auto car = wreck.object->Get<KovraEngine::DriftCar>(engine::Reach::Above);
  if (!car || !car->vehicle || !car->vehicle->MeshCollider || !car->vehicle->MeshCollider->Mesh()) return 1;
  const Vector3 half = car->vehicle->MeshCollider->Mesh()->bounds.extents;
  return engine::Clamp(std::max(half.z / halfLength, half.y / halfHeight), 1, most);
}

// Returns a position beside the target. If a wreck is thrown high, the camera rises just far enough to see more than its
// underside. The camera stays above the road, since signs and trunks beside it would fill the picture.
Vector3 CarCamera::PositionBesideTarget(const ScriptedSequence& sequence) {
  constexpr float heightShare = .6f;       // share of the target's height
  constexpr float maxSideDistance = 6.5f;  // m from the driving line
  Transform& target = *sequence.customLookTarget;
  const Vector3 off =
      Lerp(sequence.cameraDeviationPositionA, sequence.cameraDeviationPositionB, sequence.SequenceP()) * SizeFactor(target);
  const Vector3 onwards = engine::Normalized(Flat(_easedSubjectForward));
  Vector3 place = target.Position() + onwards * off.z + engine::Cross(engine::Vector3Up, onwards) * off.x;
  if (const auto node = cameraSubject->Navigator() ? cameraSubject->Navigator()->NearestNode() : nullptr)
    place = LimitSideDistance(node->NearestOnLine(place), place, maxSideDistance);
  const auto level = GameEngine::Instance()->Level();
  const float ground = (level ? level->getGroundHeightAt(place, off.y) : std::nullopt).value_or(target.Position().y);
  place.y = std::max(ground + off.y, Lerp(ground, target.Position().y, heightShare));
  return WhereRoomIs(sequence, target, place);
}

// Returns a free position around the car with a good view. At the given position, a wall might push the camera so close that half
// of the car is cut off, or another car might hide it. The short shot of a wreck keeps its side unless a wall is in the way.
Vector3 CarCamera::WhereRoomIs(const ScriptedSequence& sequence, Transform& car, Vector3 place) {
  constexpr float room = 1, step = 5, time = .25f;  // m; degrees; s
  const Vector3 way = place - car.Position();
  const auto turned = [&](float by) { return car.Position() + engine::AngleAxis(by, engine::Vector3Up) * way; };
  mAntiClipSolver->SetSubjectTransform(&car);
  const bool isCut = sequence.CurrentTime() <= 0, stays = sequence.isBesideTarget && !isCut;
  const bool looksOn = sequence.customLookTarget && sequence.goesRoundCar && !sequence.lookAtPlayer;
  const float maxAngle = looksOn ? 60 : 180;  // degrees; otherwise the camera would look sideways or back
  float best = _detourAngle, least = engine::Infinity;
  for (float far = 0; far <= maxAngle && (stays || far < least); far += step)
    for (const float by : {far, -far}) {
      float cost = std::abs(by - _detourAngle) + (stays ? 0 : far);
      if (cost >= least || !mAntiClipSolver->IsFree(turned(by), room)) continue;
      if (!stays) cost += ObstructionCost(turned(by), car);
      if (cost >= least) continue;
      least = cost;
      best = by;
    }
  if (isCut) _detourSpeed = 0;
  _detourAngle = isCut ? best : engine::SmoothDamp(_detourAngle, best, _detourSpeed, time, Timers::UIDT());
  return turned(_detourAngle);
}

// Returns a cost in degrees for cars that stand, or will soon stand, beside the camera or between the camera and the seen car.
float CarCamera::ObstructionCost(Vector3 place, const Transform& seen) const {
  struct Sample {
    float share, near, worth;  // share of the way to the seen car; m; degrees
  };
  constexpr std::array samples{Sample{0, 2.5f, 120}, Sample{.25f, 1.3f, 90}, Sample{.5f, 1.3f, 60}, Sample{.7f, 1.3f, 30}};
  constexpr float above = .3f;                                // m
  constexpr std::array lookAheadTimes{0.f, .15f, .3f, .45f};  // s
  const engine::Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || !race->CarManager()) return 0;
  const auto pace = [](engine::SceneObject& car) {
    const engine::Ref<engine::RigidBody> body = car.Get<engine::RigidBody>();
    return body ? body->Velocity() : engine::Vector3Zero;
  };
  float worth = 0;
  for (const engine::Ref<KovraEngine::DriftCar>& car : race->CarManager()->GetAllCarsNonAlloc()) {
    if (!car || car->object == seen.object || !car->object->IsActive() || !car->vehicle || !car->vehicle->MeshCollider) continue;
    const engine::Bounds hull = car->vehicle->MeshCollider->WorldBounds();
    const Vector3 passes = pace(*car->object) - pace(*seen.object);
    for (const auto& [share, near, degrees] : samples) {
      const Vector3 at = Lerp(place, seen.Position() + engine::Vector3Up * .7f, share);
      if (at.y < hull.Max().y + above && std::ranges::any_of(lookAheadTimes, [&](float time) {
            return engine::Magnitude(Flat(glm::max(glm::abs(at - hull.center - passes * time) - hull.extents, 0.f))) < near;
          }))
        worth += degrees;
    }
  }
  return worth;
}

void CarCamera::SequencePosition(ScriptedSequence& sequence) {
  const float share = sequence.PositionOffsetPercentage();
  if (share <= 0) return;
  Transform& camera = *_renderCamera->object->Transform();
  if (!sequence.SetCameraBehindPlayerForCustomLookTarget || !sequence.customLookTarget) {
    Vector3 to = sequence.PositionCurrent();
    if (sequence.staysOverRoad) {
      to = WreckCameraPosition(_wreckView, to);
      _wreckView.fromCar = to - SubjectPlace().Position();
    }
    if (sequence.isBeforeBoth) return camera.SetPosition(PositionBeforeBothCars(sequence));
    if (sequence.isBesideTarget && sequence.customLookTarget)
      return camera.SetPosition(Lerp(camera.Position(), PositionBesideTarget(sequence), share));
    if (!sequence.goesRoundCar) return camera.SetPosition(Lerp(camera.Position(), to, share));
    const Vector3 car = SubjectPlace().Position();
    to = WhereRoomIs(sequence, SubjectPlace(), to);
    return camera.SetPosition(car + Slerp(camera.Position() - car, to - car, share));
  }
  const Quaternion before = camera.Rotation(), there = engine::LookRotation(LookPoint(sequence) - camera.Position());
  const Vector3 car = SubjectPlace().Position();
  Vector3 behind = car - there * engine::Vector3Forward * sequence.CameraDistanceBehindPlayer;
  behind.y = car.y + 1.75f;
  camera.SetPosition(Lerp(camera.Position(), behind, share) + sequence.cameraDeviationPositionA * share);
  camera.SetRotation(engine::RotateTowards(before, there, Angle(before, there) * sequence.RotationOffsetPercentage()));
}

void CarCamera::SequenceRotation(ScriptedSequence& sequence) {
  Transform& camera = *_renderCamera->object->Transform();
  const float share = sequence.RotationOffsetPercentage();
  if (share > 0) {
    const Quaternion before = camera.Rotation();
    Quaternion to = sequence.RotationCurrent();
    if (sequence.customLookTarget && !sequence.lookAtPlayer) {
      const Vector3 from = camera.Position(), there = LookPoint(sequence);
      const Vector3 way = (sequence.keepsCarInPicture ? KeepCarInPicture(from, there) : there) - from;
      to = Lerp(before, engine::LookRotation(way), sequence.At(sequence.customLookAtCurve, 0));
    }
    camera.SetRotation(Lerp(before, to, share));
  }
  if (sequence.restrictAngleDeviation) {
    const float angle = Angle(Rig().Rotation(), camera.Rotation()), half = sequence.maxDegreesDeviation * .5f;
    const float back = half > 0 ? Clamp01((angle - half) / half) : 1;
    camera.SetPosition(Slerp(camera.Position(), Rig().Position(), back));
    camera.SetRotation(Slerp(camera.Rotation(), Rig().Rotation(), back));
  }
  if (sequence.usePlayerRotation) camera.SetRotation(SubjectPlace().Rotation());
  if (!sequence.lookAtPlayer) return;
  Quaternion to = engine::LookRotation(SubjectPlace().Position() - camera.Position());
  if (sequence.applyRotationDeviationToLookAt) to = to * sequence.RotationCurrent();
  camera.SetRotation(Lerp(camera.Rotation(), to, share));
}

// If a wall has moved the camera close to the car that it looks at, the camera rises above the car and keeps looking at it.
void CarCamera::KeepAim(const ScriptedSequence& sequence, Vector3 before) {
  constexpr float least = 3.5f;  // m
  const bool atPlayer = sequence.lookAtPlayer;
  Transform& camera = *_renderCamera->object->Transform();
  if (!atPlayer && !sequence.customLookTarget) return;
  const Vector3 target = atPlayer ? SubjectPlace().Position() : LookPoint(sequence), away = camera.Position() - target;
  const bool isMoved = before != camera.Position();
  const float high = isMoved ? std::sqrt(std::max(least * least - away.x * away.x - away.z * away.z, 0.f)) : 0;
  _risenOverAim = engine::MoveTowards(_risenOverAim, high > 0 ? std::max(high - away.y, 0.f) : 0, maxRiseSpeed * Timers::UIDT());
  if (!isMoved && _risenOverAim <= 0) return;
  const float share = Clamp01(sequence.RotationOffsetPercentage() * (atPlayer ? 1 : sequence.At(sequence.customLookAtCurve, 0)));
  camera.SetPosition(camera.Position() + engine::Vector3Up * (_risenOverAim * share));
  const Quaternion turn = engine::LookRotation(target - camera.Position()) * engine::Inverse(engine::LookRotation(target - before));
  camera.SetRotation(Slerp(camera.Rotation(), turn * camera.Rotation(), share));
}
