#include "game/vehicle/physics/BoostMeter.h"
#include "engine/core/Maths.h"

namespace KovraEngine {

void BoostMeter::Fill(float amount) { level = std::min(level + amount, 1.f); }

void BoostMeter::FillForFeat(const Feat& feat) {
  constexpr float levelPerPoint = .000008f;  // at a refill rate of 1
  if (isBoosting) return;
  const float rate = refillRate + (maxRefillRate - refillRate) * feat.weight;
  Fill(rate * feat.points * feat.globalRate * levelPerPoint);
}

void BoostMeter::Start(float now) {
  startLevel = level;
  startTime = now;
  duration = fullDuration * level;
  timeLeft = std::max(timeLeft, duration);  // an earlier boost may still be running; the longer one counts
  isBoosting = true;
  isMaximum = engine::Approximately(timeLeft, 1);
  level = 0;
}

void BoostMeter::Stop() {
  isBoosting = isMaximum = false;
  timeLeft = 0;
}

void BoostMeter::End(float now) {
  Stop();
  const bool wasStartedEmpty = duration <= 0;  // the game can start a boost at any level
  if (wasStartedEmpty) {
    level = 0;
    return;
  }
  const float unusedShare = 1 - engine::Clamp01((now - startTime) / duration);
  level = std::max(startLevel * unusedShare, level);  // street cars also fill their meter during a boost
}

void BoostMeter::Pause() {
  level = std::max(FractionLeft(), level);  // street cars also fill their meter during a boost
  Stop();
}

}  // namespace KovraEngine
