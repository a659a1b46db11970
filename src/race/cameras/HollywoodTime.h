#pragma once
#include "engine/core/NotBuilt.h"
#include "core/MonoSingleton.h"
#include "race/cameras/ScriptedSequence.h"

namespace KovraEngine {

class DriftCar;

// Slow motion for great moments.
class HollywoodTime : public MonoSingleton<HollywoodTime> {
 public:
  enum class Type { massiveJump };
  engine::Ref<ScriptedSequence> massiveJump;
  bool EnterHollywood(engine::Ref<engine::SceneObject>, Type, float, float, float, bool) { return engine::NotBuilt("HollywoodTime::EnterHollywood"); }

 protected:
  void OnAwake() override {}
  void OnDestroyed() override {}
};

}  // namespace KovraEngine

// Picks the slow-motion sequences of hits and takedowns.
class TakedownSequenceSelector : public engine::Component {
 public:
  void PlayHit(engine::Ref<KovraEngine::DriftCar>) { engine::NotBuilt("TakedownSequenceSelector::PlayHit"); }
};
