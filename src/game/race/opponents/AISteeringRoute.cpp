// How AI drivers choose their way: the branches to take, and the node to aim at. Also finds points of the driving line for other
// systems.
#include "core/RandomNorv.h"
#include "game/data/races/DRace.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/session/GameEngine.h"

using engine::Dot, engine::Normalized, engine::Vector3;

namespace KovraEngine {

// ---- branches. AISteeringNode.h describes how the nodes of a branch are linked.

// Decides at random which branches the driver takes. Decides only once per branch, so that the driver doesn't change its mind.
void AISteering::PreDetermineAltChoicesOnNodeList(const Nodes& nodes) {
  std::erase_if(_pathChoices, [](const PathChoice& choice) { return !choice.branch; });
  const Row<DRace> race = GameEngine::currentRace;
  const float shortcutChance = race ? race->AIShortcutChance : 0;
  for (const Node& node : nodes) {
    const Node branch = node ? node->altNextNode : nullptr;
    if (!branch || !branch->isAllowedForAI) continue;
    const float randomValue = RandomNorv::Value();  // drawn for known branches, too, which keeps the sequence of random numbers
    const bool isTaken = branch->isAShortcut ? randomValue < shortcutChance : randomValue > .5f;
    const bool isKnown = std::ranges::find(_pathChoices, branch, &PathChoice::branch) != _pathChoices.end();
    if (!isKnown) _pathChoices.push_back({branch, isTaken});
  }
}

bool AISteering::HasChosen(Node branch) const {
  const auto choice = std::ranges::find(_pathChoices, branch, &PathChoice::branch);
  return choice != _pathChoices.end() && choice->isTaken;
}

// Point at which drivers look to choose their route. Together with the 1 m that CheckLOSToPoint adds, it is 2 m above the node, so
// that crests and low obstacles don't hide it.
static Vector3 PointAbove(const AISteeringNode& node) { return node.Position() + engine::Vector3Up; }

// Returns whether the driver should follow a branch from now on.
bool AISteering::IsOnAltPath() const {
  const bool isAtEndOfBranch =
      _nearestNode && _nearestNode->isAltPath && _nearestNode->nextNode && !_nearestNode->nextNode->isAltPath;
  if (_isOnAltPath && isAtEndOfBranch) return false;

  // The car may have been pushed from the main line to a branch, or back.
  if (!_targetNode && _nearestNode && _nearestNode->isAltPath != _isOnAltPath) {
    const bool canChange = _isOnAltPath || _nearestNode->isAllowedForAI;
    if (canChange && CheckLOSToPoint(PointAbove(*_nearestNode))) return _nearestNode->isAltPath;
  }
  if (_targetNode && _targetNode->isAltPath) return true;

  // Shortly before a fork, the driver's choice decides.
  constexpr int lookAhead = 3;  // nodes
  Node node = _nearestNode;
  for (int i = 0; i < lookAhead && node; ++i) {
    if (node->altNextNode) return HasChosen(node->altNextNode);
    node = node->nextNode;
  }
  return false;
}

// ---- the next nodes

// Checks the nearest nodes ahead of the car, and returns the furthest visible node among them.
AISteering::Node AISteering::ChooseTargetNode() const {
  constexpr int maxVisible = 3;
  constexpr int maxChecked = 6;
  int visibleCount = 0;
  int checkedCount = 0;
  Node furthest;
  for (const Node& node : _nearbyNodes) {
    if (!node || !IsAhead(*node)) continue;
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

AISteering::Node AISteering::GetNextNode(Node fromNode) const {
  if (!fromNode || !fromNode->nextNode) return nullptr;
  return _isOnAltPath && fromNode->altNextNode ? fromNode->altNextNode : fromNode->nextNode;
}

// ---- points of the driving line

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
  const bool hasLevel = GameEngine::InstanceOrDefault() && GameEngine::Instance()->Level();
  if (!hasLevel || !_nearestNode || !_nearestNode->nextNode) return false;
  const Vector3 positionOnLine = GetCurrentPositionOnSteeringPath();
  data.NavigatorPosition = CarPosition();
  data.NavigatorPositionOnPath = positionOnLine;
  data.NodeA = _nearestNode;
  data.NodeB = _nearestNode->nextNode;
  const Vector3 firstDirection = Normalized(data.NodeB->Position() - data.NodeA->Position());

  // Walks along the line from node to node, starting beside the car.
  float remainingDistance = distance;
  Vector3 reached = positionOnLine;
  for (Node node = _nearestNode; node; node = node->nextNode) {
    const Vector3 direction = Normalized(node->Position() - reached);
    const bool isNodeBehind = Dot(direction, node->object->Transform()->Forward()) < 0;
    if (isNodeBehind) {  // possible for the first node, which is the nearest one in any direction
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
