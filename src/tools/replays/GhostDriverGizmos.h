#pragma once
#include "engine/interface/DeveloperPanel.h"
#include "game/race/replays/ReplaySystem.h"

namespace KovraEngine::Replays {

// Draws the path of a recording over the picture, with times and distances. On a car with a ghost driver, it shows that driver's
// recording.
class GhostDriverGizmos : public engine::DeveloperPanel {
 public:
  enum GizmoOptions { None = 0, ShowDistanceLabels = 1, All = -1 };  // All: all bits
  engine::Shared<Replays::ReplaySystem> ReplaySystem;  // has the recording; by default that of the object's ghost driver
  int Options = All;                                   // a sum of GizmoOptions

  void AtFirstFrame() override;
  void Draw() override;
};

}  // namespace KovraEngine::Replays
