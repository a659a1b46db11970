#include "game/race/session/tutorials/TutorialSteeringWaypoint.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "engine/render/Camera.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/CarCollider.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Ref, engine::Vector3;

REGISTER(TutorialSteeringWaypoint);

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
  MoveBounce();
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (race && race->Camera() && race->Camera()->Camera()) PlaceArrow(race->Camera()->Camera()->object->Transform()->Position());
}

// Lets the arrow bounce: it falls to its minimum height, and is thrown up again from there.
void TutorialSteeringWaypoint::MoveBounce() {
  // The arrow's acceleration in m per frame², and its first upward speed in m per frame.
  constexpr float gravity = .0015f, throwVelocity = .05f;
  arrowBounceVel -= Timers::GameDP() * gravity;
  arrowBounce += Timers::GameDP() * arrowBounceVel;
  if (arrowBounce >= 0) return;
  arrowBounce = 0;
  arrowBounceVel = throwVelocity;
}

void TutorialSteeringWaypoint::PlaceArrow(Vector3 cameraPosition) {
  const Vector3 waypoint = object->Transform()->Position();
  const Vector3 arrow = waypoint + Vector3(0, arrowHeight + arrowBounce, 0);
  // Moves the arrow towards the camera, so that it appears larger from afar.
  constexpr float maxShift = .1f, fullShiftDistance = 25;  // maxShift: share of the way to the camera; fullShiftDistance: m
  const float shift =
      maxShift * engine::Clamp01(engine::SqrMagnitude(waypoint - cameraPosition) / (fullShiftDistance * fullShiftDistance));
  arrowIndicator->SetPosition(engine::Lerp(arrow, cameraPosition, shift));
  arrowIndicator->LookAt(cameraPosition);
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
