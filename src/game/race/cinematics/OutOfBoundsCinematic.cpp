#include "game/race/cinematics/OutOfBoundsCinematic.h"
#include <algorithm>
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
      cameraPositionOverride ? cameraPositionOverride->Position() : GetCameraVantagePoint(car->Position(), VantageOffset());
  killCamera->object->Transform()->SetPosition(cameraPosition);
  killCamera->lookAt = car;

  race->RemoveCurrentScriptedSequence();
  race->SetScriptedSequence(object->Get<ScriptedSequence>());
  object->Get<engine::TimelineDirector>()->Play();
  race->SetEngineState(ENGINESTATE::outOfBounds);
}

// ---- camera position

// Returns the offset from the car at which the camera should stand: on the side that is turned away from the driving line, and
// higher for faster cars. If the car is on the driving line, the camera stands ahead of the car.
Vector3 OutOfBoundsCinematic::VantageOffset() const {
  constexpr float minDistance = .01f;  // m from the driving line
  constexpr float minSpeed = 1;        // m/s; gives the camera a direction even if the car stands still
  const DriftCar& player = *GameEngine::PlayerCar();
  const Transform& car = *player.object->Transform();
  const float speed = player.Handling()->VelocityMagnitude();

  const Vector3 fromLine = DzMath::Horizontal(car.Position() - player.ClosestPointOnTrack());
  const bool isOnLine = engine::Magnitude(fromLine) < minDistance;
  const Vector3 direction = isOnLine ? car.Forward() * std::max(speed, minSpeed) : fromLine;
  return engine::Normalized(Vector3(direction.x, speed * heightBias, direction.z)) * lookDistance;
}

// The car slides on until an obstacle stops it.
OutOfBoundsCinematic::CarPositions OutOfBoundsCinematic::PredictCarPositions() const {
  constexpr float slideTime = .75f;  // s of game time; the shot is longer in real time, since it is in slow motion
  const DriftCar& player = *GameEngine::PlayerCar();
  const Vector3 from = engine::PositionOf(player) + Vector3Up;  // above the ground, which would hide a lower point
  const Vector3 slide = DzMath::Horizontal(player.Handling()->velocity()) * slideTime;
  const engine::RaycastHit hit = engine::Physics::Linecast(from, from + slide, cameraBlockingMask, engine::Triggers::Ignore);
  const Vector3 to = hit ? hit.point : from + slide;
  return {from, (from + to) / 2.f, to};
}

// Returns the first position above land from which the car stays visible all the time, else the position with the longest view.
// Searches at the end of the offset, then on the other sides of the car, then on all sides but nearer.
Vector3 OutOfBoundsCinematic::GetCameraVantagePoint(Vector3 position, Vector3 offset) const {
  const CarPositions carPositions = PredictCarPositions();
  VantagePoint best{.position = position + offset};
  for (const float distanceFactor : {1.f, .6f, .35f})
    for (const float yaw : {0.f, 90.f, -90.f, 180.f}) {
      const Area area{.car = position, .offset = offset, .distanceFactor = distanceFactor, .yaw = yaw};
      const VantagePoint found = FindBestIn(area, carPositions);
      if (found.IsPerfect()) return found.position;
      if (found.IsBetterThan(best)) best = found;
    }
  return best.position;
}

// Tries a random position in each direction from the area's middle, beginning with a random direction.
OutOfBoundsCinematic::VantagePoint OutOfBoundsCinematic::FindBestIn(const Area& area, const CarPositions& carPositions) const {
  const Quaternion towardsCar = engine::LookRotation(-area.offset);
  const Quaternion turn = engine::AngleAxis(area.yaw, Vector3Up);
  const size_t count = vantagePointAngles.size();
  const size_t first = size_t(NonGameplayRandom().Range(0, int(count)));
  VantagePoint best;
  for (size_t i = 0; i < count; ++i) {
    const Vector3 deviation = towardsCar * RandomDeviation(vantagePointAngles[(first + i) % count]);
    const VantagePoint candidate = Rate(area.car + turn * (area.offset * area.distanceFactor + deviation), carPositions);
    if (candidate.IsPerfect()) return candidate;
    if (candidate.IsBetterThan(best)) best = candidate;
  }
  return best;
}

// Returns an offset of random length, perpendicular to the line of sight, which is the z axis here. angle: its direction in degrees;
// 0 points up
Vector3 OutOfBoundsCinematic::RandomDeviation(float angle) const {
  const float maxDistance = lookRadius * .5f;
  const float distance = maxDistance * NonGameplayRandom().Value();
  return engine::AngleAxis(angle, engine::Vector3Forward) * (Vector3Up * distance);
}

OutOfBoundsCinematic::VantagePoint OutOfBoundsCinematic::Rate(Vector3 position, const CarPositions& carPositions) const {
  constexpr float minDistance = 9;  // m; keeps the car from running into the camera
  const auto isVisible = [&](Vector3 car) {
    return engine::Distance(position, car) > minDistance && SceneryOutline::IsInSight(position, car, cameraBlockingMask);
  };
  const int visibleCount = int(std::ranges::count_if(carPositions, isVisible));
  return {.position = position, .visibleCount = visibleCount, .isOverLand = visibleCount > 0 && IsOverLand(position)};
}

// Returns true if the position is above land. Beyond its edge, the camera would see below the ground and the back of hills.
bool OutOfBoundsCinematic::IsOverLand(Vector3 position) const {
  constexpr float maxHeight = 200;  // m above the land
  return bool(engine::Physics::RaycastDown(position, maxHeight, cameraBlockingMask, engine::Triggers::Ignore));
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
