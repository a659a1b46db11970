#include "game/vehicle/physics/BoostMeter.h"
#include "engine/core/Maths.h"

namespace KovraEngine {

static constexpr float perFeat = .000008f;  // share of a meter for one point at a rate of 1

void BoostMeter::Fill(float amount) { level = std::min(level + amount, 1.f); }

void BoostMeter::Lose(float amount) {
  amount = std::min(amount, isBoosting ? ShareLeft() : level);
  if (isBoosting) timeLeft -= amount * fullDuration;
  else level -= amount;
  lostSoFar += amount;
}

void BoostMeter::FillForFeat(float multiplier, float share, float rateOfAll) {
  if (isBoosting) return;
  const float rate = refillRate + (highestRefillRate - refillRate) * share;
  Fill(rate * multiplier * rateOfAll * perFeat);
}

void BoostMeter::Start() {
  burnt = level;
  timeLeft = std::max(timeLeft, fullDuration * level);
  isBoosting = true;
  isMaximum = engine::Approximately(timeLeft, 1);
  level = 0;
}

bool BoostMeter::Burn(float time) {
  timeLeft -= time;
  return timeLeft > 0;
}

void BoostMeter::End(bool isUsedUp) {
  level = isUsedUp ? 0 : std::max(ShareLeft(), level);
  timeLeft = 0;
  Stop();
}

}  // namespace KovraEngine
