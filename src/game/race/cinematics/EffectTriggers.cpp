/*
 * Plays entries of a cue list by index. Both components prepare their cues at creation and later
 * play them through PlayCue. Playing a cue fires its Triggerable and, if Prepare has made a copy
 * of the effect, spawns that copy at the proxy's position of that moment.
 */
#include "game/race/cinematics/EffectTriggers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "game/race/effects/EffectsManager.h"
#include "game/race/track/Triggers.h"

namespace KovraEngine::Cinematics {

using BridgeCollapse::BridgeCollapseAnimationEvents;

REGISTER(GenericEffectTriggerSet);
REGISTER(BridgeCollapseAnimationEvents);

void EffectCue::Declare(engine::Declaration& d) {
  OPTIONAL(Triggerable);

  // ---- not used by the game yet
  OPTIONAL(Effect);
  OPTIONAL(PositionProxy);
}
void GenericEffectTriggerSet::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_Triggers);
  CALL(Trigger);
}
void BridgeCollapseAnimationEvents::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_DustEffects);
  CALL(SpawnDust);
}

void EffectCue::Play() {
  if (Triggerable) Triggerable->Trigger();
  // Prepare creates EffectInstance only if a PositionProxy is set, which is why the proxy isn't
  // checked again here.
  if (EffectInstance && EffectsManager::IsInstantiated())  // not used by the game yet
    EffectsManager::Instance()->Spawn(EffectInstance, PositionProxy->Position(), PositionProxy->Up());
}

static void PlayCue(std::vector<EffectCue>& cues, int index) {
  // The sign is tested before the cast, since -1 would become a huge size_t. With three cues, 0 to
  // 2 play and 3 does nothing.
  if (index >= 0 && index < int(cues.size())) cues[size_t(index)].Play();
}
void GenericEffectTriggerSet::Trigger(int index) { PlayCue(m_Triggers, index); }
void BridgeCollapseAnimationEvents::SpawnDust(int index) {
  // Without an EffectsManager the whole cue is dropped, including its Triggerable, whereas
  // GenericEffectTriggerSet would still fire that.
  if (EffectsManager::IsInstantiated()) PlayCue(m_DustEffects, index);
}

// ---- not used by the game yet: no cue has an Effect

void EffectCue::Prepare(engine::SceneObject& owner) {
  if (!Effect) return;
  if (!PositionProxy) return engine::LogError("An effect without a PositionProxy can't be played: " + owner.name);
  const engine::Ref<engine::SceneObject> instance = Effect->object->Copy(PositionProxy->object);
  instance->SetActive(false);
  EffectInstance = instance->Get<::Effect>();
}

void GenericEffectTriggerSet::AtCreation() {
  for (EffectCue& cue : m_Triggers) cue.Prepare(*object);
}
void BridgeCollapseAnimationEvents::AtCreation() {
  for (EffectCue& cue : m_DustEffects) cue.Prepare(*object);
}

}  // namespace KovraEngine::Cinematics
