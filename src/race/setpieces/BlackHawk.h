#pragma once
#include "engine/core/NotBuilt.h"
#include "engine/core/Scene.h"

namespace KovraEngine {

// The helicopter that hunts the player.
class BlackHawk : public engine::Component {
 public:
  void ExitScene() { engine::NotBuilt("BlackHawk::ExitScene"); }
  void GotoLastSequence() { engine::NotBuilt("BlackHawk::GotoLastSequence"); }         // of its attack
};

}  // namespace KovraEngine
