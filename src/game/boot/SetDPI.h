#pragma once
#include "engine/core/Scene.h"

// Applies the player's graphics quality and resolution again, for a scene that has changed them. Then removes itself. No scene has
// it yet.
class SetDPI : public engine::Component {
 public:
  void AtFirstFrame() override;
};
