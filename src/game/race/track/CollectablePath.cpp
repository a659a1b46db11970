#include "game/race/track/CollectablePath.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/Collectable.h"
#include "game/race/track/Paths.h"

using engine::Ref, engine::SceneObject, engine::Vector3;

REGISTER(CollectablePath);
REGISTER(CollectableSpawn);

static Ref<Collectable> CreateCollectable(
    Ref<Collectable> prefab, Ref<SceneObject> parent, Vector3 position, engine::Quaternion rotation) {
  const Ref<Collectable> collectable = prefab->object->Copy(parent)->Get<Collectable>();
  collectable->object->Transform()->SetPositionAndRotation(position, rotation);
  return collectable;
}

// ---- items along a path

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

engine::Routine CollectablePath::Spawn() {
  // The ground is incomplete until the race is loaded.
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  while (snapToGround && race && race->raceSetupState() == GameEngine::RaceSetupState::Loading) co_await engine::NextFrame();

  if (collectableTemplate) CreateItems();
  object->SetActive(false);  // doesn't deactivate the items, which are children of the parent and still call OnCollect
}

void CollectablePath::CreateItems() {
  const engine::Quaternion unrotated(1, 0, 0, 0);
  const std::vector<Vector3> positions = ItemPositions();
  lastIndex = int(positions.size()) - 1;
  for (int index = 0; index <= lastIndex; ++index) {
    // A path with a single item has no bonus, since there is nothing to collect before it.
    const bool isBonus = bonusTemplate && index == lastIndex && index > 0;
    const Ref<Collectable> prefab = isBonus ? bonusTemplate : collectableTemplate;
    const Vector3 position = Collectable::GetSpawnPosition(positions[size_t(index)], snapToGround, prefab);
    const Ref<Collectable> item = CreateCollectable(prefab, object->Parent(), position, unrotated);
    item->path = this;
    item->pathIndex = index;
    if (!isBonus) continue;
    bonusCollectable = item;
    item->object->SetActive(false);
  }
}

// Skipping an item, or collecting one out of order, forfeits the bonus.
void CollectablePath::OnCollect(int index) {
  if (index != expectedIndex) return;
  ++expectedIndex;
  if (expectedIndex == lastIndex && bonusCollectable) bonusCollectable->object->SetActive(true);
}

// Adds the positions of the items in a row. start: where the first item stands; 0: left end, 1: right end
static void AddRow(std::vector<Vector3>& positions, Vector3 leftEnd, Vector3 rightEnd, float start, int columns) {
  for (int column = 0; column < columns; ++column) {
    const float columnFraction = engine::InverseLerp(0, float(columns - 1), float(column));
    const float positionInRow = engine::Lerp(start, 1 - start, columnFraction);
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
    const float start = widthDistribution.Evaluate(rowFraction);
    const bool startsInMiddle = std::abs(start - .5f) < 1e-6f;
    if (width == 0 || startsInMiddle) {  // several items would stand in the same place
      positions.push_back(center);
      continue;
    }
    const Vector3 halfRow = path->GetRotation(pathFraction) * engine::Vector3Right * (width / 2);
    AddRow(positions, center - halfRow, center + halfRow, start, columns);
  }
  return positions;
}

// ---- a single item

void CollectableSpawn::Declare(engine::Declaration& d) {
  Component::Declare(d);
  OPTIONAL(collectableTemplate);
  FIELD(snapToGround);
}

void CollectableSpawn::AtFirstFrame() {
  const engine::Transform& transform = *object->Transform();
  if (collectableTemplate) {
    const Vector3 position = Collectable::GetSpawnPosition(transform.Position(), snapToGround, collectableTemplate);
    CreateCollectable(collectableTemplate, object->Parent(), position, transform.Rotation());
  }
  object->SetActive(false);
}
