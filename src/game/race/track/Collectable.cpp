#include "game/race/track/Collectable.h"
#include "core/Layers.h"
#include "engine/animation/Animator.h"
#include "engine/animation/Ease.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "engine/physics/PhysicsQueries.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/race/track/CollectablePath.h"
#include "game/vehicle/physics/CarCollider.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Ref, engine::Vector3;

REGISTER(Collectable);

void Collectable::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(collectableType);
  FIELD(value);
  FIELD(radius);
  FIELD(fxColor);
}

void Collectable::AtCreation() {
  sphereCollider = object->Get<engine::SphereCollider>();
  if (!sphereCollider) return object->DestroyAtFrameEnd();  // without a collider, the item couldn't be collected
  sphereCollider->SetTrigger(true);
  object->layer = Layers::EngineCollectable;
}

Vector3 Collectable::GetSpawnPosition(Vector3 position, bool snapToGround, Ref<Collectable> collectable) {
  if (!snapToGround) return position;
  constexpr float searchHeight = 100, searchLength = 500, defaultHeight = 1;  // m
  constexpr float heightPerRadius = 1.2f;
  const engine::RaycastHit ground =
      engine::Physics::RaycastDown(position + engine::Vector3Up * searchHeight, searchLength, LayerMasks::EngineGround);
  if (ground) position.y = ground.point.y + (collectable ? collectable->radius * heightPerRadius : defaultHeight);
  return position;
}

void Collectable::AtTriggerEnter(Ref<engine::Collider> other) {
  const Ref<KovraEngine::DriftCar> player = GameEngine::PlayerCar();
  if (isCollecting || !player || KovraEngine::CarCollider::CarOf(*other) != player) return;
  isCollecting = true;
  sphereCollider->SetEnabled(false);
  StartRoutine(FlyInto(other));
}

// Moves the item into the car: it first swings away from the car, then snaps into it.
engine::Routine Collectable::FlyInto(Ref<engine::Collider> collider) {
  constexpr float duration = .2f;  // s
  constexpr float spinSpeed = 10;  // factor on the speed of its animation
  engine::Transform& transform = *object->Transform();
  const float overshoot = RandomNorv::Range(5.f, 10.f);  // how far it first swings away; see Ease::InBack
  const Vector3 startInCar = collider->object->Transform()->InverseTransformPoint(transform.Position());
  const engine::Quaternion startRotation = transform.Rotation();
  const Vector3 startScale = transform.LocalScale();
  const Vector3 endScale = startScale * Vector3(.2f, .2f, 1.2f);  // a thin streak
  if (const Ref<engine::Animator> animator = object->Get<engine::Animator>(engine::Scope::Descendants))
    animator->SetSpeed(spinSpeed);
  if (const Ref<CollectablePath> collectablePath = std::exchange(path, nullptr)) collectablePath->OnCollect(pathIndex);

  for (float time = 0; time < duration && collider; time += engine::Clock::delta) {
    const float progress = time / duration;
    const engine::Transform& carTransform = *collider->object->Transform();
    const Vector3 toCar = carTransform.Position() - transform.Position();
    const float turn = Evaluate(engine::Ease::OutExpo, progress);
    if (engine::SqrMagnitude(toCar) > 0) transform.SetRotation(engine::Slerp(startRotation, engine::LookRotation(toCar), turn));

    const float approach = Evaluate(engine::Ease::InBack, progress, overshoot);
    transform.SetPosition(carTransform.TransformPoint(startInCar * (1 - approach)));

    const float stretch = Evaluate(engine::Ease::InOutQuint, progress);
    transform.SetLocalScale(engine::LerpUnclamped(startScale, endScale, stretch));
    co_await engine::NextFrame();
  }

  if (const Ref<GameEngine> race = GameEngine::InstanceOrDefault()) race->PlayCollectEffect(fxColor);
  if (collider) OnCollect();
  object->SetActive(false);
}

void Collectable::OnCollect() {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  const Ref<KovraEngine::DriftCar> player = GameEngine::PlayerCar();
  if (!race || !player) return;
  switch (collectableType) {
    case COLLECTABLE_TYPE::Time: race->AddTime(value); break;
    case COLLECTABLE_TYPE::Health: player->AddHealth(value); break;
    case COLLECTABLE_TYPE::Boost:
      player->Handling()->RefillBoost(std::max(player->Handling()->BoostMeter(), value));  // a small item doesn't reduce the boost
      player->Handling()->TriggerBoost();
      break;
    case COLLECTABLE_TYPE::Objective:
      race->AddObjectivePickup();  // nothing reads this count yet
      // Counts for the race's goal.
      if (GameEngine::currentRace.Get()) LevelGoalCheck::ItemCollected(GameEngine::currentRace->itemCollectionID);
      break;
    default: break;  // all other items only have a visual effect
  }
}
