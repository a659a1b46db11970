#pragma once
#include "engine/core/Transform.h"

class Effect;
class Triggerable;

namespace KovraEngine::Cinematics {

// An effect at a place, and something else that goes off with it.
struct EffectCue {
  engine::Ref<::Triggerable> Triggerable;
  engine::Ref<::Effect> Effect;                  // template
  engine::Ref<engine::Transform> PositionProxy;  // its up is the effect's
  engine::Ref<::Effect> EffectInstance;          // of its own, made beforehand
  void Prepare(engine::SceneObject& owner);
  void Play();
  void Declare(engine::Declaration& d);
};

// Numbered cues for the events of an animation: "Trigger(2)".
class GenericEffectTriggerSet : public engine::Component {
 public:
  std::vector<EffectCue> m_Triggers;
  void Trigger(int index);  // one that isn't there: nothing
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
};

namespace BridgeCollapse {
// The dust of a bridge that comes down, where its animation says "SpawnDust(2)".
class BridgeCollapseAnimationEvents : public engine::Component {
 public:
  std::vector<EffectCue> m_DustEffects;
  void SpawnDust(int index);
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
};
}  // namespace BridgeCollapse

}  // namespace KovraEngine::Cinematics
