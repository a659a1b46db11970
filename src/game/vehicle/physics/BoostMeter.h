#pragma once

namespace KovraEngine {

// The boost meter of a car, and the boost that consumes it. Good driving fills the meter while the car isn't boosting. A boost uses
// the whole meter; if it is interrupted, the unused part comes back. Levels are shares of a full meter, times are in seconds.
class BoostMeter {
 public:
  static constexpr float minRefillRate = 10, maxRefillRate = 25;
  float refillRate = 0;    // between the two constants above
  float fullDuration = 0;  // duration in s of a boost from a full meter

  float Level() const { return level; }
  void SetLevel(float to) { level = to; }
  void Fill(float amount);  // up to a full meter
  // Rewards a feat such as a drift. multiplier: its value; weight: 0 uses this car's refill rate, 1 the highest one; globalRate:
  // applies to all cars.
  void FillForFeat(float multiplier, float weight, float globalRate);

  bool IsBoosting() const { return isBoosting; }
  bool IsMaximum() const { return isMaximum; }  // a boost of exactly 1 s, after which the camera returns later
  float TimeLeft() const { return timeLeft; }   // s
  float FractionLeft() const { return timeLeft > 0 && fullDuration > 0 ? timeLeft / fullDuration : 0; }
  float StartLevel() const { return startLevel; }  // level at which the last boost started

  void Start(float now);
  bool Burn(float time);                           // false if nothing is left
  void End(float now, bool isUsedUp);              // isUsedUp: doesn't return the unused part
  void Pause();                                    // returns the unused part to the meter
  void SetBoosting(bool to) { isBoosting = to; }   // for replayed cars
  void Stop() { isBoosting = isMaximum = false; }  // without changing the meter

 private:
  float level = 0, timeLeft = 0, startLevel = 0;
  float startTime = 0, duration = 0;  // of the last boost
  bool isBoosting = false, isMaximum = false;
};

}  // namespace KovraEngine
