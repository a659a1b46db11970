#pragma once
#include "core/MonoSingleton.h"
#include "engine/core/EnumNames.h"
#include "game/race/cinematics/ScriptedSequence.h"

ENUM(ENGINE_HINT_TYPE, NONE = -1, brakeReminderHint = 1, badDriverHint, boostReminderHint)

// Stops a race once to help a player who has trouble: each hint comes at most once in their life. The cars watch for the
// conditions and tell it; the HUD shows the words.
class EngineHintManager : public MonoSingleton<EngineHintManager> {
  using Sequence = engine::Ref<KovraEngine::ScriptedSequence>;

 public:
  Sequence brakeHintSequence, badDriverHintSequence, boostReminderHintSequence;  // how time stands still meanwhile

  bool ShouldCheckHintCondition(ENGINE_HINT_TYPE inHintType) const;  // false: it has been shown, or there is none
  bool HintConditionMet(ENGINE_HINT_TYPE inHintType);                // false: not now; ask again
  void KillCurrentHintSequence();                                    // the race goes on

  void Declare(engine::Declaration& d) override;

 protected:
  void OnAwake() override {}
  void OnDestroyed() override {}
};
