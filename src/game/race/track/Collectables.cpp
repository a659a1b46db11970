/*
 * Places items on the track and lets the player's car collect them. CollectablePath and
 * CollectableSpawn copy their templates and then deactivate themselves, while the copies live on
 * under the same parent. A copy that the player's car touches reports its index to its path, if it
 * has one, flies into the car, and then applies its value to the race or the car. The path counts
 * these reports in order and reveals its hidden last item once all items before it have been
 * collected.
 */
#include "game/race/track/Collectables.h"
#include "core/Layers.h"
#include "engine/animation/Animator.h"
#include "engine/animation/Ease.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/PhysicsQueries.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/CarCollider.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Ref, engine::SceneObject, engine::Vector3;

REGISTER(Collectable);
REGISTER(CollectablePath);
REGISTER(CollectableSpawn);
REGISTER(CollectableFX);

// ---- collectables

void Collectable::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(collectableType);
  FIELD(value);
  FIELD(radius);
  FIELD(fxColor);
}
void Collectable::AtCreation() {
  sphereCollider = object->Get<engine::SphereCollider>();
  if (!sphereCollider) return object->DestroyAtFrameEnd();
  sphereCollider->SetTrigger(true);
  object->layer = Layers::EngineCollectable;
}

Vector3 Collectable::GetSpawnPosition(Vector3 position, bool snapToGround, Ref<Collectable> collectable) {
  if (!snapToGround) return position;
  constexpr float searchHeight = 100, searchLength = 500, defaultHeight = 1;  // m
  constexpr float heightPerRadius = 1.2f;
  // The ray starts 100 m above the position and is 500 m long, so it finds ground down to 400 m
  // below. A radius of 1.5 puts the item 1.5 * 1.2 = 1.8 m above the hit. If nothing is hit, the
  // height stays as it is.
  const engine::RaycastHit ground =
      engine::Physics::RaycastDown(position + engine::Vector3Up * searchHeight, searchLength, LayerMasks::EngineGround);
  if (ground) position.y = ground.point.y + (collectable ? collectable->radius * heightPerRadius : defaultHeight);
  return position;
}

void Collectable::AtTriggerEnter(Ref<engine::Collider> other) {
  // A collider that belongs to no car gives null, which would equal a missing player, so the
  // player is checked first. isCollecting keeps a second collider of the same car from starting
  // another flight.
  if (isCollecting || !GameEngine::PlayerCar() || KovraEngine::CarCollider::CarOf(*other) != GameEngine::PlayerCar()) return;
  isCollecting = true;
  sphereCollider->SetEnabled(false);
  StartRoutine(FlyInto(other));
}

// First swings away from the car, then snaps into it.
engine::Routine Collectable::FlyInto(Ref<engine::Collider> collider) {
  constexpr float duration = .2f;  // s
  engine::Transform& transform = *object->Transform();
  const float overshoot = RandomNorv::Range(5.f, 10.f);
  // Kept in the car's space, so that the flight stays relative to the car while it drives on.
  const Vector3 startPosition = collider->object->Transform()->InverseTransformPoint(transform.Position());
  const Vector3 scale = transform.LocalScale();
  const Vector3 endScale = scale * Vector3(.2f, .2f, 1.2f);
  const engine::Quaternion rotation = transform.Rotation();
  if (const Ref<engine::Animator> animator = object->Get<engine::Animator>(engine::Scope::Descendants)) animator->SetSpeed(10);
  // Reported at the touch rather than after the flight, so the bonus can already appear while this
  // item is still flying.
  if (const Ref<CollectablePath> collectablePath = std::exchange(path, nullptr)) collectablePath->OnCollect(pathIndex);
  for (float time = 0; time < duration && collider; time += engine::Clock::delta) {
    const float progress = time / duration;
    const engine::Transform& carTransform = *collider->object->Transform();
    const Vector3 toCar = carTransform.Position() - transform.Position();
    // A zero vector has no direction to look in, so the item keeps its rotation if both positions
    // coincide.
    if (engine::SqrMagnitude(toCar) > 0)
      transform.SetRotation(engine::Slerp(rotation, engine::LookRotation(toCar), Evaluate(engine::Ease::OutExpo, progress)));
    // The ease is below 0 at first, which makes the factor exceed 1 and moves the item away from
    // the car. Later the factor falls towards 0, which is the car's origin.
    transform.SetPosition(carTransform.TransformPoint(startPosition * (1 - Evaluate(engine::Ease::InBack, progress, overshoot))));
    transform.SetLocalScale(engine::LerpUnclamped(scale, endScale, Evaluate(engine::Ease::InOutQuint, progress)));
    co_await engine::NextFrame();
  }
  if (const Ref<GameEngine> race = GameEngine::InstanceOrDefault()) race->PlayCollectEffect(fxColor);
  if (collider) OnCollect(collider);
  object->SetActive(false);
}

void Collectable::OnCollect(Ref<engine::Collider>) {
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
      race->AddObjectivePickup();
      if (GameEngine::currentRace.Get()) LevelGoalCheck::ItemCollected(GameEngine::currentRace->itemCollectionID);
      break;
    default: break;  // only a visual effect
  }
}

static Ref<Collectable> CreateCollectable(Ref<Collectable> prefab, Vector3 position, Ref<SceneObject> parent) {
  const Ref<Collectable> collectable = prefab->object->Copy(parent)->Get<Collectable>();
  collectable->object->Transform()->SetPositionAndRotation(position, {1, 0, 0, 0});
  return collectable;
}

// ---- paths of collectables

void CollectablePath::Declare(engine::Declaration& d) {
  Component::Declare(d);
  OPTIONAL(collectableTemplate);
  OPTIONAL(bonusTemplate);
  FIELD(snapToGround);
  FIELD(columns);
  FIELD(rows);
  FIELD(timeRange);
  FIELD(width);
  FIELD(widthDistribution);
}

// Goes along the path row by row, and across each row. The order of the result becomes the items'
// pathIndex, on which the bonus depends. Empty if the object has no path.
std::vector<Vector3> CollectablePath::ItemPositions() const {
  std::vector<Vector3> positions;
  const Ref<KovraEngine::PathBase> path = object->Get<KovraEngine::PathBase>();
  for (int row = 0; path && row < rows; ++row) {
    const float rowFraction = engine::InverseLerp(0, float(rows - 1), float(row));
    const float time = timeRange.Lerp(rowFraction);
    const float rowStart = widthDistribution.Evaluate(rowFraction);
    const Vector3 centre = path->GetPosition(time), halfRow = path->GetRotation(time) * engine::Vector3Right * (width / 2);
    // In these cases all columns would land on the same point, so one item stands for them.
    // std::min keeps the row empty if columns is 0.
    const bool isSingle = std::abs(1 - 2 * rowStart) < 1e-6f || width == 0;
    const int columnsInRow = isSingle ? std::min(columns, 1) : columns;
    for (int column = 0; column < columnsInRow; ++column) {
      const float columnFraction = engine::InverseLerp(0, float(columns - 1), float(column));
      // A width of 8, a rowStart of .25 and 3 columns give the fractions .25, .5 and .75, so the
      // items stand at -2, 0 and 2 m from the centre.
      positions.push_back(engine::Lerp(centre - halfRow, centre + halfRow, engine::Lerp(rowStart, 1 - rowStart, columnFraction)));
    }
  }
  return positions;
}

engine::Routine CollectablePath::Spawn() {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  while (snapToGround && race && race->raceSetupState() == GameEngine::RaceSetupState::Loading) co_await engine::NextFrame();
  const std::vector<Vector3> positions = collectableTemplate ? ItemPositions() : std::vector<Vector3>();
  for (size_t i = 0; i < positions.size(); ++i) {
    const bool isBonus = bonusTemplate && i + 1 == positions.size();
    const Ref<Collectable> prefab = isBonus ? bonusTemplate : collectableTemplate;
    // Placed beside this object rather than below it, since the items would otherwise vanish with
    // it when it is deactivated at the end.
    const Ref<Collectable> collectable =
        CreateCollectable(prefab, Collectable::GetSpawnPosition(positions[i], snapToGround, prefab), object->Parent());
    collectable->path = this;
    collectable->pathIndex = int(i);
    lastBonusIndex = int(i);
    if (!isBonus) continue;
    bonusCollectable = collectable;
    collectable->object->SetActive(false);
  }
  object->SetActive(false);
}

// Skipping an item, or collecting one out of order, forfeits the bonus.
void CollectablePath::OnCollect(int index) {
  // With 5 items, collecting 0 to 3 raises bonusIndex to 4, the last index, and shows the bonus.
  // After 0 and then 2, bonusIndex stays at 1; item 1 can still raise it to 2, but item 2 is gone,
  // so 4 is out of reach.
  if (index != bonusIndex) return;
  ++bonusIndex;
  if (bonusIndex != lastBonusIndex) return;
  if (const Ref<Collectable> bonus = std::exchange(bonusCollectable, nullptr)) bonus->object->SetActive(true);
}

void CollectableSpawn::Declare(engine::Declaration& d) {
  Component::Declare(d);
  OPTIONAL(collectableTemplate);
  FIELD(snapToGround);
}
void CollectableSpawn::AtFirstFrame() {
  const engine::Transform& transform = *object->Transform();
  if (collectableTemplate) {
    const Vector3 position = Collectable::GetSpawnPosition(transform.Position(), snapToGround, collectableTemplate);
    const Ref<Collectable> collectable = CreateCollectable(collectableTemplate, position, object->Parent());
    // Replaces the fixed rotation from CreateCollectable, so that a single item faces the way its
    // spawner does.
    collectable->object->Transform()->SetRotation(transform.Rotation());
  }
  object->SetActive(false);
}

// ---- effect on the car

void CollectableFX::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(particles);
}
void CollectableFX::AttachTo(KovraEngine::Vehicles::Vehicle& vehicle) {
  if (!vehicle.MeshCollider) return;
  object->SetParent(vehicle.MeshCollider->object, engine::KeptPose::Local);
  object->Transform()->SetLocalPosition(engine::Vector3Zero);
  object->Transform()->SetLocalRotation({1, 0, 0, 0});
  // The particle systems take the mesh that the vehicle has now, so another vehicle needs another
  // call.
  for (const Ref<engine::ParticleSystem>& particleSystem : object->All<engine::ParticleSystem>(engine::Scope::Descendants))
    particleSystem->settings.mesh = vehicle.MeshCollider->Mesh();
}
void CollectableFX::Play(engine::Color color) {
  for (const Ref<engine::ParticleSystem>& particleSystem : object->All<engine::ParticleSystem>(engine::Scope::Descendants))
    particleSystem->settings.color = particleSystem->settings.otherColor = color;
  particles->Play();
}
