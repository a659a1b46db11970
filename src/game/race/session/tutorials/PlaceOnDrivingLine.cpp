/*
 * Waits, frame by frame, until the race runs and the player's navigator finds the wanted point,
 * then moves the object there and switches itself off.
 */
#include "game/race/session/tutorials/PlaceOnDrivingLine.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Ref, engine::Vector3;

REGISTER(PlaceOnDrivingLine);

void PlaceOnDrivingLine::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(distance);
  FIELD(aside);
}

void PlaceOnDrivingLine::EachFrame() {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  const Ref<KovraEngine::DriftCar> player = GameEngine::PlayerCar();
  const bool isRunning = race && race->EngineState() == ENGINESTATE::running;
  if (!isRunning || !player || !player->Navigator()) return;

  KovraEngine::AISteering::AheadPointData pathPoint;
  // The navigator takes a distance ahead of the car: for a mark at 200 m and a car at 150 m, 50 m.
  // If it finds no point, the next frame tries again.
  if (!player->Navigator()->TryFindPointAheadOnSteeringPath(distance - player->TrackProgress(), pathPoint)) return;

  // Normalized because on a slope the cross product is shorter than 1, which would reduce the
  // offset.
  const Vector3 right = engine::Normalized(engine::Cross(engine::Vector3Up, pathPoint.Forward));
  object->Transform()->SetPositionAndRotation(pathPoint.Position + right * aside, engine::LookRotation(pathPoint.Forward));
  for (const auto& child : object->Children()) child->SetActive(true);
  SetEnabled(false);  // placed once
}
