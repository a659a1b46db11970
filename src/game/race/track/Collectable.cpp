/*
 * Lets the player's car pick up an item once. The item makes its collider a trigger at creation;
 * the first contact with the player's car then starts a short routine that reports to the item's
 * path, pulls the item into the car, plays the light effect, and hands out the reward. The reward
 * thus comes at the end of the flight, while the path hears of the item at its start.
 */
#include "game/race/track/Collectable.h"
#include "core/Layers.h"
#include "core/RandomNorv.h"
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

// Also works with a template that isn't in the scene, since only the radius is read from it. If no
// ground is found, the position stays as it is.
Vector3 Collectable::GetSpawnPosition(Vector3 position, bool snapToGround, Ref<Collectable> collectable) {
  if (!snapToGround) return position;
  // The ray starts above the position, so it also finds ground that is higher than the position;
  // it reaches 400 m below it.
  constexpr float searchHeight = 100, rayLength = 500;  // m
  const engine::RaycastHit ground =
      engine::Physics::RaycastDown(position + engine::Vector3Up * searchHeight, rayLength, LayerMasks::EngineGround);
  if (!ground) return position;
  // With ground at a height of 12 m and a radius of 1 m, the item is placed at 13.2 m; without a
  // collectable, at 13 m.
  position.y = ground.point.y + (collectable ? collectable->radius * 1.2f : 1);
  return position;
}

// ---- collecting

void Collectable::AtTriggerEnter(Ref<engine::Collider> other) {
  const Ref<KovraEngine::DriftCar> player = GameEngine::PlayerCar();
  // Opponents and other objects are ignored. isCollecting is not cleared again, so further
  // contacts during the flight can't give the reward twice.
  if (isCollecting || !player || KovraEngine::CarCollider::CarOf(*other) != player) return;
  isCollecting = true;
  sphereCollider->SetEnabled(false);
  StartRoutine(FlyInto(other));
}

namespace {

// The movement of an item into the car: it first swings away from the car, then snaps into it, and becomes a thin streak.
struct FlightIntoCar {
  // Kept in the car's space, so that the item follows the car while it drives and turns during the
  // flight.
  Vector3 startInCar;  // position relative to the car
  engine::Quaternion startRotation;
  Vector3 startScale;
  float overshoot;  // how far the item swings away, see Ease::InBack

  // progress: from 0 to 1
  void Move(engine::Transform& item, const engine::Transform& car, float progress) const {
    const Vector3 toCar = car.Position() - item.Position();
    const float turn = Evaluate(engine::Ease::OutExpo, progress);
    // If the item is exactly at the car's position, there is no direction to look in, and it keeps
    // its rotation.
    if (engine::SqrMagnitude(toCar) > 0) item.SetRotation(engine::Slerp(startRotation, engine::LookRotation(toCar), turn));

    const float approach = Evaluate(engine::Ease::InBack, progress, overshoot);
    // An approach of 0 is the starting place and 1 the car's origin. While InBack is negative, the
    // item is farther away than at first: -.5 puts it at 1.5 times its starting distance.
    item.SetPosition(car.TransformPoint(startInCar * (1 - approach)));

    // The item's forward axis turns towards the car, so stretching z and shrinking x and y makes a
    // streak along the flight.
    const Vector3 endScale = startScale * Vector3(.2f, .2f, 1.2f);
    const float stretch = Evaluate(engine::Ease::InOutQuint, progress);
    item.SetLocalScale(engine::LerpUnclamped(startScale, endScale, stretch));
  }
};

}  // namespace

engine::Routine Collectable::FlyInto(Ref<engine::Collider> car) {
  constexpr float duration = .2f;       // s
  constexpr float animationSpeed = 10;  // factor on the usual speed at which the item spins
  engine::Transform& transform = *object->Transform();
  const FlightIntoCar flight{
      .startInCar = car->object->Transform()->InverseTransformPoint(transform.Position()),
      .startRotation = transform.Rotation(),
      .startScale = transform.LocalScale(),
      .overshoot = RandomNorv::Range(5.f, 10.f),
  };
  if (const Ref<engine::Animator> animator = object->Get<engine::Animator>(engine::Scope::Descendants))
    animator->SetSpeed(animationSpeed);
  // Reported before the flight, so that the order of contact counts for the bonus, and a bonus
  // item can appear without waiting for the flight.
  if (path) path->OnCollect(pathIndex);

  // Also ends if the car disappears during the flight. The item is then still hidden and the
  // effect requested, but there is no reward.
  for (float time = 0; time < duration && car; time += engine::Clock::delta) {
    flight.Move(transform, *car->object->Transform(), time / duration);
    co_await engine::NextFrame();
  }

  if (const Ref<GameEngine> race = GameEngine::InstanceOrDefault()) race->PlayCollectEffect(fxColor);
  if (car) OnCollect();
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
      // The meter is raised to the value, not by it: with an item of .25, a meter of .1 becomes
      // .25, and one of .6 stays at .6.
      player->Handling()->RefillBoost(std::max(player->Handling()->BoostMeter(), value));  // a small item doesn't reduce the boost
      player->Handling()->TriggerBoost();
      break;
    case COLLECTABLE_TYPE::Objective:
      race->AddObjectivePickup();  // a statistic that nothing reads yet
      if (GameEngine::currentRace.Get()) LevelGoalCheck::ItemCollected(GameEngine::currentRace->itemCollectionID);
      break;
    default: break;  // all other items only have a visual effect
  }
}
