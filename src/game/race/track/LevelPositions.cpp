/*
 * Hands out the nodes at which cars are placed, and finds the finish of a level. Spawn points are
 * either read in place or taken out of their list through RemoveNode, after which later calls no
 * longer find them there. Without a suitable node the getters return null, so callers have to
 * check the result.
 */
#include "core/RandomNorv.h"
#include "engine/core/Log.h"
#include "engine/core/Transform.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/LevelController.h"

using engine::LogError, engine::Ref, engine::Scope;

// Copies the node before erase, which would invalidate a reference into the list. The rest keep
// their order. An index outside the list makes at() throw.
LevelController::Node LevelController::RemoveNode(std::vector<Node>& list, size_t index) {
  Node node = list.at(index);
  list.erase(list.begin() + ptrdiff_t(index));
  return node;
}

// Advances an index and leaves the nodes in the list. After the last node it returns null rather
// than starting over.
LevelController::Node LevelController::getNextSpawnPoint() {
  if (_spawnPointIndex < _spawnPoints.size()) return _spawnPoints[_spawnPointIndex++];
  LogError("LevelController::getNextSpawnPoint### Level has no spawn points remaining");
  return nullptr;
}

LevelController::Node LevelController::getSpawnPointByIndex(int index, SpawnPointOptions options) {
  if (_spawnPoints.empty()) {
    LogError("LevelController::getSpawnPointByIndex ### Level has no spawn points remaining");
    return nullptr;
  }
  // Clamps instead of failing: with 5 points, index 7 gives the last one (4) and -2 gives the
  // first. The check for an empty list has to come first, since size() - 1 would wrap around.
  const size_t validIndex = std::min(size_t(std::max(index, 0)), _spawnPoints.size() - 1);
  return options.removePointFromList ? RemoveNode(_spawnPoints, validIndex) : _spawnPoints[validIndex];
}

// The small deduction keeps even a random value of 1 inside the list: with 4 nodes, 3.9999 is cut
// to 3. For counts so large that float loses the deduction, min() still limits the result. The
// count must not be 0.
static size_t RandomIndex(size_t count) { return std::min(size_t(RandomNorv::Value() * (float(count) - .0001f)), count - 1); }

LevelController::Node LevelController::getRandomSpawnPoint() {
  if (_spawnPoints.empty()) {
    LogError("LevelController::getRandomSpawnPoint ### Level has no spawn points remaining");
    return nullptr;
  }
  return RemoveNode(_spawnPoints, RandomIndex(_spawnPoints.size()));
}

LevelController::Node LevelController::getNextTakedownSpawnPoint() {
  if (_takedownSpawnPoints.empty()) {
    LogError("LevelController::getNextTakedownSpawnPoint ### Level has no takedown spawn points remaining");
    return nullptr;
  }
  return RemoveNode(_takedownSpawnPoints, 0);
}

LevelController::Node LevelController::getRandomTakedownSpawnPoint() {
  if (_takedownSpawnPoints.empty()) {
    LogError("LevelController::getRandomTakedownSpawnPoint  ### Level has no takedown spawn points remaining");
    return nullptr;
  }
  return RemoveNode(_takedownSpawnPoints, RandomIndex(_takedownSpawnPoints.size()));
}

void LevelController::RemovePlayerSpawnNodes() {
  // Searches the objects below the level rather than _spawnPoints, so nodes already taken out of
  // that list are found too.
  for (Node node : object->All<GenericEventNode>(Scope::Descendants))
    if (node->nodeType == NODE_TYPE::spawnPoint) node->Destroy();
}

// ---- the finish

LevelController::Node LevelController::GetFinishLineNode() const {
  if (!endNode) LogError("LevelController::GetFinishLineNode ### Level has no end point");
  return endNode;
}

Ref<engine::Transform> LevelController::GetFinishLine() const {
  if (!endNode) {
    LogError("LevelController::GetFinishLine ### Level has no end point");
    return nullptr;
  }
  return endNode->object->Transform();
}

Ref<engine::Transform> LevelController::GetPositionSpawnJustBeforeFinishLine() const {
  if (!endNode) {
    LogError("LevelController::getClosestPreviousSpawnPointToFinish: The End is null");
    return nullptr;
  }
  // Runs from the back and stops at index 1, since the node at 0 has no predecessor. If the end
  // node is at index 4, the result is the transform of node 3. If the end node is not in the list,
  // the result is null, without a log entry.
  for (size_t i = _spawnPoints.size(); i-- > 1;)
    if (_spawnPoints[i] == endNode && _spawnPoints[i - 1]) return _spawnPoints[i - 1]->object->Transform();
  return nullptr;
}
