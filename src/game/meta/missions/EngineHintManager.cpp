/*
 * Interrupts a running race with a scripted sequence and a HUD event to show a hint, and records
 * the hint as a completed tutorial. HintConditionMet does this in one go, after
 * ShouldCheckHintCondition has ruled out hints that are done. KillCurrentHintSequence ends the
 * sequence again.
 */
#include "game/meta/missions/EngineHintManager.h"
#include "core/QuonLog.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/input/Input.h"
#include "game/profile/UserData.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/session/GameEngine.h"

REGISTER(EngineHintManager);

void EngineHintManager::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(brakeHintSequence);
  FIELD(badDriverHintSequence);
  FIELD(boostReminderHintSequence);
}

// Returns the tutorial that stores whether the hint was shown.
static Tutorial TutorialOf(ENGINE_HINT_TYPE hint) {
  switch (hint) {
    case ENGINE_HINT_TYPE::badDriverHint: return Tutorial::Hint_BadDriver;
    case ENGINE_HINT_TYPE::boostReminderHint: return Tutorial::Hint_Boost;
    default: return Tutorial::None;  // counts as completed, so that hints without a tutorial are never shown
  }
}

bool EngineHintManager::ShouldCheckHintCondition(ENGINE_HINT_TYPE hint) const {
  return !Storage::User().TutorialData().IsTutorialCompleted(TutorialOf(hint));
}

bool EngineHintManager::HintConditionMet(ENGINE_HINT_TYPE hint) {
  if (!ShouldCheckHintCondition(hint)) return false;
  // Two-way choices are enough from here on, since the check above lets only the two hints with a
  // tutorial of their own pass.
  const bool isAboutSteering = hint == ENGINE_HINT_TYPE::badDriverHint;  // otherwise, the hint is about boosting
  if (isAboutSteering && engine::Input::UsesKeyboard()) return false;    // the keyboard has no other steering controls

  const engine::Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  // A sequence already under way takes precedence, so that a hint doesn't displace it.
  const bool canInterrupt = race && race->EngineState() == ENGINESTATE::running && !race->CurrentScriptedSequence();
  if (!canInterrupt) return false;

  QuonLog::Log(isAboutSteering ? ">>> bad driver hint" : ">>> boost reminder hint");
  race->SetScriptedSequence(isAboutSteering ? badDriverHintSequence : boostReminderHintSequence);
  race->SendHUDEvent(
      {.eventType = isAboutSteering ? HUD_EVENT_TYPE::tutorial_drivingTrouble : HUD_EVENT_TYPE::tutorial_boostReminder});
  // Marked only once the hint has been shown: after a refusal above, a later call can still show
  // it.
  Storage::User().TutorialData().SetTutorialComplete(TutorialOf(hint));
  return true;
}

void EngineHintManager::KillCurrentHintSequence() {
  const engine::Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  const Sequence current = race ? race->CurrentScriptedSequence() : nullptr;
  // Must come before the comparisons, as a null sequence would equal a hint field that isn't set.
  if (!current) return;
  // Sequences that don't belong to a hint are left running.
  const bool isHint = current == badDriverHintSequence || current == boostReminderHintSequence || current == brakeHintSequence;
  if (isHint) race->RemoveCurrentScriptedSequence();
}
