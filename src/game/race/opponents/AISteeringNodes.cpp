// How AI drivers find their way: they know the nodes of the driving line around them, choose branches, and look for points ahead.
#include "core/Layers.h"
#include "core/RandomNorv.h"
#include "core/Timers.h"
#include "engine/physics/PhysicsQueries.h"
#include "game/data/races/DRace.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"

using engine::Dot, engine::LogError, engine::Normalized, engine::Ref, engine::Vector3;

namespace KovraEngine {

static constexpr int sightMask =
    LayerMasks::EngineWall | LayerMasks::EngineGround | LayerMasks::EngineInvisibleWall | LayerMasks::EngineAIWall;
static constexpr float farNodeRecheckInterval = .5f;  // s
static constexpr float nearbyDistance = 500;          // m

// Point at which drivers look to choose their route. Together with the 1 m that CheckLOSToPoint adds, it is 2 m above the node, so
// that crests and low obstacles don't hide it.
static Vector3 PointAbove(const AISteeringNode& node) { return node.Position() + engine::Vector3Up; }

static bool LiesAhead(const AISteeringNode& node, Vector3 position) {
  return Dot(node.object->Transform()->Forward(), node.Position() - position) > 0;
}

static float SquaredDistance(const AISteeringNode& node, Vector3 position) {
  return engine::SqrMagnitude(node.Position() - position);
}

// Returns true if no wall stands between the car and the point. The line of sight runs 1 m above both.
bool AISteering::CheckLOSToPoint(Vector3 point) const {
  const Vector3 toPoint = point - CarPosition();
  return !engine::Physics::Raycast(CarPosition() + engine::Vector3Up, toPoint, engine::Magnitude(toPoint), sightMask);
}

// ---- known nodes

void AISteering::AddTrackNodeRange(const std::vector<Node>& nodes) {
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

// Collects the nodes within nearbyDistance, the nearest first. Forgets nodes that were destroyed with their track piece.
// tempComparisonVal is only valid during this function, since other drivers overwrite it.
void AISteering::UpdateNearbyNodes() {
  std::erase_if(_allNodes, [](const Node& node) { return !node; });
  _nearbyNodes.clear();
  const Vector3 position = CarPosition();
  for (const Node& node : _allNodes) {
    node->tempComparisonVal = SquaredDistance(*node, position);
    if (node->tempComparisonVal < nearbyDistance * nearbyDistance) _nearbyNodes.push_back(node);
  }
  const auto distance = [](const Node& node) { return node->tempComparisonVal; };
  if (!_nearbyNodes.empty()) std::ranges::sort(_nearbyNodes, {}, distance);
  else if (!_allNodes.empty()) _nearbyNodes = {*std::ranges::min_element(_allNodes, {}, distance)};
}

void AISteering::SearchAllNodesForNearest() {
  const size_t knownCount = _allNodes.size();
  const size_t missingCount = std::erase_if(_allNodes, [](const Node& node) { return !node; });
  const auto squaredDistance = [&](const Node& node) { return SquaredDistance(*node, CarPosition()); };
  const auto nearest = std::ranges::min_element(_allNodes, {}, squaredDistance);
  if (nearest != _allNodes.end()) _nearestNode = *nearest;
  else
    LogError("AISteering::_nearestNode fallback failed. _allNodes.Count: " + std::to_string(knownCount) +
        " nullNodes: " + std::to_string(missingCount));
}

void AISteering::UpdateNearestNode() {
  std::erase_if(_nearbyNodes, [](const Node& node) { return !node; });
  // The list is empty if the car was left far behind, and the road around it has been removed.
  if (_nearbyNodes.empty()) UpdateNearbyNodes();
  if (_nearbyNodes.empty()) engine::LogWarning("### AI Agent should have nearby nodes, but doesn't.");

  const auto squaredDistance = [&](const Node& node) { return SquaredDistance(*node, CarPosition()); };
  const auto nearest = std::ranges::min_element(_nearbyNodes, {}, squaredDistance);
  if (nearest != _nearbyNodes.end()) _nearestNode = *nearest;
  if (!_nearestNode) SearchAllNodesForNearest();
  UpdateNearestNodeInFront();
}

// Selects the nearest node ahead of the car if it is visible from the car. Otherwise keeps the previously selected node, even if
// the car has passed it since.
void AISteering::UpdateNearestNodeInFront() {
  float minSquaredDistance = engine::Infinity;
  for (const Node& node : _nearbyNodes) {
    const float squaredDistance = SquaredDistance(*node, CarPosition());
    if (squaredDistance >= minSquaredDistance || !LiesAhead(*node, CarPosition())) continue;
    minSquaredDistance = squaredDistance;
    if (CheckLOSToPoint(node->Position())) _nearestNodeInFront = node;
  }
  if (_nearestNodeInFront) return;
  if (!_nearestNode) return LogError("_nearestNodeInFront fallback failed.");

  // No node has been chosen so far: uses the node after the nearest one if it is in sight.
  const Node follower = _nearestNode->nextNode ? _nearestNode->nextNode : _nearestNode;
  if (CheckLOSToPoint(follower->Position())) _nearestNodeInFront = follower;
}

void AISteering::UpdateTrackNodes() {
  _farNodeRecheckTimer += Timers::GameDT();
  if (_farNodeRecheckTimer > farNodeRecheckInterval || _nearbyNodes.size() <= 2) {
    _farNodeRecheckTimer = 0;
    UpdateNearbyNodes();
  }
  _targetNode = ChooseTargetNode();
  _nearNodeCheckTimer -= Timers::GameDT();
  if (_nearNodeCheckTimer >= 0) return;
  _nearNodeCheckTimer = nearNodeCheckInterval;
  UpdateNearestNode();
  if (_nearestNode) _currentSwerveRadius = _nearestNode->swerveRadius;
}

// ---- choice of the route

// Returns the furthest visible node among the nearest ones ahead.
AISteering::Node AISteering::ChooseTargetNode() const {
  constexpr int maxVisible = 3, maxChecked = 6;
  Node furthest;
  int checkedCount = 0, visibleCount = 0;
  for (const Node& node : _nearbyNodes) {
    if (!node || !LiesAhead(*node, CarPosition())) continue;
    // On a branch, the nodes of the branch count, and the fork at which it begins.
    const bool isOnRoute = _isOnAltPath ? node->isAltPath || node->altNextNode : !node->isAltPath;
    if (!isOnRoute) continue;
    ++checkedCount;
    if (!CheckLOSToPoint(PointAbove(*node))) continue;
    ++visibleCount;
    if (!furthest || node->trackProgressValue >= furthest->trackProgressValue) furthest = node;
    if (visibleCount == maxVisible || checkedCount >= maxChecked) break;
  }
  return furthest;
}

// Decides at random which branches the driver takes. Decides only once per branch, so that the driver doesn't change its mind.
void AISteering::PreDetermineAltChoicesOnNodeList(const std::vector<Node>& nodes) {
  std::erase_if(_pathChoices, [](const PathChoice& choice) { return !choice.branch; });
  const Row<DRace> race = GameEngine::currentRace;
  const float shortcutChance = race ? race->AIShortcutChance : 0;
  for (const Node& node : nodes) {
    const Node branch = node ? node->altNextNode : nullptr;
    if (!branch || !branch->isAllowedForAI) continue;
    const float randomValue = RandomNorv::Value();  // drawn for known branches, too, which keeps the sequence of random numbers
    const bool isTaken = branch->isAShortcut ? randomValue < shortcutChance : randomValue > .5f;
    if (std::ranges::find(_pathChoices, branch, &PathChoice::branch) == _pathChoices.end())
      _pathChoices.push_back({branch, isTaken});
  }
}

bool AISteering::HasChosen(Node branch) const {
  const auto choice = std::ranges::find(_pathChoices, branch, &PathChoice::branch);
  return choice != _pathChoices.end() && choice->isTaken;
}

// Returns whether the driver should follow a side branch from now on.
bool AISteering::IsOnAltPath() const {
  Node node = _nearestNode;
  const bool isAtEndOfBranch = node && node->isAltPath && node->nextNode && !node->nextNode->isAltPath;
  if (_isOnAltPath && isAtEndOfBranch) return false;

  // The car may have been pushed from one branch to the other.
  if (!_targetNode && node && node->isAltPath != _isOnAltPath) {
    const bool canChange = _isOnAltPath || node->isAllowedForAI;
    if (canChange && CheckLOSToPoint(PointAbove(*node))) return node->isAltPath;
  }
  if (_targetNode && _targetNode->isAltPath) return true;

  // Shortly before a fork, the result depends on whether the driver has chosen the alternative path.
  constexpr int lookAhead = 3;  // nodes
  for (int ahead = 0; ahead < lookAhead && node; ++ahead) {
    if (node->altNextNode) return HasChosen(node->altNextNode);
    node = node->nextNode;
  }
  return false;
}

AISteering::Node AISteering::GetNextNode(Node fromNode) const {
  if (!fromNode || !fromNode->nextNode) return nullptr;
  return _isOnAltPath && fromNode->altNextNode ? fromNode->altNextNode : fromNode->nextNode;
}

// ---- points on the driving line

// Projects the position onto the line through `from` and `to`.
static Vector3 ProjectOnLine(Vector3 from, Vector3 to, Vector3 position) {
  const Vector3 direction = Normalized(to - from);
  return from + direction * Dot(position - from, direction);
}

Vector3 AISteering::GetCurrentPositionOnSteeringPath() const {
  if (!_nearestNode || !_nearestNode->nextNode) return CarPosition();
  return ProjectOnLine(_nearestNode->Position(), _nearestNode->nextNode->Position(), CarPosition());
}

bool AISteering::TryFindPointAheadOnSteeringPath(float distance, AheadPointData& data) const {
  data = {};
  if (!GameEngine::InstanceOrDefault() || !GameEngine::Instance()->Level() || !_nearestNode || !_nearestNode->nextNode)
    return false;
  data.NodeA = _nearestNode;
  data.NodeB = _nearestNode->nextNode;
  const Vector3 positionOnLine = ProjectOnLine(data.NodeA->Position(), data.NodeB->Position(), CarPosition());
  const Vector3 firstDirection = Normalized(data.NodeB->Position() - data.NodeA->Position());
  data.NavigatorPosition = CarPosition();
  data.NavigatorPositionOnPath = positionOnLine;

  // Walks along the line from node to node, starting beside the car.
  float remainingDistance = distance;
  Vector3 reached = positionOnLine;
  for (Node node = _nearestNode; node; node = node->nextNode) {
    const Vector3 direction = Normalized(node->Position() - reached);
    const bool hasPassedNode = Dot(direction, node->object->Transform()->Forward()) < 0;
    if (hasPassedNode) {  // the nearest node can be behind the car
      reached = positionOnLine;
      continue;
    }
    const float length = engine::Distance(node->Position(), reached);
    if (remainingDistance <= length) {
      data.Position = reached + direction * remainingDistance;
      data.Forward = direction;
      return true;
    }
    remainingDistance -= length;
    reached = node->Position();
    data.NodeA = node;
    data.NodeB = node->nextNode;
  }
  // The road is too short: continues straight from the car, in the direction of the line beside it.
  data.Position = positionOnLine + firstDirection * distance;
  data.Forward = firstDirection;
  return true;
}

}  // namespace KovraEngine
