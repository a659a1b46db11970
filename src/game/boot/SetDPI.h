#pragma once
#include "engine/core/Scene.h"

// Applies the player's quality level and its resolution again, then removes itself: for scenes that change either. No scene has it
// yet.
class SetDPI : public engine::Component {
 public:
  void AtFirstFrame() override;
};
