#include "game/race/cinematics/EffectTriggers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/race/effects/EffectsManager.h"
#include "game/race/track/Triggers.h"

namespace KovraEngine::Cinematics {

REGISTER(GenericEffectTriggerSet);
namespace BridgeCollapse {
REGISTER(BridgeCollapseAnimationEvents);
}

void EffectCue::Declare(engine::Declaration& d) {
  OPTIONAL(Triggerable);
  OPTIONAL(Effect);
  OPTIONAL(PositionProxy);
}

void EffectCue::Prepare(engine::SceneObject& owner) {
  if (!Effect) return;
  const engine::Ref<engine::SceneObject> instance = Effect->object->Copy(PositionProxy ? PositionProxy->object : &owner);
  instance->SetActive(false);
  EffectInstance = instance->Get<::Effect>();
}

void EffectCue::Play() {
  if (EffectInstance && PositionProxy && EffectsManager::IsInstantiated())
    EffectsManager::Instance()->Spawn(EffectInstance, PositionProxy->Position(), PositionProxy->Up());
  if (Triggerable) Triggerable->Trigger();
}

static void PrepareAll(std::vector<EffectCue>& cues, engine::SceneObject& owner) {
  for (EffectCue& cue : cues) cue.Prepare(owner);
}
static void PlayCue(std::vector<EffectCue>& cues, int index) {
  if (index >= 0 && index < int(cues.size())) cues[size_t(index)].Play();
}

void GenericEffectTriggerSet::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_Triggers);
  CALL(Trigger);
}
void GenericEffectTriggerSet::AtCreation() { PrepareAll(m_Triggers, *object); }
void GenericEffectTriggerSet::Trigger(int index) { PlayCue(m_Triggers, index); }

void BridgeCollapse::BridgeCollapseAnimationEvents::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_DustEffects);
  CALL(SpawnDust);
}
void BridgeCollapse::BridgeCollapseAnimationEvents::AtCreation() { PrepareAll(m_DustEffects, *object); }
void BridgeCollapse::BridgeCollapseAnimationEvents::SpawnDust(int index) {
  if (EffectsManager::IsInstantiated()) PlayCue(m_DustEffects, index);
}

}  // namespace KovraEngine::Cinematics
