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
  constexpr float goodSpeedRatio = .75f;                  // share of the top speed; drivers who reach it are rated 1
  constexpr float smoothingRate = .1f;                    // how fast the rating changes, per s
  constexpr float slowSpeedRatio = .6f;                   // rating below which a driver is slow
  constexpr float minSlowTime = 3;                        // s
  constexpr float manyCrashes = 12, crashesWhenSlow = 6;  // per minute
  if (!watchesDriving) return;
  const bool isFaster = speedRatio / goodSpeedRatio > smoothedSpeedRatio;
  smoothedSpeedRatio += (isFaster ? smoothingRate : -smoothingRate) * time;
  slowDrivingTime = smoothedSpeedRatio < slowSpeedRatio ? slowDrivingTime + time : 0;
  const bool isSlow = slowDrivingTime > minSlowTime;
  const bool isBad = crashesPerMinute > (isSlow ? crashesWhenSlow : manyCrashes);
  if (isBad && ShowHint(ENGINE_HINT_TYPE::badDriverHint)) watchesDriving = false;
}

void DrivingHints::CheckForgottenBoost(bool isWaitingFull, float time) {
  constexpr float hintDelay = 10;  // s
  fullMeterTime = isWaitingFull ? fullMeterTime + time : 0;
  if (watchesBoost && fullMeterTime > hintDelay && ShowHint(ENGINE_HINT_TYPE::boostReminderHint)) watchesBoost = false;
}

}  // namespace KovraEngine
