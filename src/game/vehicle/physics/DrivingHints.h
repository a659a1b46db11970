#pragma once

namespace KovraEngine {

// Detects that the player drives badly or forgets to boost, and shows a hint. Each of the two hints is shown only once to a player.
class DrivingHints {
 public:
  void Begin();                                        // called at the start of a race
  void WatchDriving(bool on) { watchesDriving = on; }  // false during the first lessons, in which all players drive slowly
  // speedRatio: share of the top speed, 0 to 1. time: s since the last call.
  void RateDriving(float speedRatio, float crashesPerMinute, float time);
  void CheckForgottenBoost(bool isWaitingFull, float time);  // isWaitingFull: the player could boost with a full meter

 private:
  bool watchesDriving = false;
  bool watchesBoost = false;
  float speedRating = 1;      // smoothed speed of the car; 1: that of a good driver
  float slowDrivingTime = 0;  // s
  float fullMeterTime = 0;    // s for which the boost meter has been full
};

}  // namespace KovraEngine
