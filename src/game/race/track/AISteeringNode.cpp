/*
 * Derives the direction of the road and the nearest point of the driving line from the links
 * between nodes, and resets the objects that a node lists. The links forward are declared with the
 * node, while prevNode and altPrevNode must have been set before the line is followed backwards.
 * Positions are read afresh at each call, so a moved node counts at once.
 */
#include "game/race/track/AISteeringNode.h"
#include "core/QuonLog.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/setpieces/TriggerableSetPiece.h"
#include "game/race/track/GenericEventNode.h"

using engine::Ref, engine::Vector3;

REGISTER(AISteeringNode);

void NodeWidth::Declare(engine::Declaration& d) {
  FIELD(left);
  FIELD(right);
  FIELD(leftVerge);
  FIELD(rightVerge);
  FIELD(leftDirection);
  FIELD(rightDirection);
  FIELD(raycast);
}

// Each side is cut separately and never below 0: a left of 6 with a leftVerge of 2 becomes 4, and
// a left of 1 with a leftVerge of 1.5 becomes 0.
NodeWidth NodeWidth::BetweenLines() const {
  NodeWidth road = *this;
  road.left = std::max(left - leftVerge, 0.f);
  road.right = std::max(right - rightVerge, 0.f);
  road.leftVerge = road.rightVerge = 0;
  return road;
}

void AISteeringNode::Declare(engine::Declaration& d) {
  Component::Declare(d);
  OPTIONAL(nextNode);
  OPTIONAL(altNextNode);
  FIELD(width);
  FIELD(isAltPath);
  FIELD(isAShortcut);
  FIELD(isAllowedForAI);
  FIELD(recommendMaxSpeed);
  FIELD(recommendedMaxSpeed);
  FIELD(recommendAIBoost);
  FIELD(DriftSpeedMultiplier);
  FIELD(wallAvoidanceMagnitude);
  FIELD(swerveRadius);
  FIELD(allowAirSteer);
  FIELD(wrongWayCorrectionEnabled);
  FIELD(isInTunnel);
  FIELD(resetAnimationsOnRespawn);
  FIELD(resetSequencesOnRespawn);
  FIELD(resetNodesOnRespawn);
}

void AISteeringNode::ComputeSegmentNormals(Vector3& forward, Vector3& right) const {
  const auto offset = [](const AISteeringNode* from, const AISteeringNode* to) {
    return from && to ? to->Position() - from->Position() : engine::Vector3Zero;
  };
  // At a fork, the sum points between both ways. At the end of a line, the road continues as before.
  const Vector3 toNext = offset(this, nextNode.Get()) + offset(this, altNextNode.Get());
  const Vector3 fromPrevious = offset(prevNode.Get(), this) + offset(altPrevNode.Get(), this);
  // Without these links there is no line to take a direction from, so the object's own facing has
  // to do.
  const bool isAlone = !nextNode && !prevNode && !altPrevNode;
  forward = isAlone ? object->Transform()->Forward() : engine::Normalized(nextNode ? toNext : fromPrevious);
  right = engine::Cross(forward, engine::Vector3Up);  // to the driver's left, see NodeWidth
}

// Follows only nextNode and prevNode, so a walk that starts on the main line doesn't enter a
// branch.
Vector3 AISteeringNode::NearestPointOnLine(Vector3 position) const {
  const auto isBeyondSegment = [&](const AISteeringNode& start, const AISteeringNode& end) {
    return engine::Dot(position - end.Position(), end.Position() - start.Position()) > 0;
  };
  // Walks along the line, forwards or back, to the segment beside the position.
  const AISteeringNode* node = this;
  while (node->nextNode && isBeyondSegment(*node, *node->nextNode)) node = node->nextNode.Get();
  while (node->prevNode && !isBeyondSegment(*node->prevNode, *node)) node = node->prevNode.Get();
  if (!node->nextNode) return node->Position();

  const Vector3 start = node->Position();
  const Vector3 segment = node->nextNode->Position() - start;
  const float squaredLength = std::max(engine::SqrMagnitude(segment), .01f);  // a divisor, which must not be 0
  // On a 20 m segment, a position 5 m along it gives 5 * 20 / 400 = .25. The clamp keeps the point
  // on the segment where the fraction is negative, as before the first node or outside a bend.
  return start + segment * engine::Clamp01(engine::Dot(position - start, segment) / squaredLength);
}

// A null entry is logged and skipped, so the entries after it are still reset.
void AISteeringNode::executeLinkedResets() {
  const auto reset = [](const auto& list) {
    for (const auto& item : list) {
      if (item) item->Reset();
      else QuonLog::Log("executeLinkedResets() > SPA was null");  // SPA: an item of one of the three lists
    }
  };
  reset(resetAnimationsOnRespawn);
  reset(resetSequencesOnRespawn);
  reset(resetNodesOnRespawn);
}
