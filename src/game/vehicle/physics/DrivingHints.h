#pragma once

namespace KovraEngine {

// Detects that the player drives badly or forgets to boost, and shows a hint: once per race, and only until it was shown often
// enough.
class DrivingHints {
 public:
  void Begin();                                        // called at the start of a race
  void WatchDriving(bool on) { watchesDriving = on; }  // lessons switch this off and on
  // time: s since the last call
  void RateDriving(float speedRatio, float crashesPerMinute, float time);
  void CheckForgottenBoost(bool isWaitingFull, float time);  // isWaitingFull: the player could boost with a full meter

 private:
  bool watchesDriving = false;
  bool watchesBoost = false;
  float smoothedSpeedRatio = 1;  // 1 is good driving
  float slowDrivingTime = 0;     // s
  float fullMeterTime = 0;       // s for which the boost meter has been full
};

}  // namespace KovraEngine
