#pragma once
#include <vector>
#include "engine/core/Transform.h"

class Effect;
class Triggerable;

// Effects that the events of an animation trigger by their index, such as "Trigger(2)".
namespace KovraEngine::Cinematics {

struct EffectCue {
  engine::Ref<::Triggerable> Triggerable;  // null: nothing is triggered
  void Play();
  void Declare(engine::Declaration& d);

  // ---- not used by the game yet: plays an effect, too
  engine::Ref<::Effect> Effect;                  // template
  engine::Ref<engine::Transform> PositionProxy;  // required: position and up direction of the effect
  engine::Ref<::Effect> EffectInstance;          // inactive copy of Effect, which EffectsManager plays
  void Prepare(engine::SceneObject& owner);      // creates EffectInstance
};

class GenericEffectTriggerSet : public engine::Component {
 public:
  std::vector<EffectCue> m_Triggers;
  void Trigger(int index);  // ignores unknown indices
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
};

namespace BridgeCollapse {
// The same for the dust of a collapsing bridge. The bridge's animations call "SpawnDust(2)" instead of "Trigger(2)".
class BridgeCollapseAnimationEvents : public engine::Component {
 public:
  std::vector<EffectCue> m_DustEffects;
  void SpawnDust(int index);  // ignores unknown indices
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
};
}  // namespace BridgeCollapse

}  // namespace KovraEngine::Cinematics
