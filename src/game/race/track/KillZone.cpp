#include "game/race/track/KillZone.h"
#include "core/Layers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Contact.h"
#include "game/race/cinematics/OutOfBoundsCinematic.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/CarCollider.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Ref;

namespace KovraEngine {

REGISTER(KillZone);
REGISTER(LandBeyond);

void KillZone::Declare(engine::Declaration& d) {
  Component::Declare(d);
  OPTIONAL(cameraPositionOverride);
  OPTIONAL(respawnOverride);
  FIELD(allowAIRespawnOverride);
}

void KillZone::AtCreation() {
  if (Ref<engine::Collider> zone = object->Get<engine::Collider>()) zone->SetTrigger(true);
  if (object->layer == Layers::EngineTrigger) return;
  engine::LogWarning("KillZone layer not set to EngineTrigger", this);
  object->layer = Layers::EngineTrigger;
}

void KillZone::AtTriggerEnter(Ref<engine::Collider> other) {
  if (const Ref<DriftCar> car = CarCollider::CarOf(*other)) RecoverCar(*car);
}

// Respawns a car after a while. The routine runs on the car, since the road from which it fell may be removed in the meantime.
static engine::Routine RespawnLater(Ref<DriftCar> car, Ref<engine::Transform> respawnOverride) {
  constexpr float delay = 1.74f;  // s
  const engine::Vector3 respawnPosition = car->RespawnPosition();
  co_await engine::Seconds(delay);
  co_await car->WaitForFreeRespawnPose(respawnPosition, respawnOverride);
  if (!car->DidCrash) co_return;  // the car is back already, because it fell through several zones
  const auto [position, rotation] = car->RespawnPoseFor(respawnPosition, respawnOverride);
  car->RespawnAt(position, rotation);
}

void KillZone::RecoverCar(DriftCar& car) {
  const Ref<GameEngine> race = GameEngine::Instance();
  const bool isPlayer = GameEngine::PlayerCar() == &car;
  const ENGINESTATE state = race->EngineState();
  const bool isOutOfRace = car.DidGetTakenDown || (isPlayer && state == ENGINESTATE::playerDied);
  const bool isRespawning = isPlayer && state == ENGINESTATE::outOfBounds;
  if (isOutOfRace || isRespawning) return;
  car.CrashFromOutOfBounds();

  // The film leads back into the race, so it's only played during the race.
  const bool showsFilm = isPlayer && state == ENGINESTATE::running && race->OutOfBounds();
  const bool isPushedOff = car.isTakedownTarget && car.TimeSinceLastHitByPlayer() < TAKEDOWN_TIME_THRESHOLD;
  if (showsFilm) race->OutOfBounds()->Play(cameraPositionOverride, respawnOverride);
  else if (isPushedOff) car.TakenDown();
  else car.StartRoutine(RespawnLater(&car, allowAIRespawnOverride ? respawnOverride : nullptr));
}

// ---- land

void LandBeyond::AtContactBegin(const engine::Contact& contact) {
  const Ref<DriftCar> car = CarCollider::CarOf(*contact.collider);
  if (car && !car->DidCrash) RecoverCar(*car);  // wrecks may lie here
}

}  // namespace KovraEngine
