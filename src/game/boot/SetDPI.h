#pragma once
#include "engine/core/Scene.h"

// Restores the player's graphics quality and resolution in a scene that has changed them, then removes itself. Not used by any
// scene yet.
class SetDPI : public engine::Component {
 public:
  void AtFirstFrame() override;
};
