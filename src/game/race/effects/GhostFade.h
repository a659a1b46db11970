#pragma once
#include "engine/core/Scene.h"

namespace KovraEngine {

// Fades a rival that follows a recording where it would hide the player's car or overlap with it, since it can drive through that
// car.
class GhostFade : public engine::Component {
 public:
  void AfterFrame() override;

 private:
  float opacity = 1;
};

}  // namespace KovraEngine
