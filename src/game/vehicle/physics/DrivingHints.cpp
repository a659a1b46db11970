#include "game/vehicle/physics/DrivingHints.h"
#include "game/data/races/DRace.h"
#include "game/meta/missions/EngineHintManager.h"
#include "game/race/session/GameEngine.h"

namespace KovraEngine {

// Shows the hint. Returns false if that isn't possible now, such as during a scripted sequence.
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

  constexpr float goodSpeedRatio = .75f;  // drivers who keep this share of the top speed are rated 1
  constexpr float ratingChange = .1f;     // per s
  const bool isFaster = speedRatio / goodSpeedRatio > speedRating;
  speedRating += (isFaster ? ratingChange : -ratingChange) * time;

  constexpr float slowRating = .6f;
  constexpr float minSlowTime = 3;  // s
  slowDrivingTime = speedRating < slowRating ? slowDrivingTime + time : 0;
  const bool isSlow = slowDrivingTime > minSlowTime;

  // Crashes per minute up to which a driver needs no hint
  constexpr float maxCrashes = 12, maxCrashesWhenSlow = 6;
  const bool isBad = crashesPerMinute > (isSlow ? maxCrashesWhenSlow : maxCrashes);
  if (isBad && ShowHint(ENGINE_HINT_TYPE::badDriverHint)) watchesDriving = false;
}

void DrivingHints::CheckForgottenBoost(bool isWaitingFull, float time) {
  constexpr float hintDelay = 10;  // s
  fullMeterTime = isWaitingFull ? fullMeterTime + time : 0;
  if (watchesBoost && fullMeterTime > hintDelay && ShowHint(ENGINE_HINT_TYPE::boostReminderHint)) watchesBoost = false;
}

}  // namespace KovraEngine
