// The nodes of the driving line that an AI driver knows. Searching all nodes of the level in each frame would take too long.
// Therefore, the driver has a list of nearby nodes, and searches only this list for the nearest node.
#include "core/Layers.h"
#include "engine/physics/PhysicsQueries.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"

using engine::LogError, engine::Ref, engine::Vector3;

namespace KovraEngine {

// ---- queries

float AISteering::SquaredDistanceTo(const AISteeringNode& node) const {
  return engine::SqrMagnitude(node.Position() - CarPosition());
}

bool AISteering::IsAhead(const AISteeringNode& node) const {
  return engine::Dot(node.object->Transform()->Forward(), node.Position() - CarPosition()) > 0;
}

// Returns true if no wall stands between the car and the point. The line of sight runs 1 m above both.
bool AISteering::CheckLOSToPoint(Vector3 point) const {
  constexpr int obstacles =
      LayerMasks::EngineWall | LayerMasks::EngineGround | LayerMasks::EngineInvisibleWall | LayerMasks::EngineAIWall;
  const Vector3 toPoint = point - CarPosition();
  return !engine::Physics::Raycast(CarPosition() + engine::Vector3Up, toPoint, engine::Magnitude(toPoint), obstacles);
}

// ---- all nodes

void AISteering::AddTrackNodeRange(const Nodes& nodes) {
  for (const Node& node : nodes) {
    if (!node || std::ranges::find(_allNodes, node) != _allNodes.end()) continue;
    _allNodes.push_back(node);
    _nearbyNodes.push_back(node);
  }
}

// Returns the owner of the level's steering nodes.
static Ref<TrackManager> Track() {
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  return race && race->Level() ? race->Level()->trackManager : nullptr;
}

void AISteering::AddMissingLevelNodes() {
  if (!_allNodes.empty()) return;
  const Ref<TrackManager> track = Track();
  if (!track) return;
  LogError("AISteering::AILogic FallBack AI Nodes is empty");
  AddTrackNodeRange(track->allAISteeringNodes);
}

void AISteering::Reset() {
  _allNodes.clear();
  _nearbyNodes.clear();
  _initialSteerBuffer = velCollisionRayProbeP = 0;
  _nearestNode = _nearestNodeInFront = nullptr;
  _farNodeRecheckTimer = -1;  // counts up: the next search is due in 1.5 s; until then, all nodes count as nearby
  _nearNodeCheckTimer = -1;   // counts down: searches in the next frame
  if (Ref<TrackManager> track = Track()) AddTrackNodeRange(track->allAISteeringNodes);
  ResetLTP();
}

void AISteering::InitNodes() {
  UpdateNearbyNodes();
  UpdateNearestNode();
  _isOnAltPath = _nearestNode && _nearestNode->isAltPath;  // keeps the branch on which the car is
  _targetNode = ChooseTargetNode();
}

// ---- nearby nodes

// If no node is nearby, takes the nearest one at any distance.
void AISteering::UpdateNearbyNodes() {
  constexpr float range = 500;     // m
  std::erase(_allNodes, nullptr);  // removes nodes that were destroyed with their track piece
  // tempComparisonVal is only valid during this function, since other drivers overwrite it.
  for (const Node& node : _allNodes) node->tempComparisonVal = SquaredDistanceTo(*node);
  const auto squaredDistance = [](const Node& node) { return node->tempComparisonVal; };

  _nearbyNodes.clear();
  for (const Node& node : _allNodes)
    if (squaredDistance(node) < range * range) _nearbyNodes.push_back(node);
  std::ranges::sort(_nearbyNodes, {}, squaredDistance);
  if (_nearbyNodes.empty() && !_allNodes.empty()) _nearbyNodes = {*std::ranges::min_element(_allNodes, {}, squaredDistance)};
}

void AISteering::UpdateNearestNode() {
  std::erase(_nearbyNodes, nullptr);
  const size_t knownCount = _allNodes.size();  // includes nodes that were destroyed since the last search
  // The list is empty if the car was left far behind, and the road around it has been removed.
  if (_nearbyNodes.empty()) UpdateNearbyNodes();

  const auto squaredDistance = [this](const Node& node) { return SquaredDistanceTo(*node); };
  if (!_nearbyNodes.empty()) {
    _nearestNode = *std::ranges::min_element(_nearbyNodes, {}, squaredDistance);
  } else {
    engine::LogWarning("### AI Agent should have nearby nodes, but doesn't.");
    if (!_nearestNode)
      LogError("AISteering::_nearestNode fallback failed. _allNodes.Count: " + std::to_string(knownCount) +
          " nullNodes: " + std::to_string(knownCount - _allNodes.size()));
  }
  UpdateNearestNodeInFront();
}

// Selects the nearest node ahead of the car if it is visible from the car. Otherwise keeps the previously selected node, even if
// the car has passed it since.
void AISteering::UpdateNearestNodeInFront() {
  float minSquaredDistance = engine::Infinity;
  for (const Node& node : _nearbyNodes) {
    const float squaredDistance = SquaredDistanceTo(*node);
    if (squaredDistance >= minSquaredDistance || !IsAhead(*node)) continue;
    minSquaredDistance = squaredDistance;
    if (CheckLOSToPoint(node->Position())) _nearestNodeInFront = node;
  }
  if (_nearestNodeInFront) return;
  if (!_nearestNode) return LogError("_nearestNodeInFront fallback failed.");

  // No node has been chosen so far: uses the node after the nearest one if it is in sight.
  const Node follower = _nearestNode->nextNode ? _nearestNode->nextNode : _nearestNode;
  if (CheckLOSToPoint(follower->Position())) _nearestNodeInFront = follower;
}

}  // namespace KovraEngine
