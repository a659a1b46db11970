#pragma once
#include "core/MonoSingleton.h"
#include "engine/core/EnumNames.h"
#include "game/race/cinematics/ScriptedSequence.h"

ENUM(ENGINE_HINT_TYPE, NONE = -1, brakeReminderHint = 1, badDriverHint, boostReminderHint)

// Interrupts a race to show a hint to a player who has difficulties. Each hint is shown at most once per player. The cars detect
// when a hint is needed; the HUD shows the text.
class EngineHintManager : public MonoSingleton<EngineHintManager> {
  using Sequence = engine::Ref<KovraEngine::ScriptedSequence>;

 public:
  Sequence brakeHintSequence, badDriverHintSequence, boostReminderHintSequence;  // stop the race's time while a hint is shown

  bool ShouldCheckHintCondition(ENGINE_HINT_TYPE inHintType) const;  // false if the hint was already shown, or doesn't exist
  bool HintConditionMet(ENGINE_HINT_TYPE inHintType);                // false if the hint can't be shown now; try again later
  void KillCurrentHintSequence();                                    // continues the race

  void Declare(engine::Declaration& d) override;

 protected:
  void OnAwake() override {}
  void OnDestroyed() override {}
};
