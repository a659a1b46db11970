#include "game/race/cinematics/OutOfBoundsCinematic.h"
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

void OutOfBoundsCinematic::Play(Ref<Transform> cameraPositionOverride, Ref<Transform> respawnOverrideIn) {
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || active) return;
  active = true;
  object->SetActive(true);
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  respawnPosition = player->RespawnPosition();
  respawnOverride = respawnOverrideIn;

  const Ref<Transform> car = player->object->Transform();
  const Vector3 cameraPosition =
      cameraPositionOverride ? cameraPositionOverride->Position() : GetCameraVantagePoint(car->Position(), VantageOffset());
  killCamera->object->Transform()->SetPosition(cameraPosition);
  killCamera->lookAt = car;

  race->RemoveCurrentScriptedSequence();
  race->SetScriptedSequence(object->Get<ScriptedSequence>());
  const Ref<engine::TimelineDirector> director = object->Get<engine::TimelineDirector>();
  director->stopped.Remove<&OutOfBoundsCinematic::OnStop>(this);  // still registered if the shot has run before
  director->stopped.Add<&OutOfBoundsCinematic::OnStop>(this);
  director->SetInitialTime(0);
  director->SetTime(0);
  director->Play();
  race->SetEngineState(ENGINESTATE::outOfBounds);
}

// ---- camera position

// Returns the offset from the car at which the camera should stand: away from the driving line, and higher for faster cars. If the
// car is on this line, the camera stands ahead of it.
Vector3 OutOfBoundsCinematic::VantageOffset() const {
  const DriftCar& player = *GameEngine::PlayerCar();
  const Transform& car = *player.object->Transform();
  const float speed = player.Handling()->VelocityMagnitude();
  Vector3 direction = DzMath::Horizontal(car.Position() - player.ClosestPointOnTrack());
  constexpr float minDistance = .01f;  // m from the driving line
  if (engine::SqrMagnitude(direction) < minDistance * minDistance) direction = car.Forward() * std::max(speed, 1.f);
  // heightBias relates the height to the speed. The length doesn't matter, since it is replaced by lookDistance.
  return engine::Normalized(Vector3(direction.x, speed * heightBias, direction.z)) * lookDistance;
}

// Returns the positions of the car during the shot: it slides on until an obstacle stops it.
OutOfBoundsCinematic::CarPositions OutOfBoundsCinematic::PredictedCarPositions(Vector3 position) const {
  constexpr float slideTime = .75f;  // s of game time
  const Vector3 velocity = GameEngine::PlayerCar()->Handling()->velocity();
  const Vector3 from = position + Vector3Up;
  const Vector3 slide = DzMath::Horizontal(velocity) * slideTime;
  const engine::RaycastHit hit = engine::Physics::Linecast(from, from + slide, cameraBlockingMask, engine::Triggers::Ignore);
  const Vector3 to = hit ? hit.point : from + slide;
  return {from, (from + to) / 2.f, to};
}

// Returns true if the position is above land. Beyond its edge, the camera would see below the ground and the back of hills.
bool OutOfBoundsCinematic::IsOverLand(Vector3 position) const {
  constexpr float maxDepth = 200;  // m
  return bool(engine::Physics::RaycastDown(position, maxDepth, cameraBlockingMask, engine::Triggers::Ignore));
}

// Rates a place for the camera by the number of positions at which it sees the car, then by whether it is above land.
OutOfBoundsCinematic::ViewRating OutOfBoundsCinematic::RateVantagePoint(Vector3 candidate, const CarPositions& carPositions) const {
  constexpr float minDistance = 9;  // m; keeps the car from running into the camera
  const auto visibleCount = int(std::ranges::count_if(carPositions, [&](Vector3 carPosition) {
    return engine::Distance(candidate, carPosition) > minDistance &&
        SceneryOutline::IsInSight(candidate, carPosition, cameraBlockingMask);
  }));
  return {visibleCount, visibleCount > 0 && IsOverLand(candidate)};
}

// Returns a random deviation of the camera from its place, at one of the angles around the line of sight.
Vector3 OutOfBoundsCinematic::Deviation(Quaternion towardsCar, size_t angleIndex) const {
  const float angle = vantagePointAngles[angleIndex % vantagePointAngles.size()];
  const float maxDistance = lookRadius * .5f;  // lookRadius is a diameter
  const float distance = maxDistance * NonGameplayRandom().Value();
  return towardsCar * (engine::AngleAxis(angle, engine::Vector3Forward) * (Vector3Up * distance));
}

// Returns the first position above land from which the car stays visible all the time, else the position with the longest view.
// Tries all angles around the end of the offset, then around the offset turned by 90, -90 and 180 degrees, then all of it nearer to
// the car.
Vector3 OutOfBoundsCinematic::GetCameraVantagePoint(Vector3 position, Vector3 offset) const {
  const Quaternion towardsCar = engine::LookRotation(-offset);
  const CarPositions carPositions = PredictedCarPositions(position);
  const ViewRating perfect{int(carPositions.size()), true};
  Vector3 bestPosition = position + offset;
  ViewRating bestRating;
  for (float distanceFactor : {1.f, .6f, .35f})
    for (float yaw : {0.f, 90.f, -90.f, 180.f}) {
      const Quaternion yawRotation = engine::AngleAxis(yaw, Vector3Up);
      const size_t firstAngle = size_t(NonGameplayRandom().Range(0, int(vantagePointAngles.size())));
      for (size_t i = 0; i < vantagePointAngles.size(); ++i) {
        const Vector3 candidate = position + yawRotation * (offset * distanceFactor + Deviation(towardsCar, firstAngle + i));
        const ViewRating rating = RateVantagePoint(candidate, carPositions);
        if (rating == perfect) return candidate;
        if (rating <= bestRating) continue;
        bestRating = rating;
        bestPosition = candidate;
      }
    }
  return bestPosition;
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
