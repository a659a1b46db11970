#pragma once
#include "core/MonoSingleton.h"
#include "engine/core/EnumNames.h"
#include "game/race/cinematics/ScriptedSequence.h"

// Hints during a race. badDriverHint: try other steering controls. boostReminderHint: how to boost. brakeReminderHint isn't shown
// any more, since the tutorial teaches players to brake.
ENUM(ENGINE_HINT_TYPE, NONE = -1, brakeReminderHint = 1, badDriverHint, boostReminderHint)

// Interrupts a race to show a hint to a player who has difficulties. Each hint is shown at most once per player. The cars detect
// when a hint is needed; the HUD shows the text.
class EngineHintManager : public MonoSingleton<EngineHintManager> {
  using Sequence = engine::Ref<KovraEngine::ScriptedSequence>;

 public:
  // Sequences that stop the race while a hint is shown.
  Sequence brakeHintSequence;  // the game no longer starts this sequence
  Sequence badDriverHintSequence;
  Sequence boostReminderHintSequence;

  bool ShouldCheckHintCondition(ENGINE_HINT_TYPE hint) const;  // false if the hint was already shown, or isn't shown any more
  // Shows the hint. Call it when the player needs the hint. Returns false if that isn't possible now; try again later.
  bool HintConditionMet(ENGINE_HINT_TYPE hint);
  void KillCurrentHintSequence();  // continues the race

  void Declare(engine::Declaration& d) override;

 protected:
  void OnAwake() override {}
  void OnDestroyed() override {}
};
