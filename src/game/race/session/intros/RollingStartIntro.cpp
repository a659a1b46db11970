#include "game/race/session/intros/RollingStartIntro.h"
#include "core/Timers.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "engine/input/Input.h"
#include "engine/physics/PhysicsQueries.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cameras/NarrowScreenView.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Ref, engine::Transform, engine::Vector3, engine::Vector3Up;

namespace KovraEngine {

void RollCars(float speedRatio) {
  const auto roll = [speedRatio](Ref<DriftCar> car) {
    if (car) car->Handling()->SetVelocity(car->object->Transform()->Forward() * car->Handling()->TopSpeed() * speedRatio);
  };
  roll(GameEngine::PlayerCar());
  for (Ref<DriftCar> rival : GameEngine::Instance()->CarManager()->GetRivalCarsNonAlloc()) roll(rival);
}

bool IsRollingStartSkipped(float elapsed) {
  constexpr float ignoredTime = .6f;  // s; earlier touches may still belong to the menu
  return elapsed > ignoredTime && engine::Input::IsAnyPressed();
}

const Transform& RollingStartIntro_Base::PlayerTransform() { return *GameEngine::PlayerCar()->object->Transform(); }

void RollingStartIntro_Base::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(Sequence);
  FIELD(m_EngineInitialState);
}

// ---- start

void RollingStartIntro_Base::OnPlay() {
  StartSequence();
  const Ref<GameEngine> race = GameEngine::Instance();
  Send(Message::startCarAudio);
  race->SetScriptedSequence(Sequence);
  race->SetEngineState(m_EngineInitialState);
  // The event doesn't tell which sequence has ended. During the intro, only the intro's own sequence can end, or a sequence that it
  // has replaced.
  ScriptedSequence::SequenceDeactivated.Add<&RollingStartIntro_Base::CompleteOnce>(this);
  mUpdateLoop = [this] {
    if (IsRollingStartSkipped(_introTimer)) CompleteOnce();
    else RollingStartLoop();
  };
  RollingStartLoop();  // places the camera, so that the first frame already shows the cars
}

void RollingStartIntro_Base::StartSequence() {
  object->SetActive(true);
  const auto createPoint = [this](Ref<Transform>& transform, const char* name) {
    if (!transform) transform = engine::SceneObject::Create(name, object)->Transform();
  };
  createPoint(_cameraTransform, "cameraTransform");
  createPoint(_aimTransform, "aimTransform");

  Sequence->cameraDeviationTransformA = _cameraTransform;
  Sequence->customLookTarget = _aimTransform;
  Sequence->waitFlag = SEQUENCE_WAIT_FLAG::waitIndefinitely;  // reset, since the last race set it to NONE
  Sequence->timeScaleMultiplierProgrammatic = 1;

  _carIndex = 0;
  _introTimer = _subTimer = 0;
  constexpr float initialSpeed = .5f;  // speed of the cars at first, as a share of their top speed
  RollCars(initialSpeed);
  ChooseFilmedCar();
}

void RollingStartIntro_Base::SetUpBesidePlayer() {
  _introFOV = wideFov;
  Sequence->sequenceDuration = 1.5f;                       // s in which the camera moves behind the car at the end
  constexpr float behind = 3, aside = 2.5f, height = .5f;  // m
  const Transform& car = PlayerTransform();
  _cameraPosition = car.Position() - car.Forward() * behind + car.Right() * aside + Vector3Up * height;
}

void RollingStartIntro_Base::ChooseFilmedCar() {
  _targetCar = GameEngine::Instance()->CarManager()->GetRivalCarNonAlloc(_carIndex);
  if (!_targetCar) _targetCar = GameEngine::PlayerCar();
}

int RollingStartIntro_Base::NumRivalCars() const { return GameEngine::Instance()->CarManager()->HowManyRivalCars(); }

// ---- each frame

void RollingStartIntro_Base::RollingStartLoop() {
  const bool isSequenceActive = Sequence->IsEnabled() && Sequence->object->IsActive() && Sequence->IsPlaying();
  if (!isSequenceActive || GameEngine::Instance()->CurrentScriptedSequence() != Sequence) return CompleteOnce();
  if (!_targetCar) {  // the filmed car was destroyed
    engine::LogError(
        "### RaceIntro " + object->name + " auto-died because the target car was null. Something probably went wrong.");
    Sequence->Expire();
    return CompleteOnce();
  }

  MoveCamera();
  if (IsCompleted()) return;  // MoveCamera can complete the intro

  _introTimer += Timers::UIDT();
  _subTimer += Timers::UIDT();
  if (_introTimer > _rollingStartDuration) Sequence->waitFlag = SEQUENCE_WAIT_FLAG::NONE;
  _cameraTransform->SetPosition(_cameraPosition);
  _aimTransform->SetPosition(_aimPosition);
  Sequence->cameraFOVAdjust = RollingStartFieldOfView(_introFOV);
}

// Removes the sequence, which would otherwise hold its last shot.
void RollingStartIntro_Base::OnCompleted() {
  StopListening();
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (race && race->CurrentScriptedSequence() == Sequence) race->RemoveCurrentScriptedSequence();
}

// ---- helpers for subclasses

CarCamera& RollingStartIntro_Base::ChaseCamera() { return *GameEngine::Instance()->Camera(); }

Vector3 RollingStartIntro_Base::VisiblePoint(const Transform& car, Vector3 offset, float wallDistance) {
  constexpr float startHeight = 1.5f;  // m above the car's position
  const Vector3 aboveRoof = car.Position() + Vector3Up * startHeight;
  const Vector3 direction = engine::Normalized(offset);
  const engine::RaycastHit wall = engine::Physics::Raycast(aboveRoof, direction, engine::Magnitude(offset), solidLayers);
  return aboveRoof + (wall ? direction * std::max(wall.distance - wallDistance, 0.f) : offset);
}

Vector3 RollingStartIntro_Base::AboveGround(Vector3 position, float height) {
  constexpr float searchHeight = 25;  // m
  const auto groundHeight = GameEngine::Instance()->Level()->getGroundHeightAt(position, searchHeight);
  return groundHeight ? Vector3(position.x, std::max(position.y, *groundHeight + height), position.z) : position;
}

float RollingStartIntro_Base::FovForDistance(float distance, float baseFov, float baseDistance) {
  constexpr float minDistance = 1;  // m
  return baseFov * baseDistance / std::max(distance, minDistance);
}

}  // namespace KovraEngine
