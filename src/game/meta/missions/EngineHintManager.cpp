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

// Returns the tutorial that stores whether the hint was shown. Other hint types have none, so they count as already shown.
static Tutorial TutorialOf(ENGINE_HINT_TYPE hint) {
  if (hint == ENGINE_HINT_TYPE::badDriverHint) return Tutorial::Hint_BadDriver;
  return hint == ENGINE_HINT_TYPE::boostReminderHint ? Tutorial::Hint_Boost : Tutorial::None;
}

bool EngineHintManager::ShouldCheckHintCondition(ENGINE_HINT_TYPE hint) const {
  return !Storage::User().TutorialData().IsTutorialCompleted(TutorialOf(hint));
}

// Shows the hint, unless something else is happening.
bool EngineHintManager::HintConditionMet(ENGINE_HINT_TYPE hint) {
  if (!ShouldCheckHintCondition(hint)) return false;
  const engine::Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || race->EngineState() != ENGINESTATE::running || race->CurrentScriptedSequence()) return false;
  if (hint == ENGINE_HINT_TYPE::badDriverHint) {
    // The hint suggests other steering controls, which don't exist for the keyboard.
    if (engine::Input::UsesKeyboard()) return false;
    race->SetScriptedSequence(badDriverHintSequence);
    race->SendHUDEvent({.eventType = HUD_EVENT_TYPE::tutorial_drivingTrouble});
  } else {  // boostReminderHint: ShouldCheckHintCondition has excluded all others
    race->SetScriptedSequence(boostReminderHintSequence);
    race->SendHUDEvent({.eventType = HUD_EVENT_TYPE::tutorial_boostReminder});
  }
  QuonLog::Log("Hint shown: " + std::string(engine::EnumNames<ENGINE_HINT_TYPE>::Of(hint)));
  Storage::User().TutorialData().SetTutorialComplete(TutorialOf(hint));
  return true;
}

void EngineHintManager::KillCurrentHintSequence() {
  const engine::Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  const Sequence current = race ? race->CurrentScriptedSequence() : nullptr;
  if (current && (current == brakeHintSequence || current == badDriverHintSequence || current == boostReminderHintSequence))
    race->RemoveCurrentScriptedSequence();
}
