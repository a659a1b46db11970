#pragma once
#include "core/MonoSingleton.h"
#include "engine/core/NotBuilt.h"
#include "engine/core/Routine.h"

namespace KovraEngine {

// What is played around a race: the look at the track before it, the outro and the finish.
class RaceCinematics : public MonoSingleton<RaceCinematics> {
 public:
  void PlayOutroCinematic(bool) { engine::NotBuilt("RaceCinematics::PlayOutroCinematic"); }      // win
  engine::Routine Load() { return engine::NotBuilt("RaceCinematics::Load"); }
  bool Unload() override { return engine::NotBuilt("RaceCinematics::Unload"); }

 protected:
  void OnAwake() override {}
  void OnDestroyed() override {}
};

}  // namespace KovraEngine
