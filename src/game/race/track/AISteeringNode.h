#pragma once
#include "engine/core/Transform.h"

class GenericEventNode;
namespace engine {
struct RaycastHit;
}
namespace KovraEngine {
class ScriptedSequence;
class TriggerableSetPiece;
}  // namespace KovraEngine

// How far the road reaches to both sides of a node.
struct NodeWidth {
  float left = 0, right = 0;            // m
  float leftVerge = 0, rightVerge = 0;  // m of them that lie beyond the edge lines
  bool raycast = false;                 // measured by rays, not set by hand
  engine::Vector3 leftDirection{0}, rightDirection{0};

  NodeWidth() = default;
  NodeWidth(float left, float right, bool raycast, engine::Vector3 leftDirection, engine::Vector3 rightDirection)
      : left(std::max(left, 0.f)),
        right(std::max(right, 0.f)),
        raycast(raycast),
        leftDirection(leftDirection),
        rightDirection(rightDirection) {}
  NodeWidth BetweenLines() const { return {left - leftVerge, right - rightVerge, raycast, leftDirection, rightDirection}; }
  float totalWidth() const { return left + right; }
  float minWidth() const { return std::min(left, right); }
  float maxWidth() const { return std::max(left, right); }
  // The two edges of the road; false, and both at the origin, where it has no width.
  bool GetPositions(engine::Vector3 origin, engine::Vector3& leftPosition, engine::Vector3& rightPosition) const;
  void Declare(engine::Declaration& d);
};

// A point of the driving line. Rivals steer along the line, every car reads its progress off it, and respawns, the map and
// the wrong-way warning go by it. The level links the nodes and measures the way; see NodeChain.cpp.
class AISteeringNode : public engine::Component {
 public:
  float trackProgressValue = 0;                                    // m along the driving line; 0: not measured yet
  engine::Ref<AISteeringNode> nextNode, altNextNode;               // the second: first of another branch that leaves here
  engine::Ref<AISteeringNode> prevNode, altPrevNode;               // found by the level
  engine::Vector3 segmentNormalForward{0}, segmentNormalRight{0};  // along and across the line here
  NodeWidth width;

  bool isAltPath = false;  // on a side way
  // Of the first node of a branch
  bool isAShortcut = false;  // taken by the race's chance for shortcuts, not evenly
  bool isAllowedForAI = true;

  // What the computer does near it
  bool recommendMaxSpeed = false;
  float recommendedMaxSpeed = 50;  // m/s; rivals don't go by it, but by their logic
  bool recommendAIBoost = false;
  float DriftSpeedMultiplier = 1;  // share of the top speed above which it drifts
  float wallAvoidanceMagnitude = 1;
  float swerveRadius = 9;  // m
  bool allowAirSteer = false;
  float tempComparisonVal = -1;  // its own key for sorting

  bool AllowRespawnOnNode = false;
  bool wrongWayCorrectionEnabled = true, isInTunnel = false;
  // Set back when a car that passed here last comes back on the road
  std::vector<engine::Ref<KovraEngine::TriggerableSetPiece>> resetAnimationsOnRespawn;
  std::vector<engine::Ref<KovraEngine::ScriptedSequence>> resetSequencesOnRespawn;
  std::vector<engine::Ref<GenericEventNode>> resetNodesOnRespawn;

  bool IsPrimaryPathAfterFork() const { return prevNode && prevNode->altNextNode && prevNode->altNextNode.Get() != this; }
  void ComputeSegmentNormals() { ComputeSegmentNormals(segmentNormalForward, segmentNormalRight); }
  void ComputeSegmentNormals(engine::Vector3& forward, engine::Vector3& right) const;
  void executeLinkedResets();
  engine::Vector3 NearestOnLine(engine::Vector3 place) const;  // the line's point next to a place near this node

  // ---- for those who make levels
  void ValidateNodeChain();  // links the siblings in order, and turns this one towards the next
  void UpdateWidth() { UpdateWidth(width.raycast); }
  void UpdateWidth(bool forceRaycast);
  NodeWidth ComputeWidth() const { return ComputeWidth(Place(), width.raycast); }
  NodeWidth ComputeWidth(engine::Vector3 position, bool raycast) const;
  static bool GetRaycastHitForWidth(engine::Vector3 origin, engine::Vector3 direction, engine::RaycastHit& hit);  // the roadside

  void Declare(engine::Declaration& d) override;
  engine::Vector3 Place() const { return object->Transform()->Position(); }

 private:
  static float GetRaycastDistanceForWidth(engine::Vector3 origin, engine::Vector3 direction, float defaultDistance);
};

// The furthest first; what is missing, last.
struct AISteeringNodeTrackProgressComparer {
  bool operator()(engine::Ref<AISteeringNode> a, engine::Ref<AISteeringNode> b) const {
    return a && (!b || a->trackProgressValue > b->trackProgressValue);
  }
};
