#include "game/vehicle/physics/BoostMeter.h"
#include "engine/core/Maths.h"

namespace KovraEngine {

static constexpr float levelPerPoint = .000008f;  // share of a full meter per point, at a refill rate of 1

void BoostMeter::Fill(float amount) { level = std::min(level + amount, 1.f); }

void BoostMeter::FillForFeat(const Feat& feat) {
  if (isBoosting) return;
  const float rate = refillRate + (maxRefillRate - refillRate) * feat.weight;
  Fill(rate * feat.points * feat.globalRate * levelPerPoint);
}

void BoostMeter::Start(float now) {
  startLevel = level;
  startTime = now;
  duration = fullDuration * level;
  timeLeft = std::max(timeLeft, duration);  // an earlier boost may still be running
  isBoosting = true;
  level = 0;
}

void BoostMeter::End(float now) {
  Stop();
  timeLeft = 0;
  const bool startedEmpty = duration <= 0;  // the game can start a boost regardless of the meter
  if (startedEmpty) level = 0;
  else level = std::max(startLevel * (1 - engine::Clamp01((now - startTime) / duration)), level);
}

void BoostMeter::Pause() {
  Stop();
  if (timeLeft > 0 && fullDuration > 0) level = timeLeft / fullDuration;
}

}  // namespace KovraEngine
