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

LevelController::EventNode LevelController::RemoveNode(std::vector<EventNode>& list, size_t index) {
  EventNode node = list.at(index);
  list.erase(list.begin() + ptrdiff_t(index));
  return node;
}

static bool ReportIfEmpty(const std::vector<LevelController::EventNode>& list, const char* message) {
  if (list.empty()) LogError(message);
  return list.empty();
}

// The player's start position is chosen by its index, and removed from the list. The rivals then take the remaining ones in order.
LevelController::EventNode LevelController::getNextSpawnPoint() {
  if (_spawnPointIndex < _spawnPoints.size()) return _spawnPoints[_spawnPointIndex++];
  LogError("LevelController::getNextSpawnPoint### Level has no spawn points remaining");
  return nullptr;
}

LevelController::EventNode LevelController::getSpawnPointByIndex(int index, SpawnPointOptions options) {
  if (ReportIfEmpty(_spawnPoints, "LevelController::getSpawnPointByIndex ### Level has no spawn points remaining")) return nullptr;
  const size_t validIndex = std::min(size_t(std::max(index, 0)), _spawnPoints.size() - 1);
  return options.removePointFromList ? RemoveNode(_spawnPoints, validIndex) : _spawnPoints[validIndex];
}

LevelController::EventNode LevelController::getNextTakedownSpawnPoint() {
  constexpr const char* message = "LevelController::getNextTakedownSpawnPoint ### Level has no takedown spawn points remaining";
  return ReportIfEmpty(_takedownSpawnPoints, message) ? nullptr : RemoveNode(_takedownSpawnPoints, 0);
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

static size_t RandomIndex(size_t count) { return RandomNorv::IndexBelow(count, RandomNorv::Value()); }

LevelController::EventNode LevelController::getRandomSpawnPoint() {
  if (ReportIfEmpty(_spawnPoints, "LevelController::getRandomSpawnPoint ### Level has no spawn points remaining")) return nullptr;
  return RemoveNode(_spawnPoints, RandomIndex(_spawnPoints.size()));
}

LevelController::EventNode LevelController::getRandomTakedownSpawnPoint() {
  constexpr const char* message = "LevelController::getRandomTakedownSpawnPoint  ### Level has no takedown spawn points remaining";
  if (ReportIfEmpty(_takedownSpawnPoints, message)) return nullptr;
  return RemoveNode(_takedownSpawnPoints, RandomIndex(_takedownSpawnPoints.size()));
}

void LevelController::RemovePlayerSpawnNodes() {
  for (EventNode node : object->All<GenericEventNode>(Scope::Descendants))
    if (node->nodeType == NODE_TYPE::spawnPoint) node->Destroy();
}

LevelController::EventNode LevelController::GetFinishLineNode() const {
  if (!endNode) LogError("LevelController::GetFinishLineNode ### Level has no end point");
  return endNode;
}

Ref<engine::Transform> LevelController::GetPositionSpawnJustBeforeFinishLine() const {
  if (!endNode) {
    LogError("LevelController::getClosestPreviousSpawnPointToFinish: The End is null");
    return nullptr;
  }
  for (size_t i = _spawnPoints.size(); i-- > 1;)
    if (_spawnPoints[i] == endNode && _spawnPoints[i - 1]) return _spawnPoints[i - 1]->object->Transform();
  return nullptr;
}

static void AlignWithGround(engine::Transform& transform) {
  constexpr float searchHeight = 2, groundRay = 1000;  // m
  const engine::RaycastHit ground =
      engine::Physics::RaycastDown(transform.Position() + engine::Vector3Up * searchHeight, groundRay, LayerMasks::EngineGround);
  if (ground) transform.SetRotation(engine::FromToRotation(transform.Up(), ground.normal) * transform.Rotation());
}

// Places an object on the driving line, at that distance from its start, and turns it along the road.
void LevelController::SetPositionAtDistance(Ref<engine::Transform> t, float distance) const {
  Ref<AISteeringNode> node = raceStart;
  if (!node && trackManager && !trackManager->ActiveTrackPieces().empty())
    node = trackManager->ActiveTrackPieces().front()->firstAINode();
  if (!node) return LogError("LevelController::SetPositionAtDistance Placement FAILED");
  constexpr int maxSteps = 50;  // limits the search, since the nodes may form a circle
  for (int steps = 0; steps < maxSteps && node->trackProgressValue < distance && node->nextNode; ++steps) node = node->nextNode;

  engine::Vector3 position = node->Position();
  engine::Quaternion rotation = node->object->Transform()->Rotation();
  if (Ref<AISteeringNode> previousNode = node->prevNode) {
    const float length = node->trackProgressValue - previousNode->trackProgressValue;
    const float fraction = length != 0 ? engine::Clamp01((distance - previousNode->trackProgressValue) / length) : 0;
    position = engine::Lerp(previousNode->Position(), position, fraction);
    rotation = engine::Slerp(previousNode->object->Transform()->Rotation(), rotation, fraction);
  }

  const bool isThereAlready = t->Position() == position;  // an error, since callers want to move the object
  if (isThereAlready) LogError("LevelController::SetPositionAtDistance Placement FAILED");
  t->SetPositionAndRotation(position, rotation);
  AlignWithGround(*t);
}
