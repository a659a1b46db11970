#include "game/race/track/AISteeringNode.h"
#include "core/Layers.h"
#include "core/QuonLog.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/physics/PhysicsQueries.h"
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
  FIELD(raycast);
  FIELD(leftDirection);
  FIELD(rightDirection);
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

// Calculates the direction of the road: towards the next nodes, or at the end of a line, away from the previous ones.
void AISteeringNode::ComputeSegmentNormals(Vector3& forward, Vector3& right) const {
  Vector3 direction(0);
  int count = 0;
  auto add = [&](Vector3 offset) {
    direction += offset;
    ++count;
  };
  if (nextNode) {
    add(nextNode->Position() - Position());
    if (altNextNode) add(altNextNode->Position() - Position());
  } else {
    if (prevNode) add(Position() - prevNode->Position());
    if (altPrevNode) add(Position() - altPrevNode->Position());
  }
  forward = count ? engine::Normalized(direction / float(count)) : object->Transform()->Forward();
  right = engine::Cross(forward, engine::Vector3Up);  // to the driver's left: sides are named as seen from ahead, see NodeWidth
}

Vector3 AISteeringNode::NearestPointOnLine(Vector3 position) const {
  // Walks along the line to the segment beside the position.
  const AISteeringNode* node = this;
  const auto isPastSegment = [&](const AISteeringNode& start, const AISteeringNode& end) {
    return engine::Dot(position - end.Position(), end.Position() - start.Position()) > 0;
  };
  while (node->nextNode && isPastSegment(*node, *node->nextNode)) node = node->nextNode.Get();
  while (node->prevNode && !isPastSegment(*node->prevNode, *node)) node = node->prevNode.Get();
  if (!node->nextNode) return node->Position();
  const Vector3 start = node->Position();
  const Vector3 segment = node->nextNode->Position() - start;
  const float squaredLength = std::max(engine::SqrMagnitude(segment), .01f);  // a divisor, which must not be 0
  return start + segment * engine::Clamp01(engine::Dot(position - start, segment) / squaredLength);
}

void AISteeringNode::executeLinkedResets() {
  auto reset = [](auto& list) {
    for (auto& item : list) {
      if (item) item->Reset();
      else QuonLog::Log("executeLinkedResets() > SPA was null");  // SPA: set-piece animation, or another linked object
    }
  };
  reset(resetAnimationsOnRespawn);
  reset(resetSequencesOnRespawn);
  reset(resetNodesOnRespawn);
}

bool AISteeringNode::GetRaycastHitForWidth(Vector3 origin, Vector3 direction, engine::RaycastHit& hit) {
  constexpr float rayLength = 500;  // m
  constexpr int roadsideLayers =
      LayerMasks::EngineWall | LayerMasks::EngineGround | LayerMasks::EngineInvisibleWall | LayerMasks::EngineAIWall;
  hit = engine::Physics::Raycast(origin, direction, rayLength, roadsideLayers);
  return bool(hit);
}
