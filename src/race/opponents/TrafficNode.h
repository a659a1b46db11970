#pragma once
#include "engine/core/Declaration.h"
#include "engine/core/Transform.h"

namespace KovraEngine {

// A point of the lanes that civilian cars follow. The nodes of one way are siblings in order.
class TrafficNode : public engine::Component {
 public:
  engine::Ref<TrafficNode> nextNode, prevNode;         // as cars drive
  bool runtimeTrackLinkEnabled = true;                 // joined to the next piece of the track
  int parentDifficultyTier = 0;                        // of the track piece it stands on
  int preventSpawnOnDifficultyTier = 0;                // from this one on no car appears here; 0: always
  float width = 6;                                     // m, of all lanes
  int lanes = 2;
  bool IsOncoming = false;

  void Declare(engine::Declaration& d) override {
    Component::Declare(d);
    OPTIONAL(nextNode);
    OPTIONAL(prevNode);
    FIELD(runtimeTrackLinkEnabled);
    FIELD(preventSpawnOnDifficultyTier);
    FIELD(width);
    FIELD(lanes);
    FIELD(IsOncoming);
  }
};

}  // namespace KovraEngine
