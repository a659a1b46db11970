#pragma once

namespace KovraEngine {

// The boost meter of a car, and the boost that consumes it. Good driving fills the meter while the car isn't boosting. A boost uses
// the whole meter; if it is interrupted, the unused part comes back. Levels are shares of a full meter, times are in seconds.
class BoostMeter {
 public:
  static constexpr float minRefillRate = 10;
  static constexpr float maxRefillRate = 25;
  float refillRate = 0;    // between the two constants above
  float fullDuration = 0;  // duration in s of a boost from a full meter

  float Level() const { return level; }
  void SetLevel(float to) { level = to; }
  void Fill(float amount);  // up to a full meter
  struct Feat {             // such as a drift
    float multiplier = 0;   // its value
    float weight = 0;       // 0 fills the meter at this car's refill rate, 1 at the highest one
    float globalRate = 1;   // applies to all cars
  };
  void FillForFeat(const Feat& feat);  // no effect while boosting

  bool IsBoosting() const { return isBoosting; }
  bool IsMaximum() const { return isMaximum; }  // a boost of exactly 1 s, after which the camera returns later
  float TimeLeft() const { return timeLeft; }   // s
  float FractionLeft() const { return timeLeft > 0 && fullDuration > 0 ? timeLeft / fullDuration : 0; }
  float StartLevel() const { return startLevel; }  // level at which the last boost started

  void Start(float now);
  bool Burn(float time);                           // false if nothing is left
  void End(float now);                             // returns the unused part to the meter
  void Pause();                                    // the same, by the time that is left
  void SetBoosting(bool to) { isBoosting = to; }   // for replayed cars
  void Stop() { isBoosting = isMaximum = false; }  // without changing the meter

 private:
  float level = 0;
  float timeLeft = 0;  // s
  float startLevel = 0;
  float startTime = 0;  // race time in s at which the last boost began
  float duration = 0;   // s of the last boost
  bool isBoosting = false;
  bool isMaximum = false;
};

}  // namespace KovraEngine
