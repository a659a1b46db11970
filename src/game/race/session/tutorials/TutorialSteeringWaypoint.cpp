#include "game/race/session/tutorials/TutorialSteeringWaypoint.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "engine/render/Camera.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/CarCollisionResolver.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Ref, engine::Vector3;

REGISTER(TutorialSteeringWaypoint);
REGISTER(PlaceOnDrivingLine);

void TutorialSteeringWaypoint::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(arrowIndicator);
  FIELD(numberList);
}

void TutorialSteeringWaypoint::setActiveNumber(int number) {
  if (numberList.empty()) return engine::LogError("### TutorialSteeringWaypoint > setActiveNumber() - no transforms in list");
  const int shownIndex = std::clamp(number, 0, int(numberList.size()) - 1);
  for (int i = 0; i < int(numberList.size()); ++i) numberList[size_t(i)]->object->SetActive(i == shownIndex);
}

void TutorialSteeringWaypoint::EachFrame() {
  constexpr float minBounce = 12, baseHeight = arrowHeight - minBounce;  // m
  constexpr float gravity = .0015f, bounceSpeed = .05f;                  // m per frame² and per frame
  arrowBounceVel -= Timers::GameDP() * gravity;
  arrowBounce += arrowBounceVel;
  if (arrowBounce < minBounce) {
    arrowBounce = minBounce;
    arrowBounceVel = bounceSpeed;
  }
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || !race->Camera() || !race->Camera()->Camera()) return;
  const Vector3 position = object->Transform()->Position();
  const Vector3 base = position + Vector3(0, baseHeight + arrowBounce, 0);
  const Vector3 camera = race->Camera()->Camera()->object->Transform()->Position();
  // Moves the arrow towards the camera, so that it appears larger from afar.
  constexpr float maxShift = .1f, fullShiftDistance = 25;  // share of the way, m
  const float shift = maxShift * engine::Clamp01(engine::SqrMagnitude(position - camera) / (fullShiftDistance * fullShiftDistance));
  arrowIndicator->SetPosition(engine::Lerp(base, camera, shift));
  arrowIndicator->LookAt(camera);
}

void TutorialSteeringWaypoint::AtTriggerEnter(Ref<engine::Collider> other) {
  const Ref<KovraEngine::DriftCar> car = KovraEngine::CarCollider::CarOf(*other);
  if (!car || car != GameEngine::PlayerCar()) return;
  if (!wasReached) {
    wasReached = true;
    GameEngine::Instance()->ReachedSteerHintWaypoint();
  }
  object->SetActive(false);
}

void PlaceOnDrivingLine::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(distance);
  FIELD(aside);
}
void PlaceOnDrivingLine::EachFrame() {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  const Ref<KovraEngine::DriftCar> player = GameEngine::PlayerCar();
  KovraEngine::AISteering::AheadPointData pathPoint;
  if (!race || race->EngineState() != ENGINESTATE::running || !player || !player->Navigator()) return;
  if (!player->Navigator()->TryFindPointAheadOnSteeringPath(distance - player->TrackProgress(), pathPoint)) return;
  const Vector3 right = engine::Normalized(engine::Cross(engine::Vector3Up, pathPoint.Forward));
  object->Transform()->SetPositionAndRotation(pathPoint.Position + right * aside, engine::LookRotation(pathPoint.Forward));
  for (const auto& child : object->Children()) child->SetActive(true);
  SetEnabled(false);
}
