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
  timeLeft = std::max(timeLeft, duration);  // an earlier boost may still be running; the longer one counts
  isBoosting = true;
  level = 0;
}

// Ends the boost after a collision or when its time is up. The unused part of it comes back to the meter.
void BoostMeter::End(float now) {
  Stop();
  timeLeft = 0;
  if (duration <= 0) {  // the game has started the boost although the meter was empty
    level = 0;
    return;
  }
  const float unusedShare = 1 - engine::Clamp01((now - startTime) / duration);
  level = std::max(startLevel * unusedShare, level);  // the meter may have gained more during the boost
}

// Ends the boost when the driver releases the control. The remaining boost time is returned to the meter.
void BoostMeter::Pause() {
  Stop();
  if (timeLeft > 0 && fullDuration > 0) level = std::max(timeLeft / fullDuration, level);  // the higher level counts, as in End
}

}  // namespace KovraEngine
