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

// Width of the road on both sides of a node, in m. The sides are named as seen from ahead, facing the approaching cars: `left` is
// on the driver's right.
struct NodeWidth {
  float left = 0;        // from the node to the roadside
  float right = 0;       // the same on the other side
  float leftVerge = 0;   // the part of `left` beyond the edge line
  float rightVerge = 0;  // the part of `right` beyond the edge line
  // Both directions are relative to the node's object, which faces along the road.
  engine::Vector3 leftDirection{0};
  engine::Vector3 rightDirection{0};

  NodeWidth BetweenLines() const;                    // the same road without its verges
  float totalWidth() const { return left + right; }  // 0: not known
  void Declare(engine::Declaration& d);

  // ---- not used by the game yet
  bool raycast = false;  // AISteeringNode::UpdateWidth measures this road; otherwise, left and right are set by hand
  float minWidth() const { return std::min(left, right); }
  float maxWidth() const { return std::max(left, right); }
  // Calculates the two edges of the road beside `origin`. If the road has no width, returns false, and `origin` for both.
  bool GetPositions(engine::Vector3 origin, engine::Vector3& leftPosition, engine::Vector3& rightPosition) const;
};

// A point of the driving line. Opponents steer along the line, all cars derive their progress from it, and respawning, the map and
// the wrong-way warning use it. The generator of a track piece creates its nodes. The level then links them to their previous
// nodes, and measures the line: see LevelControllerNodes.cpp.
class AISteeringNode : public engine::Component {
 public:
  void Declare(engine::Declaration& d) override;
  engine::Vector3 Position() const { return object->Transform()->Position(); }

  // ---- links. A fork leads from a node of the main line to the first node of a branch, which rejoins the line further on:
  //   main line:   fork -> next -> ... -> last -> rejoined node
  //   branch:      fork -> first -> ... -> last -> rejoined node
  engine::Ref<AISteeringNode> nextNode;
  engine::Ref<AISteeringNode> altNextNode;  // first node of the branch that starts here; null if the road doesn't fork
  engine::Ref<AISteeringNode> prevNode;     // set by the level; if two nodes lead here, the one on the main line
  engine::Ref<AISteeringNode> altPrevNode;  // set by the level: where a branch rejoins the main line, the branch's last node

  // ---- branches
  bool isAltPath = false;  // true if the node belongs to a branch, not to the main line
  // These two only matter at the first node of a branch.
  bool isAShortcut = false;    // AI drivers choose this branch with the race's AIShortcutChance; other branches with 50 %
  bool isAllowedForAI = true;  // false: only players take this branch

  // ---- the road at this node
  NodeWidth width;
  bool isInTunnel = false;
  float trackProgressValue = 0;             // m from the start, along the line; set by the level
  engine::Vector3 segmentNormalForward{0};  // direction of the line
  engine::Vector3 segmentNormalRight{0};    // across the line; despite its name, to the driver's left: see NodeWidth
  void ComputeSegmentNormals() { ComputeSegmentNormals(segmentNormalForward, segmentNormalRight); }  // sets both directions
  void ComputeSegmentNormals(engine::Vector3& forward, engine::Vector3& right) const;                // only returns them
  // Returns the point of the line that is closest to a position near this node.
  engine::Vector3 NearestPointOnLine(engine::Vector3 position) const;

  // ---- how AI drivers drive near the node
  bool recommendAIBoost = false;
  float wallAvoidanceMagnitude = 1;  // strength with which they keep away from walls
  float swerveRadius = 9;      // m; scales how much cars weave. Cars also aim at a point beyond the node, at half of this distance.
  bool allowAirSteer = false;  // cars steer in the air as on the ground

  // ---- driving back and respawning
  bool wrongWayCorrectionEnabled = true;  // players who drive back along the road are warned, and respawn in the end
  // The objects in these lists are reset when a car respawns or is rewound to this part of the road, so that it meets them again.
  std::vector<engine::Ref<KovraEngine::TriggerableSetPiece>> resetAnimationsOnRespawn;
  std::vector<engine::Ref<KovraEngine::ScriptedSequence>> resetSequencesOnRespawn;
  std::vector<engine::Ref<GenericEventNode>> resetNodesOnRespawn;
  void executeLinkedResets();  // resets the objects in the three lists

  // Squared distance in m² to the car that is searching for its nearest nodes. Only valid during that search.
  float tempComparisonVal = -1;

  // ---- not used by the game yet
  bool AllowRespawnOnNode = false;  // set for the first node of each piece of road, but not read yet
  bool recommendMaxSpeed = false;
  float recommendedMaxSpeed = 50;  // m/s
  float DriftSpeedMultiplier = 1;
  bool IsPrimaryPathAfterFork() const { return prevNode && prevNode->altNextNode && prevNode->altNextNode.Get() != this; }

  // ---- for tools, and for nodes that are placed by hand: see AISteeringNodeDesign.cpp
  void ValidateNodeChain();
  void UpdateWidth() { UpdateWidth(width.raycast); }
  void UpdateWidth(bool forceRaycast);  // forceRaycast: measures the road with rays this time, whatever width.raycast says
  // Return the width of the road from here to the next node. Unlike in `width`, its directions are relative to the world.
  NodeWidth ComputeWidth() const { return ComputeWidth(Position(), width.raycast); }
  NodeWidth ComputeWidth(engine::Vector3 position, bool raycast) const;
  // Searches for a wall or slope from `origin` in the given direction. Returns false if there is none.
  static bool GetRaycastHitForWidth(engine::Vector3 origin, engine::Vector3 direction, engine::RaycastHit& hit);

 private:
  static float GetRaycastDistanceForWidth(engine::Vector3 origin, engine::Vector3 direction, float defaultDistance);
};

// Sorts nodes by decreasing distance along the track; null comes last.
struct AISteeringNodeTrackProgressComparer {
  bool operator()(engine::Ref<AISteeringNode> a, engine::Ref<AISteeringNode> b) const {
    return a && (!b || a->trackProgressValue > b->trackProgressValue);
  }
};
