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

  // What a feat adds to the meter is multiplied by the refill rate, which lies between these limits.
  static constexpr float minRefillRate = 10;
  static constexpr float maxRefillRate = 25;
  float refillRate = 0;
  float fullDuration = 0;  // s of a boost from a full meter

  float Level() const { return level; }
  void SetLevel(float to) { level = to; }
  void Fill(float amount);             // up to a full meter
  void FillForFeat(const Feat& feat);  // no effect while boosting

  bool IsBoosting() const { return isBoosting; }
  float TimeLeft() const { return timeLeft; }  // s
  float FractionLeft() const { return timeLeft > 0 && fullDuration > 0 ? timeLeft / fullDuration : 0; }
  float StartLevel() const { return startLevel; }  // level at which the last boost started
  bool WasStartedFull() const { return isBoosting && startLevel >= 1; }

  void Start(float now);
  void Burn(float time) { timeLeft -= time; }

  // Four ways to end a boost. They differ in what comes back to the meter.
  void End(float now);                            // after a collision, or when the time is up: the unused part of this boost
  void Pause();                                   // when the driver releases the control: all the time left, even of earlier boosts
  void Stop() { isBoosting = false; }             // when the car is reset: nothing comes back
  void SetBoosting(bool to) { isBoosting = to; }  // sets the state of a replayed car, whose meter isn't used

 private:
  float level = 0;
  float timeLeft = 0;  // s
  float startLevel = 0;
  float startTime = 0;  // game time in s at which the last boost began
  float duration = 0;   // s of the last boost
  bool isBoosting = false;
};

}  // namespace KovraEngine
