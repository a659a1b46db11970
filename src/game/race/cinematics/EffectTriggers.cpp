#include "game/race/cinematics/EffectTriggers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Log.h"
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

  // ---- not used by the game yet
  OPTIONAL(Effect);
  OPTIONAL(PositionProxy);
}

void EffectCue::Play() {
  if (Triggerable) Triggerable->Trigger();
  if (EffectInstance && EffectsManager::IsInstantiated())  // not used by the game yet
    EffectsManager::Instance()->Spawn(EffectInstance, PositionProxy->Position(), PositionProxy->Up());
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
void BridgeCollapse::BridgeCollapseAnimationEvents::SpawnDust(int index) { PlayCue(m_DustEffects, index); }

// ---- no cue sets Effect yet

void EffectCue::Prepare(engine::SceneObject& owner) {
  if (!Effect) return;
  if (!PositionProxy) return engine::LogError("An effect without a PositionProxy can't be played: " + owner.name);
  const engine::Ref<engine::SceneObject> instance = Effect->object->Copy(PositionProxy->object);
  instance->SetActive(false);
  EffectInstance = instance->Get<::Effect>();
}

}  // namespace KovraEngine::Cinematics
