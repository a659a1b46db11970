#pragma once
#include "engine/core/Scene.h"

namespace KovraEngine {

// Makes a ghost (a rival that follows a recording) transparent while it hides or overlaps the player's car. Ghosts can drive
// through that car.
class GhostFade : public engine::Component {
 public:
  void AfterFrame() override;

 private:
  float opacity = 1;
};

}  // namespace KovraEngine
