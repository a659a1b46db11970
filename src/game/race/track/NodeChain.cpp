#include <deque>
#include "core/DzTools.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"

using engine::LogError, engine::Ref;

static constexpr int maxNodes = 1000;  // per walk; a longer line must contain a loop

// Follows the line first, then each branch that was passed.
void LevelController::doPrevNodeChainLinking(Ref<AISteeringNode> baseNode) {
  std::deque<Ref<AISteeringNode>> branches;
  Ref<AISteeringNode> node = baseNode;
  for (int steps = 1; node; ++steps) {
    if (steps > maxNodes)
      return LogError(
          "LevelController::doPrevNodeChainLinking ### AISteeringNode prevNode link operation bailed out on the 1000 iteration "
          "safety check");
    if (Ref<AISteeringNode> branch = node->altNextNode) {
      branch->prevNode = node;
      if (node->isAltPath && !branch->altPrevNode) branch->altPrevNode = node;
      branch->ComputeSegmentNormals();
      branches.push_back(branch);
    }
    Ref<AISteeringNode> next = node->nextNode;
    const bool wasLinked = next && next->prevNode;
    if (next && node->isAltPath && !next->altPrevNode) next->altPrevNode = node;  // on a branch, and where it rejoins the line
    if (next && !wasLinked) {
      next->prevNode = node;
      next->ComputeSegmentNormals();
    }
    node->ComputeSegmentNormals();
    // At the end of a line, and where the rest has already been linked, the next branch follows.
    if ((!next || node->trackProgressValue != 0 || wasLinked) && !branches.empty()) {
      node = branches.front();
      branches.pop_front();
    } else {
      node = next;
      if (node && !node->prevNode && node != baseNode) LogError("### " + node->object->name + " has no prevNode");
    }
  }
}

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

// Where a branch rejoins the line, its last node gets the average of its own distance and that of the next node.
void LevelController::CalculateNodeChain(Ref<AISteeringNode> baseNode) {
  std::vector<Ref<AISteeringNode>> branches;
  Ref<AISteeringNode> node = baseNode;
  for (int steps = 1; node && steps <= maxNodes; ++steps) {
    if (node->altNextNode) branches.push_back(node->altNextNode);
    accumulateNodeDistance(*node);
    if (node->trackProgressValue == 0 && node != baseNode) LogMissingProgress(*node);
    Ref<AISteeringNode> next = node->nextNode;
    if (!next || next == node) break;
    if (next->trackProgressValue != 0) {
      node->trackProgressValue += (next->trackProgressValue - node->trackProgressValue) * .5f;
      break;
    }
    node = next;
  }
  for (Ref<AISteeringNode> branch : branches) CalculateNodeChain(branch);
}
