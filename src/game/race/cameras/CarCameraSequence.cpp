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
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/DriftCar.h"
#include "toolkit/framework/DeviceScreen.h"

using engine::Angle, engine::Clamp01, engine::Lerp, engine::Quaternion, engine::Slerp, engine::Transform, engine::Vector3;
using KovraEngine::ScriptedSequence;

// The rig goes on following; the running sequence moves the rendering camera away from it.
void CarCamera::RunScriptedSequenceOnCamera(ScriptedSequence& sequence) {
  _updateScriptedSeqFrame = false;
  if (sequence.usePositionRelativeToCar) sequence.object->Transform()->SetPosition(SubjectPlace().Position());
  SequenceFieldOfView(sequence);
  SequencePosition(sequence);
  SequenceRotation(sequence);
  const Vector3 offset = Lerp(sequence.cameraOffsetPositionA, sequence.cameraOffsetPositionB, sequence.SequenceP());
  Transform& camera = *_renderCamera->object->Transform();
  camera.SetPosition(camera.Position() + offset * sequence.PositionOffsetPercentage());
  LookBetweenResults();
}

void CarCamera::LookBetweenResults() {
  // s; share of the way to the lower edge: whoever is wrecked gets a tip or is spoken to, which leaves a narrow gap below the drivers
  constexpr float time = .8f, below = .08f;
  _lookedBetween = engine::MoveTowards(_lookedBetween, isBetweenResults ? 1 : 0, Timers::UIDT() / time);
  const float high = std::tan(_renderCamera->fieldOfView / 2 * engine::Deg2Rad) * engine::SmoothStep(0, 1, _lookedBetween);
  Transform& camera = *_renderCamera->object->Transform();
  camera.SetRotation(camera.Rotation() * engine::Euler({-std::atan(below * high) * engine::Rad2Deg, 0, 0}));
}

// A wreck that lies far off is brought nearer by the lens: the share of its usual field of view.
float CarCamera::Nearer(const ScriptedSequence& sequence) const {
  constexpr float near = 18, least = .68f;  // m
  if (!sequence.wreck) return 1;
  const float far = engine::Distance(sequence.wreck->Position(), SubjectPlace().Position() + _lastFromCar);
  return engine::Clamp(near / std::max(far, 1.f), least, 1);
}

void CarCamera::SequenceFieldOfView(ScriptedSequence& sequence) {
  const auto& lerp = sequence.cameraFOVLerp;
  if (!lerp.Enabled) {
    const float share =
        sequence.FOVTransform ? sequence.FOVTransform->LocalPosition().y : sequence.At(sequence.cameraFOVHijackCurve, 0);
    return SetFieldOfView(FieldOfView() + share * (sequence.cameraFOVAdjust * Nearer(sequence) - FieldOfView()));
  }
  if (!FixFOVJitter && FixFOV) return SetRoundedFieldOfView(Lerp(lerp.Start, lerp.End, lerp.Curve.Evaluate(sequence.SequenceP())));
  const float field = ComputeFinalFOV(_finalFOV, Timers::GameDT());
  SetFieldOfView(FixFOVJitter ? engine::Clamp(std::nearbyint(field * 10000) / 10000, 10, 107) : field);
}

static Vector3 LookPoint(const ScriptedSequence& sequence) {
  return sequence.customLookTarget->Position() + sequence.LookOffset * sequence.At(sequence.LookOffsetCurve, 0);
}

// Between trees and walls, above the traffic, and below signs and bridges.
static Vector3 WithinRoad(Vector3 line, Vector3 place) {
  constexpr float reach = 5, lowest = 3.4f, highest = 4.6f;  // m from the driving line
  place.y = engine::Clamp(place.y, line.y + lowest, line.y + highest);
  const Vector3 aside = (place - line) * Vector3(1, 0, 1);
  const float far = engine::Magnitude(aside);
  return far > reach ? place - aside * (1 - reach / far) : place;
}

// What it lacks aside it has along the road, on the side where it was: above a car at the edge it would see nothing else.
static Vector3 OverRoad(const KovraEngine::DriftCar& car, Vector3 place, Vector3 before) {
  constexpr float nearest = 10;  // m, seen from above
  const auto node = car.Navigator() ? car.Navigator()->NearestNode() : nullptr;
  if (!node) return place;
  place = WithinRoad(node->NearestOnLine(place), place);
  const Vector3 level(1, 0, 1), from = (place - car.object->Transform()->Position()) * level,
                                step = node->segmentNormalForward * nearest;
  const Vector3 along = engine::Normalized((node->NearestOnLine(place + step) - node->NearestOnLine(place - step)) * level);
  const float ahead = engine::Dot(from, along), missing = nearest * nearest - engine::SqrMagnitude(from);
  if (missing <= 0) return place;
  const float side = engine::Dot(before == engine::Vector3Zero ? from : before, along);
  place += along * (std::copysign(std::sqrt(ahead * ahead + missing), side) - ahead);
  return WithinRoad(node->NearestOnLine(place), place);
}

Vector3 CarCamera::SeenFrom(const WreckView& view, Vector3 place) const {
  constexpr float beyondRoad = .5f;  // as far away: towers and rocks stand close there
  const Vector3 car = SubjectPlace().Position(), way = engine::AngleAxis(view.turn, engine::Vector3Up) * (place - car);
  return view.isOverRoad ? OverRoad(*cameraSubject, car + way, view.fromCar) : car + way * beyondRoad;
}

// Whoever drives or tumbles past is soon gone.
static bool IsCarStandingBetween(Vector3 from, Vector3 wreck) {
  constexpr int others = LayerMasks::EngineCivilian | LayerMasks::EngineRivalCar;
  constexpr float slow = 2;  // m/s
  const engine::RaycastHit hit = engine::Physics::Linecast(from, wreck, others, engine::Triggers::Ignore);
  return hit && hit.collider->Body() && engine::Magnitude(hit.collider->Body()->Velocity()) < slow;
}

// Whoever lies behind a rock or a parked van, or on the roof of a tunnel, is soon seen from another side.
void CarCamera::KeepWreckInSight(const ScriptedSequence& sequence) {
  constexpr float patience = .5f, nearest = 6;  // s, m
  constexpr int land = LayerMasks::EngineGround | LayerMasks::IgnoreRaycasts | LayerMasks::Default;
  const Vector3 car = SubjectPlace().Position() + engine::Vector3Up * .7f;
  const auto isSeenFrom = [&](Vector3 place) {
    return SceneryOutline::IsInSight(place, car, land) && !IsCarStandingBetween(place, car);
  };
  _wreckView.hiddenTime = isSeenFrom(_renderCamera->object->Transform()->Position()) ? 0 : _wreckView.hiddenTime + Timers::UIDT();
  if (_wreckView.hiddenTime < patience) return;
  _wreckView.hiddenTime = 0;  // where no side is free, it looks again a moment later
  for (const bool isOverRoad : {true, false})
    for (const float turn : {60, -60, 120, -120, 180, 0}) {
      const WreckView view{_wreckView.turn + turn, isOverRoad};
      const Vector3 place = SeenFrom(view, sequence.PositionCurrent());
      if (engine::Distance(place, car) < nearest || !isSeenFrom(place)) continue;
      _wreckView = view;
      return;
    }
}

static constexpr float quickestRise = 7;  // m/s, also while time is slow

// m that a camera has to rise so that this car neither drives nor tumbles through it: as steeply as it comes near.
static float RiseOver(const KovraEngine::DriftCar& car, Vector3 place) {
  constexpr float above = .8f, turret = 1.3f;  // m
  const engine::Bounds hull = car.vehicle->MeshCollider->WorldBounds();
  if (hull.Min().y > place.y + above) return 0;  // it flies over it
  const Vector3 off = glm::abs(place - hull.center) - hull.extents;
  const float rise = hull.Max().y + above - place.y - std::hypot(std::max(off.x, 0.f), std::max(off.z, 0.f));
  const bool isTank = rise > -turret && car.vehicle->object->Get<KovraEngine::TankTurretBase>(engine::Reach::Below);
  return isTank ? rise + turret : rise;
}

// Likewise, so that it sees over this car to the place.
static float RiseToSee(const KovraEngine::DriftCar& car, Vector3 from, Vector3 place) {
  constexpr float above = .3f, highest = 5, nearest = .2f;  // m; the last: share of the way that is left behind the car
  const engine::Bounds hull = car.vehicle->MeshCollider->WorldBounds();
  const Vector3 way = place - from, flat = way * Vector3(1, 0, 1), toCar = hull.center - from;
  const float share = engine::Dot(toCar, flat) / std::max(engine::SqrMagnitude(flat), 1.f);
  if (share <= 0 || share > 1 - nearest) return 0;
  const Vector3 off = glm::abs(toCar - way * share);
  if (std::hypot(off.x, off.z) > std::min(hull.extents.x, hull.extents.z)) return 0;
  return std::min((hull.Max().y + above - from.y - way.y * share) / (1 - share), highest);
}
void CarCamera::RiseOverOthers() {
  constexpr float cut = 2;  // m that the view moves in a frame: it begins as high as it is meant to
  const engine::Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || !race->CarManager()) return;
  Transform& camera = *_renderCamera->object->Transform();
  const Vector3 fromCar = camera.Position() - SubjectPlace().Position();
  if (engine::Distance(std::exchange(_lastFromCar, fromCar), fromCar) > cut) _risenOverOthers = 0;
  const engine::Ref<ScriptedSequence> sequence = race->CurrentScriptedSequence();
  const engine::Ref<Transform> wreck = sequence ? sequence->wreck : nullptr;
  float rise = 0;
  for (const auto& car : race->CarManager()->GetAllCarsNonAlloc()) {
    if (!car || car == cameraSubject || !car->object->IsActive() || !car->vehicle || !car->vehicle->MeshCollider) continue;
    rise = std::max(rise, RiseOver(*car, camera.Position()));
    if (!wreck || car->vehicle->TransformBody == wreck) continue;
    for (const Vector3& seen : {wreck->Position(), SubjectPlace().Position() + engine::Vector3Up * .7f})
      rise = std::max(rise, RiseToSee(*car, camera.Position(), seen));
  }
  _risenOverOthers = engine::MoveTowards(_risenOverOthers, rise, quickestRise * Timers::UIDT());
  camera.SetPosition(camera.Position() + engine::Vector3Up * _risenOverOthers);
  if (sequence && !sequence->keepsCarInPicture) return;
  const Vector3 toCar = SubjectPlace().Position() - camera.Position();  // or it would sink out of the picture
  camera.SetRotation(engine::LookRotation(toCar) * engine::Inverse(engine::LookRotation(-fromCar)) * camera.Rotation());
}

static Vector3 Flat(Vector3 way) { return way * Vector3(1, 0, 1); }

// Behind the player's car as the chase sees it, however it turns over, or before it, to look back. A wreck that is left behind takes
// the camera along, and towards its side; one that flies aside does so until the picture is wide enough for both.
Vector3 CarCamera::BehindBoth(Vector3 fromCar, Vector3 wreck) const {
  constexpr float nearest = 9, farthest = 26, aside = 5;  // m from the wreck; from the player's car
  const Vector3 car = SubjectPlace().Position(), way = engine::Normalized(Flat(car - Rig().Position())), toWreck = wreck - car;
  const Vector3 ahead = fromCar.z < 0 ? way : -way, right = engine::Cross(engine::Vector3Up, ahead);
  const float edge = std::tan(FieldOfView() / 2 * engine::Deg2Rad) * Kovra::ScreenDimensions::Current().AspectRatio();
  const float side = engine::Dot(toWreck, right), before = engine::Clamp(std::abs(side) / edge, nearest, 1.6f * nearest);
  const float least = std::abs(fromCar.z), back = engine::Clamp(before - engine::Dot(toWreck, ahead), least, farthest);
  const float along = engine::Clamp(side, -aside, aside) * (1 - least / back);
  return car + right * (fromCar.x + along) + engine::Vector3Up * fromCar.y - ahead * back;
}

// Between both, nearer to the wreck, and a little above: below the banner that tells of it.
Vector3 CarCamera::WayToBoth(Vector3 from, Vector3 wreck) const {
  constexpr float above = .2f, toWreck = .6f;  // of half the picture's height; share of the way
  const Vector3 car = SubjectPlace().Position() - from, other = wreck - from;
  const auto far = [](Vector3 way) { return std::max(engine::Magnitude(Flat(way)), 1.f); };
  const Vector3 between = engine::Normalized(Lerp(Flat(car) / far(car), Flat(other) / far(other), toWreck));
  const float rise = (car.y / far(car) + other.y / far(other)) / 2 + above * std::tan(FieldOfView() / 2 * engine::Deg2Rad);
  return KeepCarInPicture(from, from + between + engine::Vector3Up * rise) - from;
}

// In line with both cars, and before both.
Vector3 CarCamera::BeforeBoth(const ScriptedSequence& sequence) {
  constexpr float sideBySide = 4;                                          // m
  const Vector3 onwards = engine::Normalized(Flat(_easedSubjectForward));  // either car may spin
  const Vector3 lead = Flat(sequence.customLookTarget->Position() - SubjectPlace().Position());
  const float ahead = engine::Dot(lead, onwards);
  const Vector3 way = engine::Normalized(onwards * sideBySide + lead * engine::Clamp(ahead / sideBySide, -1, 1));
  const Vector3 off = Lerp(sequence.cameraDeviationPositionA, sequence.cameraDeviationPositionB, sequence.SequenceP());
  if (sequence.CurrentTime() <= 0) _isTargetBehind = ahead < 0;
  Transform& first = _isTargetBehind ? SubjectPlace() : *sequence.customLookTarget;
  const Vector3 place = first.Position() + way * off.z + engine::Vector3Up * off.y + engine::Cross(engine::Vector3Up, way) * off.x;
  return WhereRoomIs(sequence, first, place);
}

// Pushed towards the car by a wall, the camera would see half of it, and nothing behind another car: it goes round it to where there
// is room.
Vector3 CarCamera::WhereRoomIs(const ScriptedSequence& sequence, Transform& car, Vector3 place) {
  constexpr float room = 1, step = 5, time = .25f;  // m; degrees; s
  const Vector3 way = place - car.Position();
  const auto turned = [&](float by) { return car.Position() + engine::AngleAxis(by, engine::Vector3Up) * way; };
  mAntiClipSolver->SetSubjectTransform(&car);
  float best = _roundOthers, least = engine::Infinity;
  for (float far = 0; far <= 180 && far < least; far += step)
    for (const float by : {far, -far}) {
      const float cost = far + std::abs(by - _roundOthers);
      if (cost >= least || !mAntiClipSolver->IsFree(turned(by), room) || IsCarInTheWay(turned(by), car)) continue;
      least = cost;
      best = by;
    }
  const bool isCut = sequence.CurrentTime() <= 0;
  if (isCut) _roundOthersSpeed = 0;
  _roundOthers = isCut ? best : engine::SmoothDamp(_roundOthers, best, _roundOthersSpeed, time, Timers::UIDT());
  return turned(_roundOthers);
}

// Close to the camera, or to what it sees of the other car.
bool CarCamera::IsCarInTheWay(Vector3 place, const Transform& seen) const {
  constexpr float near = 1.3f, above = .3f;  // m
  const engine::Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || !race->CarManager()) return false;
  return std::ranges::any_of(race->CarManager()->GetAllCarsNonAlloc(), [&](const engine::Ref<KovraEngine::DriftCar>& car) {
    if (!car || car->object == seen.object || !car->object->IsActive() || !car->vehicle || !car->vehicle->MeshCollider)
      return false;
    const engine::Bounds hull = car->vehicle->MeshCollider->WorldBounds();
    return std::ranges::any_of(std::array{0.f, .25f, .5f, .7f}, [&](float share) {
      const Vector3 at = Lerp(place, seen.Position() + engine::Vector3Up * .7f, share);
      return at.y < hull.Max().y + above &&
          engine::Magnitude(Flat(glm::max(glm::abs(at - hull.center) - hull.extents, 0.f))) < near;
    });
  });
}

void CarCamera::SequencePosition(ScriptedSequence& sequence) {
  const float share = sequence.PositionOffsetPercentage();
  if (share <= 0) return;
  Transform& camera = *_renderCamera->object->Transform();
  if (!sequence.SetCameraBehindPlayerForCustomLookTarget || !sequence.customLookTarget) {
    Vector3 to = sequence.PositionCurrent();
    if (sequence.staysOverRoad) {
      to = SeenFrom(_wreckView, to);
      _wreckView.fromCar = to - SubjectPlace().Position();
    }
    if (sequence.isBeforeBoth) return camera.SetPosition(BeforeBoth(sequence));
    if (sequence.wreck) to = BehindBoth(sequence.cameraDeviationPositionA, sequence.wreck->Position());
    if (!sequence.goesRoundCar) return camera.SetPosition(Lerp(camera.Position(), to, share));
    const Vector3 car = SubjectPlace().Position();
    if (!sequence.wreck) to = WhereRoomIs(sequence, SubjectPlace(), to);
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
    Quaternion before = camera.Rotation(), to = sequence.RotationCurrent();
    if (sequence.wreck) {  // on the way there and back, too, the car stays where it is in the picture
      const Vector3 car = SubjectPlace().Position();
      before = engine::LookRotation(car - camera.Position()) * engine::Inverse(engine::LookRotation(car - _chasePlace)) * before;
    }
    if (sequence.customLookTarget && !sequence.lookAtPlayer) {
      const Vector3 from = camera.Position(), there = LookPoint(sequence);
      const Vector3 way = sequence.wreck ? WayToBoth(from, sequence.wreck->Position())
                                         : (sequence.keepsCarInPicture ? KeepCarInPicture(from, there) : there) - from;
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

// A wall may have moved the camera near the car that it looks at: it rises over that, and goes on looking at it.
void CarCamera::KeepAim(const ScriptedSequence& sequence, Vector3 before) {
  constexpr float least = 3.5f;  // m
  const bool atPlayer = sequence.lookAtPlayer || sequence.wreck;
  Transform& camera = *_renderCamera->object->Transform();
  if (!atPlayer && !sequence.customLookTarget) return;
  const Vector3 target = atPlayer ? SubjectPlace().Position() : LookPoint(sequence), away = camera.Position() - target;
  const bool isMoved = before != camera.Position();
  const float high = isMoved ? std::sqrt(std::max(least * least - away.x * away.x - away.z * away.z, 0.f)) : 0;
  _risenOverAim = engine::MoveTowards(_risenOverAim, high > 0 ? std::max(high - away.y, 0.f) : 0, quickestRise * Timers::UIDT());
  if (!isMoved && _risenOverAim <= 0) return;
  const float share = Clamp01(sequence.RotationOffsetPercentage() * (atPlayer ? 1 : sequence.At(sequence.customLookAtCurve, 0)));
  camera.SetPosition(camera.Position() + engine::Vector3Up * (_risenOverAim * share));
  const Quaternion turn = engine::LookRotation(target - camera.Position()) * engine::Inverse(engine::LookRotation(target - before));
  camera.SetRotation(Slerp(camera.Rotation(), turn * camera.Rotation(), share));
}
