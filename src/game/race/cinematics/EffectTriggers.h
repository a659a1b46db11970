#pragma once
#include <vector>
#include "engine/core/Transform.h"

class Effect;
class Triggerable;

namespace KovraEngine::Cinematics {

// An effect at a given place, optionally with a Triggerable.
struct EffectCue {
  engine::Ref<::Triggerable> Triggerable;
  engine::Ref<::Effect> Effect;                  // template
  engine::Ref<engine::Transform> PositionProxy;  // determines the position and the up direction of the effect
  engine::Ref<::Effect> EffectInstance;          // created in advance
  void Prepare(engine::SceneObject& owner);
  void Play();
  void Declare(engine::Declaration& d);
};

// Numbered cues, triggered by animation events such as "Trigger(2)".
class GenericEffectTriggerSet : public engine::Component {
 public:
  std::vector<EffectCue> m_Triggers;
  void Trigger(int index);  // ignores unknown indices
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
};

namespace BridgeCollapse {
// Dust effects of a collapsing bridge, triggered by animation events such as "SpawnDust(2)".
class BridgeCollapseAnimationEvents : public engine::Component {
 public:
  std::vector<EffectCue> m_DustEffects;
  void SpawnDust(int index);
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
};
}  // namespace BridgeCollapse

}  // namespace KovraEngine::Cinematics
