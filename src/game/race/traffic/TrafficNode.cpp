/*
 * Places traffic cars on the road and links the nodes they follow. GetRandomSpawnPoint draws a
 * lane and blends between this node's lane position and the next node's, both from
 * GetLanePosition. autoLinkNodes sets the links that this relies on, from the order of the
 * siblings.
 */
#include "game/race/traffic/TrafficNode.h"
#include "core/RandomNorv.h"
#include "game/race/traffic/CivilianRoadBlock.h"

using engine::Vector3;

namespace KovraEngine {

engine::Static<std::vector<TrafficNode*>> TrafficNode::AllNodes;

void TrafficNode::Declare(engine::Declaration& d) {
  Component::Declare(d);
  OPTIONAL(nextNode);
  OPTIONAL(prevNode);
  FIELD(autolink);
  FIELD(runtimeTrackLinkEnabled);
  FIELD(preventSpawnOnDifficultyTier);
  FIELD(width);
  FIELD(lanes);
  FIELD(IsOncoming);
}

Vector3 TrafficNode::GetLanePosition(int lane) const {
  const engine::Transform& transform = *object->Transform();
  const int lastLane = lanes - 1;
  const int laneHere = std::min(lane, lastLane);                          // a car may come from a node with more lanes
  // Centres the lanes on the node: with 2 lanes of 6 m, lane 0 gives -0.5 and so 3 m to the left,
  // and lane 1 gives 3 m to the right.
  const float lanesFromCenter = float(laneHere) - float(lastLane) * .5f;  // to the right
  return transform.Position() + transform.Right() * (width * lanesFromCenter);
}

Vector3 TrafficNode::GetRandomSpawnPoint(int& lane) const {
  lane = RandomNorv::Range(0, lanes);
  const Vector3 lanePosition = GetLanePosition(lane);
  if (!nextNode) return lanePosition;
  const float fraction = RandomNorv::Value() * .5f;  // within the first half of the way to the next node
  // If the next node has fewer lanes, GetLanePosition limits the lane there, so the point shifts
  // towards its last lane.
  return engine::Lerp(lanePosition, nextNode->GetLanePosition(lane), fraction);
}

// ---- level design

void TrafficNode::autoLinkNodes() {
  if (!autolink || object->IsInScene() || !object->Parent()) return;
  const auto& siblings = object->Parent()->Children();
  const size_t index = size_t(object->SiblingIndex());
  prevNode = index > 0 ? siblings[index - 1]->Get<TrafficNode>() : nullptr;
  nextNode = index + 1 < siblings.size() ? siblings[index + 1]->Get<TrafficNode>() : nullptr;
  // Siblings stand in race order, so an oncoming car's next node is the sibling before it.
  if (IsOncoming) std::swap(prevNode, nextNode);
}

void TrafficNode::FixTransform() {
  object->name = "trafficNode";
  object->Transform()->SetLocalScale(engine::Vector3One);
}

}  // namespace KovraEngine
