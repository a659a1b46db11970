/*
 * Hands out the start positions and the finish that GatherNodes collected, and places objects
 * along the driving line. The lists are used up in two ways: some functions remove the returned
 * node, while getNextSpawnPoint only advances _spawnPointIndex. Removal moves the later nodes
 * forward, so the player's position has to be taken before the rivals ask for theirs. Placement
 * needs nodes that are linked and measured already, since it searches them by trackProgressValue.
 */
#include "core/Layers.h"
#include "core/RandomNorv.h"
#include "engine/core/Log.h"
#include "engine/core/Transform.h"
#include "engine/physics/PhysicsQueries.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"

using engine::LogError, engine::Ref, engine::Scope;

// ---- start positions

using EventNode = LevelController::EventNode;

static EventNode TakeNode(std::vector<EventNode>& list, size_t index) {
  // Copied before its entry is erased. The rest keep their order: taking index 1 from a, b, c
  // returns b and leaves a, c.
  const EventNode node = list.at(index);
  list.erase(list.begin() + ptrdiff_t(index));
  return node;
}

static EventNode ReportMissing(const char* message) {
  LogError(message);
  return nullptr;
}

// The player's start position is chosen by its index, and removed from the list. The rivals then get the remaining ones in order.
EventNode LevelController::getSpawnPointByIndex(int index, SpawnPointOptions options) {
  if (_spawnPoints.empty()) return ReportMissing("LevelController::getSpawnPointByIndex ### Level has no spawn points remaining");
  // Clamps the index: with 4 positions, -1 becomes 0 and 7 becomes 3. The cast comes after the
  // maximum, as a negative int would turn into a huge size_t. The list mustn't be empty, or size()
  // - 1 would wrap around.
  const size_t validIndex = std::min(size_t(std::max(index, 0)), _spawnPoints.size() - 1);
  return options.removePointFromList ? TakeNode(_spawnPoints, validIndex) : _spawnPoints[validIndex];
}

EventNode LevelController::getNextSpawnPoint() {
  if (_spawnPointIndex >= _spawnPoints.size())
    return ReportMissing("LevelController::getNextSpawnPoint### Level has no spawn points remaining");
  // Removing an earlier entry doesn't move this index back: if a of a, b, c was returned and is
  // then removed, the next call returns c and skips b.
  return _spawnPoints[_spawnPointIndex++];
}

EventNode LevelController::getNextTakedownSpawnPoint() {
  if (_takedownSpawnPoints.empty())
    return ReportMissing("LevelController::getNextTakedownSpawnPoint ### Level has no takedown spawn points remaining");
  return TakeNode(_takedownSpawnPoints, 0);
}

// ---- the finish

Ref<engine::Transform> LevelController::GetFinishLine() const {
  if (endNode) return endNode->object->Transform();
  LogError("LevelController::GetFinishLine ### Level has no end point");
  return nullptr;
}

void LevelController::ResetFinish(Ref<KovraEngine::DriftCar> car) {
  if (endNode) endNode->ResetCar(car);
}

// ---- not called by the game yet

EventNode LevelController::getRandomSpawnPoint() {
  if (_spawnPoints.empty()) return ReportMissing("LevelController::getRandomSpawnPoint ### Level has no spawn points remaining");
  return TakeNode(_spawnPoints, RandomNorv::RandomIndex(_spawnPoints.size()));
}

EventNode LevelController::getRandomTakedownSpawnPoint() {
  if (_takedownSpawnPoints.empty())
    return ReportMissing("LevelController::getRandomTakedownSpawnPoint  ### Level has no takedown spawn points remaining");
  return TakeNode(_takedownSpawnPoints, RandomNorv::RandomIndex(_takedownSpawnPoints.size()));
}

void LevelController::RemovePlayerSpawnNodes() {
  for (EventNode node : object->All<GenericEventNode>(Scope::Descendants))
    if (node->nodeType == NODE_TYPE::spawnPoint) node->Destroy();
}

EventNode LevelController::GetFinishLineNode() const {
  if (!endNode) LogError("LevelController::GetFinishLineNode ### Level has no end point");
  return endNode;
}

Ref<engine::Transform> LevelController::GetPositionSpawnJustBeforeFinishLine() const {
  if (!endNode) {
    LogError("LevelController::getClosestPreviousSpawnPointToFinish: The End is null");
    return nullptr;
  }
  // Visits the indices from the last down to 1, since index 0 has no position before it. With an
  // empty list, the loop doesn't run.
  for (size_t i = _spawnPoints.size(); i-- > 1;)
    if (_spawnPoints[i] == endNode && _spawnPoints[i - 1]) return _spawnPoints[i - 1]->object->Transform();
  return nullptr;
}

static void AlignWithGround(engine::Transform& transform) {
  constexpr float searchHeight = 2, groundRay = 1000;  // m
  const engine::RaycastHit ground =
      engine::Physics::RaycastDown(transform.Position() + engine::Vector3Up * searchHeight, groundRay, LayerMasks::EngineGround);
  // Tilts the object until its up axis matches the ground's normal. Without ground, it keeps its
  // rotation.
  if (ground) transform.SetRotation(engine::FromToRotation(transform.Up(), ground.normal) * transform.Rotation());
}

// Places an object on the driving line, at that distance from its start, and turns it along the road.
void LevelController::SetPositionAtDistance(Ref<engine::Transform> t, float distance) const {
  const Ref<KovraEngine::TrackPiece> firstPiece = FirstPiece();
  // raceStart is set only on fixed tracks; on endless ones, the search begins at the first piece
  // that still exists.
  Ref<AISteeringNode> node = !raceStart && firstPiece ? firstPiece->firstAINode() : raceStart;
  if (!node) return LogError("LevelController::SetPositionAtDistance Placement FAILED");
  constexpr int maxSteps = 50;  // limits the search, since the nodes may form a circle
  for (int steps = 0; steps < maxSteps && node->trackProgressValue < distance && node->nextNode; ++steps) node = node->nextNode;

  engine::Vector3 position = node->Position();
  engine::Quaternion rotation = node->object->Transform()->Rotation();
  if (const Ref<AISteeringNode> previous = node->prevNode) {
    const float length = node->trackProgressValue - previous->trackProgressValue;
    // Between nodes at 120 and 150, a distance of 135 gives 0.5. Clamping keeps the object on this
    // segment if the distance lies outside it, and the test prevents a division by 0 if both nodes
    // have the same distance.
    const float fraction = length != 0 ? engine::Clamp01((distance - previous->trackProgressValue) / length) : 0;
    position = engine::Lerp(previous->Position(), position, fraction);
    rotation = engine::Slerp(previous->object->Transform()->Rotation(), rotation, fraction);
  }

  const bool isThereAlready = t->Position() == position;  // an error, since callers want to move the object
  if (isThereAlready) LogError("LevelController::SetPositionAtDistance Placement FAILED");
  t->SetPositionAndRotation(position, rotation);
  // Has to follow the move, because the ray starts from the object's new position.
  AlignWithGround(*t);
}
