#pragma once
#include "engine/core/Scene.h"

namespace KovraEngine {

// On a rival's car: one that follows a recording drives through the player's. It fades where it would hide that, or stands in it.
class GhostFade : public engine::Component {
 public:
  void AfterFrame() override;

 private:
  float opacity = 1;
};

}  // namespace KovraEngine
