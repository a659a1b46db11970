#pragma once

namespace KovraEngine {

// What a car has to boost with, and the boost that burns it. Driving well fills the meter while no boost runs. A boost takes
// all that it holds; when it is broken off, what wasn't burnt comes back. Levels are shares of a full meter, times seconds.
class BoostMeter {
 public:
  static constexpr float lowestRefillRate = 10, highestRefillRate = 25;
  float refillRate = 0;    // of this car, between those two
  float fullDuration = 0;  // s that a full meter lasts

  float Level() const { return level; }
  void SetLevel(float to) { level = to; }
  void Fill(float amount);  // to the brim at most
  // multiplier: what the feat is worth; share: 0 fills at this car's rate, 1 at the highest; rateOfAll: of every car
  void FillForFeat(float multiplier, float share, float rateOfAll);

  bool IsBoosting() const { return isBoosting; }
  bool IsMaximum() const { return isMaximum; }  // this boost lasts a second
  float TimeLeft() const { return timeLeft; }   // s
  float ShareLeft() const { return timeLeft > 0 && fullDuration > 0 ? timeLeft / fullDuration : 0; }
  float Burnt() const { return burnt; }  // what the last boost took

  void Start(float now);
  bool Burn(float time);                             // false: nothing is left
  void End(float now, bool isUsedUp);                // isUsedUp: nothing comes back
  void Pause();                                      // keeps what is left
  void Follow(bool boosts) { isBoosting = boosts; }  // a recorded car boosts when its record says so
  void Stop() { isBoosting = isMaximum = false; }    // the meter stays as it is

 private:
  float level = 0, timeLeft = 0, burnt = 0;
  float startedAt = 0, duration = 0;  // of the last boost
  bool isBoosting = false, isMaximum = false;
};

}  // namespace KovraEngine
