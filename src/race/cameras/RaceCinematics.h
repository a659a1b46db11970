#pragma once
#include "core/MonoSingleton.h"
#include "engine/core/NotBuilt.h"

namespace KovraEngine {

// What is played around a race: the look at the track before it, the outro and the finish.
class RaceCinematics : public MonoSingleton<RaceCinematics> {
 public:
  bool Unload() override { return engine::NotBuilt("RaceCinematics::Unload"); }

 protected:
  void OnAwake() override {}
  void OnDestroyed() override {}
};

}  // namespace KovraEngine
