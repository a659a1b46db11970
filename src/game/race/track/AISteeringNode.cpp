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

static constexpr float maxRayLength = 500, sampleStep = 5;  // m
static constexpr int roadside =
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
  Vector3 way(0);
  int count = 0;
  auto add = [&](Vector3 step) {
    way += step;
    ++count;
  };
  if (nextNode) {
    add(nextNode->Place() - Place());
    if (altNextNode) add(altNextNode->Place() - Place());
  } else {
    if (prevNode) add(Place() - prevNode->Place());
    if (altPrevNode) add(Place() - altPrevNode->Place());
  }
  forward = count ? engine::Normalized(way / float(count)) : object->Transform()->Forward();
  right = engine::Cross(forward, engine::Vector3Up);
}

Vector3 AISteeringNode::NearestOnLine(Vector3 place) const {
  const AISteeringNode* node = this;
  const auto isPast = [&](const AISteeringNode& from, const AISteeringNode& to, Vector3 end) {
    return engine::Dot(place - end, to.Place() - from.Place()) > 0;
  };
  while (node->nextNode && isPast(*node, *node->nextNode, node->nextNode->Place())) node = node->nextNode.Get();
  while (node->prevNode && !isPast(*node->prevNode, *node, node->Place())) node = node->prevNode.Get();
  if (!node->nextNode) return node->Place();
  const Vector3 from = node->Place(), way = node->nextNode->Place() - from;
  return from + way * engine::Clamp01(engine::Dot(place - from, way) / std::max(engine::SqrMagnitude(way), .01f));
}

void AISteeringNode::executeLinkedResets() {
  auto reset = [](auto& list) {
    for (auto& part : list) {
      if (part) part->Reset();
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
  object->Transform()->SetRotation(nextNode ? engine::LookRotation(nextNode->Place() - Place()) : engine::Quaternion(1, 0, 0, 0));
  UpdateWidth();
}

void AISteeringNode::UpdateWidth(bool forceRaycast) {
  const bool stored = width.raycast;
  width = ComputeWidth(Place(), forceRaycast);
  width.raycast = stored;
}

bool AISteeringNode::GetRaycastHitForWidth(Vector3 origin, Vector3 direction, engine::RaycastHit& hit) {
  hit = engine::Physics::Raycast(origin, direction, maxRayLength, roadside);
  return bool(hit);
}
float AISteeringNode::GetRaycastDistanceForWidth(Vector3 origin, Vector3 direction, float defaultDistance) {
  engine::RaycastHit hit;
  return GetRaycastHitForWidth(origin, direction, hit) ? hit.distance : defaultDistance;
}

// Uses the smallest width between this node and the next.
NodeWidth AISteeringNode::ComputeWidth(Vector3 position, bool raycast) const {
  Vector3 forward, right;
  ComputeSegmentNormals(forward, right);
  NodeWidth result(width.left, width.right, raycast, -right, right);
  if (!raycast) return result;
  result.left = GetRaycastDistanceForWidth(position, result.leftDirection, result.left);
  result.right = GetRaycastDistanceForWidth(position, result.rightDirection, result.right);
  if (!nextNode) return result;

  const NodeWidth next = nextNode->ComputeWidth(nextNode->Place(), nextNode->width.raycast);
  Vector3 hereLeft, hereRight, thereLeft, thereRight;
  result.GetPositions(position, hereLeft, hereRight);
  next.GetPositions(nextNode->Place(), thereLeft, thereRight);
  const int samples = int(engine::Distance(Place(), nextNode->Place()) / sampleStep);
  float narrowest[2] = {engine::Infinity, engine::Infinity};
  for (int i = 0; i < samples; ++i) {
    const float share = samples > 1 ? float(i) / float(samples - 1) : 0;
    const Vector3 place = engine::Lerp(Place(), nextNode->Place(), share);
    const Vector3 edges[2] = {engine::Lerp(hereLeft, thereLeft, share), engine::Lerp(hereRight, thereRight, share)};
    for (int side : {0, 1})
      if (engine::RaycastHit hit; GetRaycastHitForWidth(place, engine::Normalized(edges[side] - place), hit))
        narrowest[side] =
            std::min(narrowest[side], engine::Dot(hit.point - position, side ? result.rightDirection : result.leftDirection));
  }
  if (narrowest[0] < engine::Infinity) result.left = std::max(narrowest[0], 0.f);
  if (narrowest[1] < engine::Infinity) result.right = std::max(narrowest[1], 0.f);
  return result;
}
