#pragma once

namespace KovraEngine {

// The boost meter of a car, and the boost that consumes it. Good driving fills the meter while the car isn't boosting. A boost uses
// the whole meter; if it is interrupted, the unused part comes back. Levels are shares of a full meter, times are in seconds.
class BoostMeter {
 public:
  struct Feat {            // such as a drift
    float points = 0;      // amount of the feat × boostRefillMultiplier in StatsTracking.tsv
    float weight = 0;      // from 0, which fills the meter at this car's refill rate, to 1, which fills it at the highest one
    float globalRate = 1;  // additional factor, which is the same for all cars
  };

  // What a feat adds to the meter is multiplied by the car's refill rate, which lies between these limits.
  static constexpr float minRefillRate = 10;
  static constexpr float maxRefillRate = 25;
  float refillRate = 0;
  float fullDuration = 0;  // of a boost from a full meter

  // ---- meter
  float Level() const { return level; }
  void SetLevel(float to) { level = to; }
  void Fill(float amount);             // up to a full meter
  void FillForFeat(const Feat& feat);  // no effect while boosting

  // ---- boost
  void Start(float now);  // now: game time
  void Burn(float time) { timeLeft -= time; }
  bool IsBoosting() const { return isBoosting; }
  float TimeLeft() const { return timeLeft; }
  float FractionLeft() const { return timeLeft > 0 && fullDuration > 0 ? timeLeft / fullDuration : 0; }
  float StartLevel() const { return startLevel; }  // level at which the last boost started
  bool IsMaximum() const { return isMaximum; }     // the boost began with 1 s; afterwards, the camera keeps its wide view longer
  void SetBoosting(bool to) { isBoosting = to; }   // only for replayed cars, since they don't use the meter

  // ---- ends of a boost
  // After a collision, or when the time is up: the unused part of the last boost comes back to the meter.
  void End(float now);
  // When the driver releases the control: all remaining time returns to the meter, even if it is from an earlier, longer boost.
  void Pause();
  // When the car is reset: no time returns to the meter.
  void Stop();

 private:
  float level = 0;
  float timeLeft = 0;
  bool isBoosting = false;
  bool isMaximum = false;

  // the last boost
  float startLevel = 0;
  float startTime = 0;  // game time
  float duration = 0;
};

}  // namespace KovraEngine
