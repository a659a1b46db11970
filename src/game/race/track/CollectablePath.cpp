#include "game/race/track/CollectablePath.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/Collectable.h"
#include "game/race/track/Paths.h"

using engine::Ref, engine::SceneObject, engine::Vector3;

REGISTER(CollectablePath);
REGISTER(CollectableSpawn);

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

// Adds the positions of the items on a row. rowStart: position of the first one, as a fraction of the row's width.
static void AddRow(std::vector<Vector3>& positions, Vector3 leftEnd, Vector3 rightEnd, float rowStart, int columns) {
  for (int column = 0; column < columns; ++column) {
    const float columnFraction = engine::InverseLerp(0, float(columns - 1), float(column));
    const float positionInRow = engine::Lerp(rowStart, 1 - rowStart, columnFraction);
    positions.push_back(engine::Lerp(leftEnd, rightEnd, positionInRow));
  }
}

std::vector<Vector3> CollectablePath::ItemPositions() const {
  const Ref<KovraEngine::PathBase> path = object->Get<KovraEngine::PathBase>();
  if (!path) return {};
  std::vector<Vector3> positions;
  for (int row = 0; row < rows; ++row) {
    const float rowFraction = engine::InverseLerp(0, float(rows - 1), float(row));
    const float pathFraction = timeRange.Lerp(rowFraction);
    const Vector3 center = path->GetPosition(pathFraction);
    const float rowStart = widthDistribution.Evaluate(rowFraction);
    const bool startsInMiddle = std::abs(rowStart - .5f) < 1e-6f;
    const bool hasSingleItem = width == 0 || startsInMiddle;  // several items would be in the same place
    if (hasSingleItem) {
      positions.push_back(center);
      continue;
    }
    const Vector3 halfRow = path->GetRotation(pathFraction) * engine::Vector3Right * (width / 2);
    AddRow(positions, center - halfRow, center + halfRow, rowStart, columns);
  }
  return positions;
}

engine::Routine CollectablePath::Spawn() {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  // Waits until the race is loaded, since the ground is incomplete before.
  while (snapToGround && race && race->raceSetupState() == GameEngine::RaceSetupState::Loading) co_await engine::NextFrame();

  const std::vector<Vector3> positions = collectableTemplate ? ItemPositions() : std::vector<Vector3>();
  for (size_t i = 0; i < positions.size(); ++i) {
    // A path with a single item has no bonus, since there is nothing to collect before it.
    const bool isBonus = bonusTemplate && i > 0 && i + 1 == positions.size();
    const Ref<Collectable> prefab = isBonus ? bonusTemplate : collectableTemplate;
    const Ref<Collectable> collectable =
        CreateCollectable(prefab, Collectable::GetSpawnPosition(positions[i], snapToGround, prefab), object->Parent());
    collectable->path = this;
    collectable->pathIndex = int(i);
    if (isBonus) {
      bonusCollectable = collectable;
      collectable->object->SetActive(false);
    }
  }
  lastBonusIndex = std::max(int(positions.size()) - 1, 0);
  object->SetActive(false);  // only the path: its items are children of the parent, and go on calling OnCollect
}

// Counts a collected item. Skipping an item, or collecting one out of order, forfeits the bonus.
void CollectablePath::OnCollect(int index) {
  if (index != bonusIndex) return;
  ++bonusIndex;
  const bool isBonusEarned = bonusIndex == lastBonusIndex;
  if (!isBonusEarned) return;
  if (const Ref<Collectable> bonus = std::exchange(bonusCollectable, nullptr)) bonus->object->SetActive(true);
}

// ---- a single collectable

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
    collectable->object->Transform()->SetRotation(transform.Rotation());
  }
  object->SetActive(false);
}
