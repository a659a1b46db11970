#include "game/race/session/tutorials/TutorialInGameHints.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/render/Camera.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/CarInput.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Ref, engine::Vector3;

REGISTER(TutorialInGameHints);

static Ref<engine::SceneObject> CameraObject() {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  return race && race->Camera() && race->Camera()->Camera() ? race->Camera()->Camera()->object : nullptr;
}

void TutorialInGameHints::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(thumb);
  FIELD(thumbInner);
  FIELD(semicircle);
  FIELD(wedge);
}

void TutorialInGameHints::Init() {
  const Ref<engine::SceneObject> camera = CameraObject();
  if (!camera) return;
  thumb->object->SetParent(camera, engine::KeptPose::Local);
  thumb->SetLocalPosition({0, -1, 2});  // m; below the centre of the picture
  thumb->SetLocalRotation({1, 0, 0, 0});
}

void TutorialInGameHints::AfterFrame() {
  ShowSteering();
  SwayThumb();
}

// Places the semicircle between the car and the camera, and turns the wedge in it by the steering.
void TutorialInGameHints::ShowSteering() {
  const Ref<engine::SceneObject> camera = CameraObject();
  const Ref<KovraEngine::DriftCar> player = GameEngine::PlayerCar();
  if (!camera || !player) return;
  constexpr float distanceFromCar = 3.7f, height = .8f;  // m
  constexpr float maxWedgeAngle = 85;                    // degrees
  const Vector3 car = player->object->Transform()->Position();
  Vector3 toCamera = camera->Transform()->Position() - car;
  toCamera.y = 0;
  toCamera = engine::Normalized(toCamera);
  semicircle->SetPositionAndRotation(car + toCamera * distanceFromCar + Vector3(0, height, 0), engine::LookRotation(-toCamera));
  wedge->SetLocalRotation(engine::Euler(0, player->CInput()->CurrentSteer() * maxWedgeAngle, 0));
}

void TutorialInGameHints::SwayThumb() {
  constexpr float speed = 1.5f;     // radians per second
  constexpr float amplitude = .5f;  // m
  _thumbPhase += Timers::UIDT() * speed;
  thumbInner->SetLocalPosition({std::sin(_thumbPhase) * amplitude, 0, 0});
}

void TutorialInGameHints::AtDestruction() {
  // Removes the thumb. It is a child of the camera, which may outlive the lesson.
  if (thumb) thumb->object->Destroy();
}
