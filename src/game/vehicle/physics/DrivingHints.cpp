#include "game/vehicle/physics/DrivingHints.h"
#include "game/data/races/DRace.h"
#include "game/meta/missions/EngineHintManager.h"
#include "game/race/session/GameEngine.h"

namespace KovraEngine {

static bool ShowHint(ENGINE_HINT_TYPE hint) {
  const engine::Ref<EngineHintManager> hints = EngineHintManager::InstanceOrDefault();
  return hints && hints->HintConditionMet(hint);
}

void DrivingHints::Begin() {
  const engine::Ref<EngineHintManager> hints = EngineHintManager::InstanceOrDefault();
  if (!hints) return;
  watchesDriving = hints->ShouldCheckHintCondition(ENGINE_HINT_TYPE::badDriverHint);
  const DRace* race = GameEngine::currentRace.Get();
  const bool isBoostTaughtHere = race && race->IsFirstTutorialRace();
  watchesBoost = !isBoostTaughtHere && hints->ShouldCheckHintCondition(ENGINE_HINT_TYPE::boostReminderHint);
}

void DrivingHints::RateDriving(float pace, float crashes, float time) {
  if (!watchesDriving) return;
  quality += (pace / .75f > quality ? .1f : -.1f) * time;
  slowTime = quality < .6f ? slowTime + time : 0;
  if (((slowTime > 3 && crashes > 6) || crashes > 12) && ShowHint(ENGINE_HINT_TYPE::badDriverHint)) watchesDriving = false;
}

void DrivingHints::CheckForgottenBoost(bool isWaitingFull, float time) {
  constexpr float hintDelay = 10;  // s
  fullTime = isWaitingFull ? fullTime + time : 0;
  if (watchesBoost && fullTime > hintDelay && ShowHint(ENGINE_HINT_TYPE::boostReminderHint)) watchesBoost = false;
}

}  // namespace KovraEngine
