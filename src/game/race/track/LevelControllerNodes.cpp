// Links and measures the driving line. AISteeringNode.h describes its forks and branches.
#include <deque>
#include "engine/core/Log.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"

using engine::LogError, engine::LogWarning, engine::Ref;

static constexpr int maxNodes = 1000;  // a line with more nodes must be an endless loop

// Returns true if the node's distance along the driving line is known. Only the first node has the distance 0.
static bool IsMeasured(const AISteeringNode& node) { return node.trackProgressValue != 0; }

// ---- links to previous nodes, and directions

// Where a branch rejoins the line, two nodes lead to the same next node: its prevNode is on the main line, its altPrevNode on the
// branch.
static void LinkNext(AISteeringNode& node, AISteeringNode& next) {
  if (node.isAltPath && !next.altPrevNode) next.altPrevNode = &node;
  if (!next.prevNode) next.prevNode = &node;  // keeps the link to the main line, which is linked before its branches
}

// Follows the main line to its end, or to a node that is linked already, such as the first one of the next piece of road. Then it
// follows the branches that it has passed, and continues on the main line where the last of them ends.
void LevelController::doPrevNodeChainLinking(Ref<AISteeringNode> baseNode) {
  std::deque<Ref<AISteeringNode>> branches;  // first nodes of the branches to follow
  Ref<AISteeringNode> node = baseNode;
  for (int steps = 1; node; ++steps) {
    if (steps > maxNodes)
      return LogError("LevelController::doPrevNodeChainLinking ### AISteeringNode prevNode link operation bailed out on the " +
          std::to_string(maxNodes) + " iteration safety check");
    node->ComputeSegmentNormals();
    if (const Ref<AISteeringNode> branch = node->altNextNode) {
      branch->prevNode = node;
      LinkNext(*node, *branch);
      branches.push_back(branch);
    }
    const Ref<AISteeringNode> next = node->nextNode;
    const bool isPartDone = !next || next->prevNode || IsMeasured(*node);
    if (next) LinkNext(*node, *next);

    if (isPartDone && !branches.empty()) {
      node = branches.front();
      branches.pop_front();
    } else {
      node = next;
    }
  }
}

// ---- distances along the line

void LevelController::accumulateNodeDistance(AISteeringNode& node) {
  node.trackProgressValue =
      node.prevNode ? node.prevNode->trackProgressValue + engine::Distance(node.Position(), node.prevNode->Position()) : 0;
}

static std::string PieceName(AISteeringNode& node) {
  Ref<KovraEngine::TrackPiece> piece =
      node.object->Get<KovraEngine::TrackPiece>(engine::Scope::Ancestors, engine::Inactive::Include);
  return piece ? piece->object->name : "null";
}

static void LogMissingProgress(AISteeringNode& node) {
  const Ref<AISteeringNode> previous = node.prevNode;
  const std::string previousName = previous ? previous->object->name : "null";
  const std::string previousProgress = previous ? std::to_string(previous->trackProgressValue) : "-";
  LogError("### " + PieceName(node) + " progress Error: 0 progress on " + node.object->name + ". prev: " + previousName +
      " / prev prog: " + previousProgress);
}

// Measures the nodes from baseNode on, then their branches. A branch is longer or shorter than the part of the main line beside it.
// So that a car's progress jumps less at the branch's end, the last node gets the average of both distances.
void LevelController::CalculateNodeChain(Ref<AISteeringNode> baseNode) {
  std::vector<Ref<AISteeringNode>> branches;
  Ref<AISteeringNode> node = baseNode;
  for (int steps = 1; node && steps <= maxNodes; ++steps) {  // doPrevNodeChainLinking has reported lines with more nodes
    if (node->altNextNode) branches.push_back(node->altNextNode);
    accumulateNodeDistance(*node);
    if (!IsMeasured(*node) && node != baseNode) LogMissingProgress(*node);
    Ref<AISteeringNode> next = node->nextNode;
    const bool isLinkedWithItself = next == node;  // a mistake in the level
    if (!next || isLinkedWithItself) break;
    const bool isEndOfBranch = IsMeasured(*next);  // the main line is measured before its branches
    if (isEndOfBranch) {
      node->trackProgressValue += (next->trackProgressValue - node->trackProgressValue) * .5f;
      break;
    }
    node = next;
  }
  for (Ref<AISteeringNode> branch : branches) CalculateNodeChain(branch);
}

// ---- the race on a fixed track

static Ref<AISteeringNode> FindNearestNode(const std::vector<Ref<AISteeringNode>>& nodes, engine::Vector3 position) {
  const auto squaredDistance = [&](const Ref<AISteeringNode>& node) { return engine::SqrMagnitude(node->Position() - position); };
  const auto nearest = std::ranges::min_element(nodes, {}, squaredDistance);
  return nearest == nodes.end() ? nullptr : *nearest;
}

void LevelController::CalculateTrackDistanceValues(engine::Vector3 playerSpawnLocation) {
  if (IsEndless()) return;
  const auto nodes = object->All<AISteeringNode>(engine::Scope::Descendants);
  // Without a finish, searches near the start. The result is usually the same node for both, which is reported below.
  const engine::Vector3 finish = endNode ? PositionOf(*endNode) : playerSpawnLocation + engine::Vector3Forward;
  raceStart = FindNearestNode(nodes, playerSpawnLocation);
  raceEnd = FindNearestNode(nodes, finish);
  if (nodes.empty()) ReportMissingLine();
  else MeasureRace();
  if (raceStart == raceEnd)  // also true if both are missing
    LogError(
        "LevelController::CalculateTrackDistanceValues ### track has the same tart and end node, this will fail on "
        "progress/distance calculations.");
}

void LevelController::MeasureRace() {
  constexpr float unknownDistance = 10000;  // m; length of a race whose finish can't be reached along the driving line
  doPrevNodeChainLinking(raceStart);
  raceStart->AllowRespawnOnNode = true;
  raceStart->trackProgressValue = 0;
  CalculateNodeChain(raceStart);
  const bool isMeasured = raceEnd->trackProgressValue > 0;
  endNodeDistance = isMeasured ? raceEnd->trackProgressValue : unknownDistance;
  if (!isMeasured)
    LogError(
        "LevelController::CalculateTrackDistanceValues ### Race distance did not calculate correctly -- check the track nodes "
        "aren't set in a circular loop accidentally");
}

// Reports that the level has no driving line, and therefore neither a start nor an end.
void LevelController::ReportMissingLine() const {
  const std::string messagePrefix = "LevelController::CalculateTrackDistanceValues ### ";
  LogError(messagePrefix + "track (" + object->name + ") >> coult not calculate start/end steering nodes.");
  LogWarning(messagePrefix + "attempting to guess the start node.");
  LogError(messagePrefix + "FAILED start node >> track has a zero-count AI node list.");
  if (endNode) return;
  LogWarning(messagePrefix + "attempting to guess the end node.");
  LogError(messagePrefix + "FAILED end node >> track has a zero-count AI node list.");
}

// ---- not called by the game yet

float LevelController::GetCumulativeTrackLength() const {
  if (!IsEndless()) return endNodeDistance;
  const Ref<KovraEngine::TrackPiece> last = trackManager->LastTrackPiece();
  const Ref<AISteeringNode> node = last ? last->finalAINode() : nullptr;
  return node ? node->trackProgressValue : 0;
}
