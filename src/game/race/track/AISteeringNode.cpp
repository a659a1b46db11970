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

static constexpr float maxRayLength = 500;  // m
static constexpr float sampleStep = 5;      // m along the line, between measurements of the width
static constexpr int roadsideLayers =
    LayerMasks::EngineWall | LayerMasks::EngineGround | LayerMasks::EngineInvisibleWall | LayerMasks::EngineAIWall;

bool NodeWidth::GetPositions(Vector3 origin, Vector3& leftPosition, Vector3& rightPosition) const {
  const bool hasWidth = totalWidth() > 0;
  leftPosition = hasWidth ? origin + leftDirection * left : origin;
  rightPosition = hasWidth ? origin + rightDirection * right : origin;
  return hasWidth;
}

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

// Points towards the next nodes, or at the end of a line, away from the previous ones.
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
  right = engine::Cross(forward, engine::Vector3Up);
}

Vector3 AISteeringNode::NearestPointOnLine(Vector3 position) const {
  // Walks along the line to the segment beside the position.
  const AISteeringNode* node = this;
  const auto isPast = [&](const AISteeringNode& start, const AISteeringNode& next, Vector3 segmentEnd) {
    return engine::Dot(position - segmentEnd, next.Position() - start.Position()) > 0;
  };
  while (node->nextNode && isPast(*node, *node->nextNode, node->nextNode->Position())) node = node->nextNode.Get();
  while (node->prevNode && !isPast(*node->prevNode, *node, node->Position())) node = node->prevNode.Get();
  if (!node->nextNode) return node->Position();
  const Vector3 start = node->Position();
  const Vector3 segment = node->nextNode->Position() - start;
  const float lengthSqr = std::max(engine::SqrMagnitude(segment), .01f);  // a divisor, which must not be 0
  return start + segment * engine::Clamp01(engine::Dot(position - start, segment) / lengthSqr);
}

void AISteeringNode::executeLinkedResets() {
  auto reset = [](auto& list) {
    for (auto& item : list) {
      if (item) item->Reset();
      else QuonLog::Log("executeLinkedResets() > SPA was null");
    }
  };
  reset(resetAnimationsOnRespawn);
  reset(resetSequencesOnRespawn);
  reset(resetNodesOnRespawn);
}

// ---- level design

void AISteeringNode::ValidateNodeChain() {
  if (object->Parent()) {
    Ref<AISteeringNode> last;
    for (auto& sibling : object->Parent()->Children())
      if (Ref<AISteeringNode> node = sibling->Get<AISteeringNode>()) {
        if (last) last->nextNode = node;
        last = node;
      }
  }
  if (nextNode.Get() == this) {
    nextNode = nullptr;
    QuonLog::LogError("### removed self-linking nextNode");
  } else if (nextNode && nextNode->nextNode.Get() == this) {
    nextNode->nextNode = nullptr;
    QuonLog::LogError("### removed circular-linking nextNode");
  }
  object->Transform()->SetRotation(
      nextNode ? engine::LookRotation(nextNode->Position() - Position()) : engine::Quaternion(1, 0, 0, 0));
  UpdateWidth();
}

void AISteeringNode::UpdateWidth(bool forceRaycast) {
  const bool previousRaycast = width.raycast;
  width = ComputeWidth(Position(), forceRaycast);
  width.raycast = previousRaycast;
}

bool AISteeringNode::GetRaycastHitForWidth(Vector3 origin, Vector3 direction, engine::RaycastHit& hit) {
  hit = engine::Physics::Raycast(origin, direction, maxRayLength, roadsideLayers);
  return bool(hit);
}

float AISteeringNode::GetRaycastDistanceForWidth(Vector3 origin, Vector3 direction, float defaultDistance) {
  engine::RaycastHit hit;
  return GetRaycastHitForWidth(origin, direction, hit) ? hit.distance : defaultDistance;
}

// Uses the smallest width between this node and the next.
NodeWidth AISteeringNode::ComputeWidth(Vector3 position, bool raycast) const {
  Vector3 forward, across;
  ComputeSegmentNormals(forward, across);
  NodeWidth result(width.left, width.right, raycast, -across, across);
  if (!raycast) return result;
  result.left = GetRaycastDistanceForWidth(position, result.leftDirection, result.left);
  result.right = GetRaycastDistanceForWidth(position, result.rightDirection, result.right);
  if (!nextNode) return result;

  const NodeWidth next = nextNode->ComputeWidth(nextNode->Position(), nextNode->width.raycast);
  Vector3 startLeft, startRight, endLeft, endRight;
  result.GetPositions(position, startLeft, startRight);
  next.GetPositions(nextNode->Position(), endLeft, endRight);
  const int samples = int(engine::Distance(Position(), nextNode->Position()) / sampleStep);
  // Returns the distance to the roadside where it is smallest, or infinity if there is none.
  const auto minDistance = [&](Vector3 startEdge, Vector3 endEdge, Vector3 outwards) {
    float distance = engine::Infinity;
    for (int i = 0; i < samples; ++i) {
      const float fraction = samples > 1 ? float(i) / float(samples - 1) : 0;
      const Vector3 samplePosition = engine::Lerp(Position(), nextNode->Position(), fraction);
      const Vector3 toEdge = engine::Lerp(startEdge, endEdge, fraction) - samplePosition;
      engine::RaycastHit hit;
      if (GetRaycastHitForWidth(samplePosition, engine::Normalized(toEdge), hit))
        distance = std::min(distance, engine::Dot(hit.point - position, outwards));
    }
    return distance;
  };
  const float left = minDistance(startLeft, endLeft, result.leftDirection);
  const float right = minDistance(startRight, endRight, result.rightDirection);
  if (left < engine::Infinity) result.left = std::max(left, 0.f);
  if (right < engine::Infinity) result.right = std::max(right, 0.f);
  return result;
}
