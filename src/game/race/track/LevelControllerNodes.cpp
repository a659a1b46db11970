// Links and measures the driving line. AISteeringNode.h describes its forks and branches.
#include <deque>
#include "core/DzTools.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"

using engine::LogError, engine::Ref;

static constexpr int maxNodes = 1000;  // a line with more nodes than this must contain a loop

// Returns true if the node's distance along the driving line is known. Only the first node has the distance 0.
static bool IsMeasured(const AISteeringNode& node) { return node.trackProgressValue != 0; }

// Where a branch rejoins the line, two nodes lead to the same next node: its prevNode is on the main line, its altPrevNode on the
// branch.
static void LinkNext(AISteeringNode& node, AISteeringNode& next) {
  if (node.isAltPath && !next.altPrevNode) next.altPrevNode = &node;
  if (next.prevNode) return;  // keeps the link to the main line, which is linked first
  next.prevNode = &node;
  next.ComputeSegmentNormals();
}

static void LinkBranch(AISteeringNode& node, AISteeringNode& branch) {
  branch.prevNode = &node;
  if (node.isAltPath && !branch.altPrevNode) branch.altPrevNode = &node;
  branch.ComputeSegmentNormals();
}

// Sets the links to previous nodes, and the directions, from baseNode on. Follows the main line to its end, then each branch to the
// node where it rejoins the main line. After the last branch, it follows the main line a second time, from there to the end. This
// changes nothing, but detects a line that leads in a circle.
void LevelController::doPrevNodeChainLinking(Ref<AISteeringNode> baseNode) {
  std::deque<Ref<AISteeringNode>> branches;  // first nodes of the branches to follow
  Ref<AISteeringNode> node = baseNode;
  for (int steps = 1; node; ++steps) {
    if (steps > maxNodes)
      return LogError("LevelController::doPrevNodeChainLinking ### AISteeringNode prevNode link operation bailed out on the " +
          std::to_string(maxNodes) + " iteration safety check");
    if (const Ref<AISteeringNode> branch = node->altNextNode) {
      LinkBranch(*node, *branch);
      branches.push_back(branch);
    }
    const Ref<AISteeringNode> next = node->nextNode;
    // This part of the line is done if it ends here, rejoins a part that is already linked, or was linked before.
    const bool isPartDone = !next || next->prevNode || IsMeasured(*node);
    if (next) LinkNext(*node, *next);
    node->ComputeSegmentNormals();

    if (isPartDone && !branches.empty()) {
      node = branches.front();
      branches.pop_front();
    } else {
      node = next;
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

// Measures the nodes from baseNode on, then their branches. Stops at the first node that is measured already: there, a branch
// rejoins the line.
// A branch is longer or shorter than the part of the line beside it. So its last node gets the average of its own distance and
// that of the node where it rejoins the line, and a car's progress jumps less there.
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
    if (IsMeasured(*next)) {  // the branch rejoins the line
      node->trackProgressValue += (next->trackProgressValue - node->trackProgressValue) * .5f;
      break;
    }
    node = next;
  }
  for (Ref<AISteeringNode> branch : branches) CalculateNodeChain(branch);
}
