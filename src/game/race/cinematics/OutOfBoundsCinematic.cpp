#include "game/race/cinematics/OutOfBoundsCinematic.h"
#include <algorithm>
#include <array>
#include "core/DzMath.h"
#include "core/NonGameplayRandom.h"
#include "engine/animation/Timeline.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/physics/PhysicsQueries.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cameras/SceneryOutline.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"
#include "toolkit/framework/Fader.h"

using engine::Quaternion, engine::Ref, engine::Transform, engine::Vector3, engine::Vector3Up;

namespace KovraEngine {

REGISTER(OutOfBoundsCinematic);

void OutOfBoundsCinematic::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(killCamera);
  FIELD(lookDistance);
  FIELD(lookRadius);
  FIELD(heightBias);
  FIELD(cameraBlockingMask);
  FIELD(vantagePointAngles);
}

// ---- camera position

namespace {
// Where the car will be at the beginning, in the middle and at the end of the shot.
constexpr int carPositionCount = 3;
using CarPositions = std::array<Vector3, carPositionCount>;

// An area of possible camera positions. Its middle is found by shortening the offset and turning it about the car.
struct CameraArea {
  Vector3 car;           // position of the car
  Vector3 offset;        // from the car, in m
  float distanceFactor;  // how far the offset is shortened: 1 keeps its length
  float yaw;             // degrees by which the offset is turned
};

// A possible camera position, and how well it shows the car.
struct VantagePoint {
  Vector3 position{0};
  int visibleCount = 0;     // number of CarPositions that are in sight
  bool isOverLand = false;  // matters if the visibleCount is the same
  bool IsPerfect() const { return visibleCount == carPositionCount && isOverLand; }
  bool IsBetterThan(const VantagePoint& other) const {
    return std::pair(visibleCount, isOverLand) > std::pair(other.visibleCount, other.isOverLand);
  }
};
}  // namespace

// Returns the offset from the car at which the camera should stand: on the side that is turned away from the driving line, and
// higher for faster cars. If the car is on the driving line, the camera stands ahead of the car.
static Vector3 VantageOffset(const OutOfBoundsCinematic& settings) {
  constexpr float minDistance = .01f;  // m from the driving line
  constexpr float minSpeed = 1;        // m/s; gives the camera a direction even if the car stands still
  const DriftCar& player = *GameEngine::PlayerCar();
  const Transform& car = *player.object->Transform();
  const float speed = player.Handling()->VelocityMagnitude();

  const Vector3 fromLine = DzMath::Horizontal(car.Position() - player.ClosestPointOnTrack());
  const bool isOnLine = engine::Magnitude(fromLine) < minDistance;
  const Vector3 direction = isOnLine ? car.Forward() * std::max(speed, minSpeed) : fromLine;
  return engine::Normalized(Vector3(direction.x, speed * settings.heightBias, direction.z)) * settings.lookDistance;
}

// The car slides on until an obstacle stops it.
static CarPositions PredictCarPositions(int blockingMask) {
  constexpr float slideTime = .75f;  // s of game time; the shot is longer in real time, since it is in slow motion
  const DriftCar& player = *GameEngine::PlayerCar();
  const Vector3 from = engine::PositionOf(player) + Vector3Up;  // above the ground, which would hide a lower point
  const Vector3 slide = DzMath::Horizontal(player.Handling()->velocity()) * slideTime;
  const engine::RaycastHit hit = engine::Physics::Linecast(from, from + slide, blockingMask, engine::Triggers::Ignore);
  const Vector3 to = hit ? hit.point : from + slide;
  return {from, (from + to) / 2.f, to};
}

// Returns true if the position is above land. Beyond its edge, the camera would see below the ground and the back of hills.
static bool IsOverLand(Vector3 position, int groundMask) {
  constexpr float maxHeight = 200;  // m above the land
  return bool(engine::Physics::RaycastDown(position, maxHeight, groundMask, engine::Triggers::Ignore));
}

static VantagePoint RateVantagePoint(Vector3 position, const CarPositions& carPositions, int blockingMask) {
  constexpr float minDistance = 9;  // m; keeps the car from running into the camera
  const auto isVisible = [&](Vector3 car) {
    return engine::Distance(position, car) > minDistance && SceneryOutline::IsInSight(position, car, blockingMask);
  };
  const int visibleCount = int(std::ranges::count_if(carPositions, isVisible));
  return {.position = position, .visibleCount = visibleCount, .isOverLand = visibleCount > 0 && IsOverLand(position, blockingMask)};
}

// Returns an offset of random length, perpendicular to the line of sight, which is the z axis here. angle: its direction in
// degrees; 0 points up
static Vector3 RandomDeviation(float angle, float maxLength) {
  const float length = maxLength * NonGameplayRandom().Value();
  return engine::AngleAxis(angle, engine::Vector3Forward) * (Vector3Up * length);
}

// Tries a random position in each direction from the area's middle, beginning with a random direction.
static VantagePoint FindBestIn(const CameraArea& area, const CarPositions& carPositions, const OutOfBoundsCinematic& settings) {
  const std::vector<float>& angles = settings.vantagePointAngles;
  const Quaternion towardsCar = engine::LookRotation(-area.offset);
  const Quaternion turn = engine::AngleAxis(area.yaw, Vector3Up);
  const size_t first = size_t(NonGameplayRandom().Range(0, int(angles.size())));
  VantagePoint best;
  for (size_t i = 0; i < angles.size(); ++i) {
    const float angle = angles[(first + i) % angles.size()];
    const Vector3 deviation = towardsCar * RandomDeviation(angle, settings.lookRadius * .5f);
    const Vector3 position = area.car + turn * (area.offset * area.distanceFactor + deviation);
    const VantagePoint candidate = RateVantagePoint(position, carPositions, settings.cameraBlockingMask);
    if (candidate.IsPerfect()) return candidate;
    if (candidate.IsBetterThan(best)) best = candidate;
  }
  return best;
}

// Returns the first position above land from which the car stays visible all the time, else the position with the longest view.
// Searches at the end of the offset, then on the other sides of the car, then on all sides but nearer.
Vector3 OutOfBoundsCinematic::GetCameraVantagePoint(Vector3 position, Vector3 offset) const {
  const CarPositions carPositions = PredictCarPositions(cameraBlockingMask);
  VantagePoint best{.position = position + offset};
  for (const float distanceFactor : {1.f, .6f, .35f})
    for (const float yaw : {0.f, 90.f, -90.f, 180.f}) {
      const CameraArea area{.car = position, .offset = offset, .distanceFactor = distanceFactor, .yaw = yaw};
      const VantagePoint found = FindBestIn(area, carPositions, *this);
      if (found.IsPerfect()) return found.position;
      if (found.IsBetterThan(best)) best = found;
    }
  return best.position;
}

// ---- the shot

void OutOfBoundsCinematic::AtCreation() {
  object->Get<engine::TimelineDirector>()->stopped.Add<&OutOfBoundsCinematic::OnStop>(this);
}

void OutOfBoundsCinematic::Play(Ref<Transform> cameraPositionOverride, Ref<Transform> newRespawnOverride) {
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || active) return;
  active = true;
  object->SetActive(true);
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  respawnPosition = player->RespawnPosition();
  respawnOverride = newRespawnOverride;

  const Ref<Transform> car = player->object->Transform();
  const Vector3 cameraPosition =
      cameraPositionOverride ? cameraPositionOverride->Position() : GetCameraVantagePoint(car->Position(), VantageOffset(*this));
  killCamera->object->Transform()->SetPosition(cameraPosition);
  killCamera->lookAt = car;

  race->RemoveCurrentScriptedSequence();
  race->SetScriptedSequence(object->Get<ScriptedSequence>());
  object->Get<engine::TimelineDirector>()->Play();
  race->SetEngineState(ENGINESTATE::outOfBounds);
}

// ---- respawn

void OutOfBoundsCinematic::OnStop() {
  if (!GameEngine::IsInstantiated()) return;  // the race was closed during the shot
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  if (player && !DriftCar::CanRespawnAt(player->RespawnPoseFor(respawnPosition, respawnOverride).position))
    StartRoutine(WaitForRespawn());
  else Respawn();
}

engine::Routine OutOfBoundsCinematic::WaitForRespawn() {
  constexpr int topPriority = 100;
  constexpr float fadeTime = .2f;  // s
  // While the car waits, the race camera would show it against a wall. So the shot's own camera stays on.
  const int previousPriority = std::exchange(killCamera->priority, topPriority);
  co_await UI::Fader::WaitFadeToBlack(fadeTime);
  if (const Ref<DriftCar> player = GameEngine::PlayerCar())
    co_await player->WaitForFreeRespawnPose(respawnPosition, respawnOverride);
  killCamera->priority = previousPriority;
  if (const Ref<CarCamera> chaseCamera = CarCamera::OfRace()) chaseCamera->Brain()->Cut();
  UI::Fader::FadeToClear(fadeTime);
  Respawn();
}

void OutOfBoundsCinematic::Respawn() {
  active = false;
  object->SetActive(false);
  if (const Ref<DriftCar> player = GameEngine::PlayerCar()) {
    const auto [position, rotation] = player->RespawnPoseFor(respawnPosition, respawnOverride);
    player->RespawnAt(position, rotation, {.enableCameraSequence = true});
  }
  if (Ref<GameEngine> race = GameEngine::InstanceOrDefault()) race->SetEngineState(ENGINESTATE::running);
}

}  // namespace KovraEngine
