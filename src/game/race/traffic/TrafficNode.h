#pragma once
#include <vector>
#include "engine/core/Declaration.h"
#include "engine/core/Static.h"
#include "engine/core/Transform.h"

namespace KovraEngine {

class CivilianRoadBlock;

// A point of the lanes that traffic cars follow. The nodes of one direction are siblings, in order.
class TrafficNode : public engine::Component {
 public:
  static engine::Static<std::vector<TrafficNode*>> AllNodes;  // all nodes on the track; each node adds and removes itself

  engine::Ref<TrafficNode> nextNode;  // next node in driving direction
  engine::Ref<TrafficNode> prevNode;
  bool autolink = true;                  // false: autoLinkNodes doesn't link it to its siblings
  bool runtimeTrackLinkEnabled = true;   // false: isn't linked to the next piece of the track, and has difficulty 0
  int parentDifficultyTier = 0;          // difficulty of the track piece that contains this node; TrackManager sets it
  int preventSpawnOnDifficultyTier = 0;  // lowest difficulty at which no cars appear here; 0: cars always appear
  float width = 6;                       // m, of one lane
  int lanes = 2;
  bool IsOncoming = false;                   // true: leads against the direction of the race
  engine::Ref<CivilianRoadBlock> RoadBlock;  // blocks the road at this node; may be null

  // lane: 0 is the leftmost in driving direction; numbers above the last lane mean the last one
  engine::Vector3 GetLanePosition(int lane) const;
  // Returns a random point on the first half of the way to the next node, and stores its lane in `lane`.
  engine::Vector3 GetRandomSpawnPoint(int& lane) const;
  // Returns whether cars may appear here at the difficulty of this piece of track.
  bool AllowsSpawn() const { return preventSpawnOnDifficultyTier <= 0 || parentDifficultyTier < preventSpawnOnDifficultyTier; }

  // ---- for the code that builds the pieces of track
  void autoLinkNodes();  // links it to its siblings, which are in the order of the race; no effect on nodes in the scene
  void FixTransform();   // sets the standard name and scale

  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override { AllNodes.push_back(this); }
  void AtDestruction() override { std::erase(AllNodes, this); }
};

}  // namespace KovraEngine
