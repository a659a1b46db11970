// For driving lines whose nodes are placed by hand: links the nodes, and measures the road between them. The game itself doesn't
// call these functions yet, since PieceNodes.cpp creates all nodes with their links and widths.
#include "core/Layers.h"
#include "core/QuonLog.h"
#include "engine/physics/PhysicsQueries.h"
#include "game/race/track/AISteeringNode.h"

using engine::Ref, engine::Vector3;

bool NodeWidth::GetPositions(Vector3 origin, Vector3& leftPosition, Vector3& rightPosition) const {
  const bool hasWidth = totalWidth() > 0;
  leftPosition = hasWidth ? origin + leftDirection * left : origin;
  rightPosition = hasWidth ? origin + rightDirection * right : origin;
  return hasWidth;
}

// Sets only nextNode, since the level sets prevNode.
static void LinkInOrder(const std::vector<engine::Owned<engine::SceneObject>>& siblings) {
  Ref<AISteeringNode> previous;
  for (const auto& sibling : siblings) {
    const Ref<AISteeringNode> node = sibling->Get<AISteeringNode>();
    if (!node) continue;
    if (previous) previous->nextNode = node;
    previous = node;
  }
}

// Repairs a line after its nodes were changed: links this node and its siblings in order, removes links from this node to itself
// and back, turns this node towards the next, and measures its width.
void AISteeringNode::ValidateNodeChain() {
  if (object->Parent()) LinkInOrder(object->Parent()->Children());
  if (nextNode.Get() == this) {
    nextNode = nullptr;
    QuonLog::LogError("### removed self-linking nextNode");
  } else if (nextNode && nextNode->nextNode.Get() == this) {
    nextNode->nextNode = nullptr;
    QuonLog::LogError("### removed circular-linking nextNode");
  }
  const engine::Quaternion unrotated(1, 0, 0, 0);
  object->Transform()->SetRotation(nextNode ? engine::LookRotation(nextNode->Position() - Position()) : unrotated);
  UpdateWidth();
}

// ---- width of the road

void AISteeringNode::UpdateWidth(bool forceRaycast) {
  const bool isUsuallyMeasured = width.raycast;
  const engine::Transform& transform = *object->Transform();
  width = ComputeWidth(Position(), forceRaycast);
  width.leftDirection = transform.InverseTransformDirection(width.leftDirection);
  width.rightDirection = transform.InverseTransformDirection(width.rightDirection);
  width.raycast = isUsuallyMeasured;  // forceRaycast is only for this call
}

bool AISteeringNode::GetRaycastHitForWidth(Vector3 origin, Vector3 direction, engine::RaycastHit& hit) {
  constexpr float rayLength = 500;  // m
  constexpr int roadsideLayers =
      LayerMasks::EngineWall | LayerMasks::EngineGround | LayerMasks::EngineInvisibleWall | LayerMasks::EngineAIWall;
  hit = engine::Physics::Raycast(origin, direction, rayLength, roadsideLayers);
  return bool(hit);
}

float AISteeringNode::GetRaycastDistanceForWidth(Vector3 origin, Vector3 direction, float defaultDistance) {
  engine::RaycastHit hit;
  return GetRaycastHitForWidth(origin, direction, hit) ? hit.distance : defaultDistance;
}

namespace {

struct Line {
  Vector3 start;
  Vector3 end;
  Vector3 At(float fraction) const { return engine::Lerp(start, end, fraction); }
};

// One side of a node: where its width is measured from, and in which direction.
struct Side {
  Vector3 origin;
  Vector3 outwards;
};

}  // namespace

// Searches for the roadside every 5 m along the driving line, each time towards the edge. Returns the smallest width found, or the
// default if there is nothing beside the road.
static float NarrowestWidth(const Line& drivingLine, const Line& edge, const Side& side, float defaultWidth) {
  constexpr float interval = 5;  // m
  const int count = int(engine::Distance(drivingLine.start, drivingLine.end) / interval);
  float narrowest = engine::Infinity;
  for (int i = 0; i < count; ++i) {
    const float fraction = count > 1 ? float(i) / float(count - 1) : 0;
    const Vector3 position = drivingLine.At(fraction);
    const Vector3 towardsEdge = engine::Normalized(edge.At(fraction) - position);
    engine::RaycastHit hit;
    if (AISteeringNode::GetRaycastHitForWidth(position, towardsEdge, hit))
      narrowest = std::min(narrowest, engine::Dot(hit.point - side.origin, side.outwards));
  }
  return narrowest < engine::Infinity ? std::max(narrowest, 0.f) : defaultWidth;
}

NodeWidth AISteeringNode::ComputeWidth(Vector3 position, bool raycast) const {
  Vector3 forward, across;
  ComputeSegmentNormals(forward, across);
  NodeWidth result{
      .left = std::max(width.left, 0.f),
      .right = std::max(width.right, 0.f),
      .leftDirection = -across,
      .rightDirection = across,
      .raycast = raycast,
  };
  if (!raycast) return result;

  // The width beside the node itself.
  result.left = GetRaycastDistanceForWidth(position, result.leftDirection, result.left);
  result.right = GetRaycastDistanceForWidth(position, result.rightDirection, result.right);
  if (!nextNode) return result;

  // The narrowest place before the next node.
  const NodeWidth next = nextNode->ComputeWidth(nextNode->Position(), nextNode->width.raycast);
  const Line drivingLine{.start = Position(), .end = nextNode->Position()};
  Line leftEdge, rightEdge;
  result.GetPositions(position, leftEdge.start, rightEdge.start);
  next.GetPositions(nextNode->Position(), leftEdge.end, rightEdge.end);
  result.left = NarrowestWidth(drivingLine, leftEdge, {position, result.leftDirection}, result.left);
  result.right = NarrowestWidth(drivingLine, rightEdge, {position, result.rightDirection}, result.right);
  return result;
}
