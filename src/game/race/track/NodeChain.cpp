/*
 * Turns the forward links of the steering nodes into a chain that can also be followed backwards,
 * and measures how far along the track each visited node lies. doPrevNodeChainLinking has to run
 * before CalculateNodeChain, because distances are added up through prevNode. Both finish the line
 * before its branches, so that a node where a branch rejoins already belongs to the line.
 */
#include <deque>
#include "core/DzTools.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"

using engine::LogError, engine::Ref;

static constexpr int maxNodes = 1000;  // per walk; a longer line must contain a loop

static void LinkNext(AISteeringNode& node, AISteeringNode& next) {
  // An existing prevNode is kept. Where a branch rejoins, the next node therefore still points
  // back along the line, and the branch is recorded in altPrevNode.
  if (node.isAltPath && !next.altPrevNode) next.altPrevNode = &node;  // on a branch, and where it rejoins the line
  if (next.prevNode) return;
  next.prevNode = &node;
  next.ComputeSegmentNormals();
}

static void LinkBranch(AISteeringNode& node, AISteeringNode& branch) {
  // Set without a check, unlike in LinkNext: the first node of a branch always points back to the
  // node where it forks off.
  branch.prevNode = &node;
  if (node.isAltPath && !branch.altPrevNode) branch.altPrevNode = &node;
  branch.ComputeSegmentNormals();
}

// Follows the line first, then each branch that was passed.
void LevelController::doPrevNodeChainLinking(Ref<AISteeringNode> baseNode) {
  std::deque<Ref<AISteeringNode>> branches;  // first nodes of the branches to follow
  Ref<AISteeringNode> node = baseNode;
  // The steps of the line and of its branches count together towards the limit.
  for (int steps = 1; node; ++steps) {
    if (steps > maxNodes)
      return LogError(
          "LevelController::doPrevNodeChainLinking ### AISteeringNode prevNode link operation bailed out on the 1000 iteration "
          "safety check");
    if (const Ref<AISteeringNode> branch = node->altNextNode) {
      LinkBranch(*node, *branch);
      branches.push_back(branch);
    }
    const Ref<AISteeringNode> next = node->nextNode;
    // Has to be read before LinkNext, which sets prevNode itself; afterwards each next node would
    // seem to have been linked before.
    const bool wasNextLinked = next && next->prevNode;
    if (next) LinkNext(*node, *next);
    node->ComputeSegmentNormals();

    const bool wasMeasured = node->trackProgressValue != 0;
    // The line ends here, joins nodes that were already linked, or was measured by an earlier
    // CalculateNodeChain. The walk then turns to the oldest waiting branch. If none is waiting, it
    // goes on along nextNode until there is no next node.
    const bool isLineComplete = !next || wasNextLinked || wasMeasured;
    if (isLineComplete && !branches.empty()) {
      node = branches.front();
      branches.pop_front();
    } else {
      node = next;
      if (node && !node->prevNode && node != baseNode) LogError("### " + node->object->name + " has no prevNode");
    }
  }
}

// Needs the final value of the previous node, so nodes must be visited in driving order. If that
// node is at 120 m and 15 m away, this one gets 135. Without a previous node the value is 0.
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
  // Stops at the limit without a log entry. Branches are walked by calls of their own, each with a
  // new count.
  for (int steps = 1; node && steps <= maxNodes; ++steps) {
    if (node->altNextNode) branches.push_back(node->altNextNode);
    accumulateNodeDistance(*node);
    if (node->trackProgressValue == 0 && node != baseNode) LogMissingProgress(*node);
    Ref<AISteeringNode> next = node->nextNode;
    // A node linked to itself would otherwise be measured until the limit.
    if (!next || next == node) break;
    // 0 stands for "not measured yet", so any other value shows that the line was already measured
    // there.
    const bool rejoinsLine = next->trackProgressValue != 0;
    if (rejoinsLine) {
      // If the branch arrives at 130 m and the next node is at 120, this node gets 125. Earlier
      // nodes of the branch keep their values.
      node->trackProgressValue += (next->trackProgressValue - node->trackProgressValue) * .5f;
      break;
    }
    node = next;
  }
  // Comes after the loop because a branch recognises the node where it rejoins by its value. If
  // that were still 0, the branch would run on along the line and measure it.
  for (Ref<AISteeringNode> branch : branches) CalculateNodeChain(branch);
}
