#pragma once
#include "core/MonoSingleton.h"
#include "engine/core/EnumNames.h"
#include "engine/core/NotBuilt.h"

ENUM(ENGINE_HINT_TYPE, brakeReminderHint = 1, badDriverHint, boostReminderHint)

namespace KovraEngine { class ScriptedSequence; }

// Hints for players who have trouble.
class EngineHintManager : public MonoSingleton<EngineHintManager> {
 public:
  engine::Ref<KovraEngine::ScriptedSequence> badDriverHintSequence, boostReminderHintSequence;   // the race slows down for a hint
  void KillCurrentHintSequence() { engine::NotBuilt("EngineHintManager::KillCurrentHintSequence"); }
  bool ShouldCheckHintCondition(ENGINE_HINT_TYPE) { return engine::NotBuilt("EngineHintManager::ShouldCheckHintCondition"); }
  bool HintConditionMet(ENGINE_HINT_TYPE) { return engine::NotBuilt("EngineHintManager::HintConditionMet"); }

 protected:
  void OnAwake() override {}
  void OnDestroyed() override {}
};
