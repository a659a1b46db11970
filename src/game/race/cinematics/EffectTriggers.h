#pragma once
#include <vector>
#include "engine/core/Transform.h"

class Effect;
class Triggerable;

namespace KovraEngine::Cinematics {

// What an animation event triggers.
struct EffectCue {
  engine::Ref<::Triggerable> Triggerable;
  void Play();
  void Declare(engine::Declaration& d);

  // ---- not used by the game yet: plays an effect, too
  engine::Ref<::Effect> Effect;                  // template
  engine::Ref<engine::Transform> PositionProxy;  // required: position and up direction of the effect
  engine::Ref<::Effect> EffectInstance;          // inactive copy of Effect, which EffectsManager plays
  void Prepare(engine::SceneObject& owner);
};

// A list of cues. Animation events such as "Trigger(2)" play one of them.
class GenericEffectTriggerSet : public engine::Component {
 public:
  std::vector<EffectCue> m_Triggers;
  void Trigger(int index);  // ignores unknown indices
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
};

namespace BridgeCollapse {
// Triggers the dust of a collapsing bridge. Its animations call "SpawnDust(2)" instead of "Trigger(2)".
class BridgeCollapseAnimationEvents : public engine::Component {
 public:
  std::vector<EffectCue> m_DustEffects;
  void SpawnDust(int index);
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
};
}  // namespace BridgeCollapse

}  // namespace KovraEngine::Cinematics
