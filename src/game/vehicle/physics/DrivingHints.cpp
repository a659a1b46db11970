#include "game/vehicle/physics/DrivingHints.h"
#include "game/data/races/DRace.h"
#include "game/meta/missions/EngineHintManager.h"
#include "game/race/session/GameEngine.h"

namespace KovraEngine {

static bool ShowHint(ENGINE_HINT_TYPE hint) {
  const engine::Ref<EngineHintManager> manager = EngineHintManager::InstanceOrDefault();
  return manager && manager->HintConditionMet(hint);
}

void DrivingHints::Begin() {
  const engine::Ref<EngineHintManager> manager = EngineHintManager::InstanceOrDefault();
  if (!manager) return;
  watchesDriving = manager->ShouldCheckHintCondition(ENGINE_HINT_TYPE::badDriverHint);
  const DRace* race = GameEngine::currentRace.Get();
  const bool isBoostTaughtHere = race && race->IsFirstTutorialRace();
  watchesBoost = !isBoostTaughtHere && manager->ShouldCheckHintCondition(ENGINE_HINT_TYPE::boostReminderHint);
}

void DrivingHints::RateDriving(float speedRatio, float crashesPerMinute, float time) {
  if (!watchesDriving) return;
  smoothedSpeedRatio += (speedRatio / .75f > smoothedSpeedRatio ? .1f : -.1f) * time;
  slowDrivingTime = smoothedSpeedRatio < .6f ? slowDrivingTime + time : 0;
  // Many crashes are enough; fewer ones count together with slow driving.
  if (((slowDrivingTime > 3 && crashesPerMinute > 6) || crashesPerMinute > 12) && ShowHint(ENGINE_HINT_TYPE::badDriverHint))
    watchesDriving = false;
}

void DrivingHints::CheckForgottenBoost(bool isWaitingFull, float time) {
  constexpr float hintDelay = 10;  // s
  fullMeterTime = isWaitingFull ? fullMeterTime + time : 0;
  if (watchesBoost && fullMeterTime > hintDelay && ShowHint(ENGINE_HINT_TYPE::boostReminderHint)) watchesBoost = false;
}

}  // namespace KovraEngine
