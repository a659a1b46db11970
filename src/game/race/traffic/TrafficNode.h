#pragma once
#include "engine/core/Declaration.h"
#include "engine/core/Static.h"
#include "engine/core/Transform.h"

namespace KovraEngine {

class CivilianRoadBlock;

// A point of the lanes that civilian cars follow. The nodes of one way are siblings in order.
class TrafficNode : public engine::Component {
 public:
  static engine::Static<std::vector<TrafficNode*>> AllNodes;  // that stand on the track

  engine::Ref<TrafficNode> nextNode, prevNode;  // as cars drive
  bool autolink = true;                         // joined to its siblings by autoLinkNodes
  bool runtimeTrackLinkEnabled = true;          // joined to the next piece of the track
  int parentDifficultyTier = 0;                 // of the track piece it stands on
  int preventSpawnOnDifficultyTier = 0;         // from this one on no car appears here; 0: always
  float width = 6;                              // m, of a lane
  int lanes = 2;
  bool IsOncoming = false;
  engine::Ref<CivilianRoadBlock> RoadBlock;  // stands in the way of whoever drives here

  engine::Vector3 GetLanePosition(int lane) const;       // 0: the leftmost
  engine::Vector3 GetRandomSpawnPoint(int& lane) const;  // on the first half of the way to the next node
  bool AllowsSpawn() const { return preventSpawnOnDifficultyTier <= 0 || parentDifficultyTier < preventSpawnOnDifficultyTier; }

  // ---- for those who make lanes, before a race has them
  void autoLinkNodes();  // to its siblings, which stand in the order of the race
  void FixTransform();   // its name and scale are what all nodes have

  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override { AllNodes.push_back(this); }
  void AtDestruction() override { std::erase(AllNodes, this); }
};

}  // namespace KovraEngine
