// For driving lines whose nodes are placed by hand: links the nodes, and measures the road between them. Not called by the game
// yet, since PieceNodes.cpp creates all nodes with their links and widths.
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
  width = ComputeWidth(Position(), forceRaycast);
  width.raycast = isUsuallyMeasured;  // forceRaycast is only for this call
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

}  // namespace

// Searches for the roadside every 5 m along the driving line, each time towards `edge`. Returns the smallest distance found,
// measured from `origin` in the direction `outwards`; the default if nothing is found.
static float NarrowestWidth(const Line& drivingLine, const Line& edge, Vector3 origin, Vector3 outwards, float defaultWidth) {
  constexpr float interval = 5;  // m
  const int count = int(engine::Distance(drivingLine.start, drivingLine.end) / interval);
  float narrowest = engine::Infinity;
  for (int i = 0; i < count; ++i) {
    const float fraction = count > 1 ? float(i) / float(count - 1) : 0;
    const Vector3 position = drivingLine.At(fraction);
    engine::RaycastHit hit;
    if (AISteeringNode::GetRaycastHitForWidth(position, engine::Normalized(edge.At(fraction) - position), hit))
      narrowest = std::min(narrowest, engine::Dot(hit.point - origin, outwards));
  }
  return narrowest < engine::Infinity ? std::max(narrowest, 0.f) : defaultWidth;
}

// Returns the smallest width of the road on each side, between this node and the next. Left and right are named as seen from ahead,
// see NodeWidth.
NodeWidth AISteeringNode::ComputeWidth(Vector3 position, bool raycast) const {
  Vector3 forward, across;
  ComputeSegmentNormals(forward, across);
  NodeWidth result(width.left, width.right, raycast, -across, across);
  if (!raycast) return result;
  result.left = GetRaycastDistanceForWidth(position, result.leftDirection, result.left);
  result.right = GetRaycastDistanceForWidth(position, result.rightDirection, result.right);
  if (!nextNode) return result;

  const NodeWidth next = nextNode->ComputeWidth(nextNode->Position(), nextNode->width.raycast);
  const Line drivingLine{Position(), nextNode->Position()};
  Line leftEdge, rightEdge;
  result.GetPositions(position, leftEdge.start, rightEdge.start);
  next.GetPositions(nextNode->Position(), leftEdge.end, rightEdge.end);
  result.left = NarrowestWidth(drivingLine, leftEdge, position, result.leftDirection, result.left);
  result.right = NarrowestWidth(drivingLine, rightEdge, position, result.rightDirection, result.right);
  return result;
}
