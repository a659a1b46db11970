#pragma once
#include "core/MonoSingleton.h"
#include "engine/core/EnumNames.h"
#include "game/race/cinematics/ScriptedSequence.h"

// Hints during a race. badDriverHint: try other steering controls. boostReminderHint: how to boost. brakeReminderHint isn't shown
// any more, since the tutorial teaches players to brake.
ENUM(ENGINE_HINT_TYPE, NONE = -1, brakeReminderHint = 1, badDriverHint, boostReminderHint)

// Slows a race down to show a hint to a player who has difficulties. Each hint is shown at most once per player. DrivingHints
// detects when the player needs a hint, and the HUD shows its text.
class EngineHintManager : public MonoSingleton<EngineHintManager> {
 public:
  using Sequence = engine::Ref<KovraEngine::ScriptedSequence>;

  bool ShouldCheckHintCondition(ENGINE_HINT_TYPE hint) const;  // false if the hint was already shown, or isn't shown any more
  // Call it when the player needs the hint. Shows the hint, unless the race can't be interrupted now. Returns whether it was shown.
  bool HintConditionMet(ENGINE_HINT_TYPE hint);
  void KillCurrentHintSequence();  // lets the race continue at normal speed

  // Sequences that nearly stop time while a hint is shown.
  Sequence badDriverHintSequence;
  Sequence boostReminderHintSequence;
  Sequence brakeHintSequence;  // unused: the game doesn't start this sequence any more

  void Declare(engine::Declaration& d) override;

 protected:
  void OnAwake() override {}
  void OnDestroyed() override {}
};
