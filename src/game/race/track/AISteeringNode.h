#pragma once
#include <algorithm>
#include <vector>
#include "engine/core/Transform.h"

class GenericEventNode;
namespace engine {
struct RaycastHit;
}
namespace KovraEngine {
class ScriptedSequence;
class TriggerableSetPiece;
}  // namespace KovraEngine

// Width of the road on both sides of a node. The names are swapped: for a driver, `left` is on the right, and `right` on the left.
struct NodeWidth {
  float left = 0;        // m
  float right = 0;       // m
  float leftVerge = 0;   // m; the part beyond the edge line
  float rightVerge = 0;  // m
  bool raycast = false;  // measured by rays, not set by hand
  engine::Vector3 leftDirection{0};
  engine::Vector3 rightDirection{0};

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
  // Calculates the two edges of the road. If the road has no width, returns false, and `origin` for both.
  bool GetPositions(engine::Vector3 origin, engine::Vector3& leftPosition, engine::Vector3& rightPosition) const;
  void Declare(engine::Declaration& d);
};

// A point of the driving line. Opponents steer along the line, all cars derive their progress from it, and respawning, the map and
// the wrong-way warning use it. The level links the nodes and measures the distances; see NodeChain.cpp.
class AISteeringNode : public engine::Component {
 public:
  float trackProgressValue = 0;  // m along the driving line; 0: not measured yet
  engine::Ref<AISteeringNode> nextNode;
  engine::Ref<AISteeringNode> altNextNode;  // first node of a branch that starts here
  engine::Ref<AISteeringNode> prevNode;     // set by the level
  engine::Ref<AISteeringNode> altPrevNode;  // set by the level; the previous node on a branch
  // Directions along the line, and across it: to the left, in spite of the name.
  engine::Vector3 segmentNormalForward{0};
  engine::Vector3 segmentNormalRight{0};
  NodeWidth width;

  bool isAltPath = false;  // on an alternative path
  // Only for the first node of a branch.
  bool isAShortcut = false;  // chosen with the race's probability for shortcuts, instead of 50 %
  bool isAllowedForAI = true;

  // Behaviour of computer-controlled cars near the node.
  // These two have no effect: opponents determine their speed themselves.
  bool recommendMaxSpeed = false;
  float recommendedMaxSpeed = 50;  // m/s
  bool recommendAIBoost = false;
  float DriftSpeedMultiplier = 1;  // has no effect
  float wallAvoidanceMagnitude = 1;
  float swerveRadius = 9;  // m
  bool allowAirSteer = false;
  float tempComparisonVal = -1;  // has no effect

  bool AllowRespawnOnNode = false;
  bool wrongWayCorrectionEnabled = true;
  bool isInTunnel = false;
  // Reset when a car respawns whose last node was this one.
  std::vector<engine::Ref<KovraEngine::TriggerableSetPiece>> resetAnimationsOnRespawn;
  std::vector<engine::Ref<KovraEngine::ScriptedSequence>> resetSequencesOnRespawn;
  std::vector<engine::Ref<GenericEventNode>> resetNodesOnRespawn;

  void ComputeSegmentNormals() { ComputeSegmentNormals(segmentNormalForward, segmentNormalRight); }
  void ComputeSegmentNormals(engine::Vector3& forward, engine::Vector3& right) const;
  void executeLinkedResets();
  // Returns the point of the line that is closest to a position near this node.
  engine::Vector3 NearestPointOnLine(engine::Vector3 position) const;

  // ---- level design
  void UpdateWidth() { UpdateWidth(width.raycast); }
  void UpdateWidth(bool forceRaycast);
  NodeWidth ComputeWidth() const { return ComputeWidth(Position(), width.raycast); }
  NodeWidth ComputeWidth(engine::Vector3 position, bool raycast) const;
  // Finds the roadside.
  static bool GetRaycastHitForWidth(engine::Vector3 origin, engine::Vector3 direction, engine::RaycastHit& hit);

  void Declare(engine::Declaration& d) override;
  engine::Vector3 Position() const { return object->Transform()->Position(); }

  // ---- not called by the game yet
  bool IsPrimaryPathAfterFork() const { return prevNode && prevNode->altNextNode && prevNode->altNextNode.Get() != this; }
  void ValidateNodeChain();  // links the siblings in order, and turns this node towards the next

 private:
  static float GetRaycastDistanceForWidth(engine::Vector3 origin, engine::Vector3 direction, float defaultDistance);
};

// Sorts by decreasing distance; null comes last.
struct AISteeringNodeTrackProgressComparer {
  bool operator()(engine::Ref<AISteeringNode> a, engine::Ref<AISteeringNode> b) const {
    return a && (!b || a->trackProgressValue > b->trackProgressValue);
  }
};
