#include "game/race/cinematics/OutOfBoundsCinematic.h"
#include "core/LooksRandom.h"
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
  if (!race || std::exchange(active, true)) return;
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  respawnPosition = player->RespawnPosition();
  respawnOverride = respawnOverrideIn;
  const Ref<Transform> car = player->object->Transform();
  object->SetActive(true);
  killCamera->object->Transform()->SetPosition(
      cameraPositionOverride ? cameraPositionOverride->Position() : GetCameraVantagePoint(car->Position(), VantageOffset()));
  killCamera->lookAt = car;
  race->RemoveCurrentScriptedSequence();
  race->SetScriptedSequence(object->Get<ScriptedSequence>(), false);
  const Ref<engine::TimelineDirector> director = object->Get<engine::TimelineDirector>();
  director->stopped.Remove<&OutOfBoundsCinematic::OnStop>(this);
  director->stopped.Add<&OutOfBoundsCinematic::OnStop>(this);
  director->SetInitialTime(0);
  director->SetTime(0);
  director->Play();
  race->SetEngineState(ENGINESTATE::outOfBounds);
}

// ---- camera position

// Returns an offset away from the track, higher for faster cars. If the car is on the track, the offset points ahead of it.
Vector3 OutOfBoundsCinematic::VantageOffset() const {
  const DriftCar& player = *GameEngine::PlayerCar();
  const Transform& car = *player.object->Transform();
  const float speed = player.Handling()->VelocityMagnitude();
  Vector3 way = car.Position() - player.ClosestPointOnTrack();
  if (engine::SqrMagnitude(way) <= std::numeric_limits<float>::min()) way = car.Forward() * speed;
  return engine::Normalized(Vector3(way.x, speed * heightBias, way.z)) * lookDistance;
}

// Returns the positions of the car during the shot: it slides on until an obstacle stops it.
std::array<Vector3, 3> OutOfBoundsCinematic::PredictedCarPositions(Vector3 position) const {
  constexpr float slideTime = .75f;  // s of game time
  const Vector3 speed = GameEngine::PlayerCar()->Handling()->velocity(), from = position + Vector3Up;
  const Vector3 slide = Vector3(speed.x, 0, speed.z) * slideTime;
  const engine::RaycastHit end = engine::Physics::Linecast(from, from + slide, cameraBlockingMask, engine::Triggers::Ignore);
  const Vector3 to = end ? end.point : from + slide;
  return {from, (from + to) / 2.f, to};
}

// Beyond the edge of the land, the camera would see below the ground and the back of hills.
bool OutOfBoundsCinematic::IsOverLand(Vector3 place) const {
  constexpr float maxDepth = 200;  // m
  return bool(engine::Physics::Raycast(place, -Vector3Up, maxDepth, cameraBlockingMask, engine::Triggers::Ignore));
}

// Returns the first position above land from which the car stays visible all the time, else the position with the longest view.
// Tries places around the end of the offset, then turned and shortened offsets.
Vector3 OutOfBoundsCinematic::GetCameraVantagePoint(Vector3 position, Vector3 offset) const {
  constexpr float minDistance = 9;  // m; keeps the car from running into the camera
  const size_t count = vantagePointAngles.size();
  const Quaternion towardsCar = engine::LookRotation(-offset);
  const std::array way = PredictedCarPositions(position);
  engine::RandomGenerator& random = LooksRandom();
  Vector3 best = position + offset;
  int most = 0;
  for (float share : {1.f, .6f, .35f})
    for (float turn : {0.f, 90.f, -90.f, 180.f}) {
      const Quaternion aside = engine::AngleAxis(turn, Vector3Up);
      const size_t first = size_t(random.Range(0, int(count)));
      for (size_t i = 0; i < count; ++i) {
        const Vector3 round = engine::AngleAxis(vantagePointAngles[(first + i) % count], engine::Vector3Forward) *
            (Vector3Up * (lookRadius * .5f * random.Value()));
        const Vector3 place = position + aside * (offset * share + towardsCar * round);
        const auto seen = int(std::ranges::count_if(way, [&](Vector3 car) {
          return engine::Distance(place, car) > minDistance && SceneryOutline::IsInSight(place, car, cameraBlockingMask);
        }));
        const int rating = seen > 0 ? 2 * seen + IsOverLand(place) : 0;
        if (rating <= most) continue;
        most = rating;
        best = place;
        if (most > 2 * int(way.size())) return best;
      }
    }
  return best;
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
  constexpr int first = 100;
  const int last = std::exchange(killCamera->priority, first);  // the race camera would show the car against a wall
  co_await UI::Fader::WaitFadeToBlack(.2f);
  if (const Ref<DriftCar> player = GameEngine::PlayerCar())
    co_await player->WaitForFreeRespawnPose(respawnPosition, respawnOverride);
  killCamera->priority = last;
  if (const Ref<GameEngine> race = GameEngine::InstanceOrDefault(); race && race->Camera())
    race->Camera()->object->Get<engine::CameraBrain>(engine::Reach::Below)->Cut();
  UI::Fader::FadeToClear(.2f);
  Respawn();
}

void OutOfBoundsCinematic::Respawn() {
  active = false;
  object->SetActive(false);
  if (const Ref<DriftCar> player = GameEngine::PlayerCar()) {
    const auto [position, rotation] = player->RespawnPoseFor(respawnPosition, respawnOverride);
    player->RespawnAt(position, rotation, true);
  }
  if (Ref<GameEngine> race = GameEngine::InstanceOrDefault()) race->SetEngineState(ENGINESTATE::running);
}

}  // namespace KovraEngine
