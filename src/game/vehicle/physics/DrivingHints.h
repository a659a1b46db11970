#pragma once

namespace KovraEngine {

// Detects that the player drives badly or forgets to boost, and shows a hint: once per race, and only until it was shown often
// enough.
class DrivingHints {
 public:
  void Begin();                                        // at the start of a race
  void WatchDriving(bool on) { watchesDriving = on; }  // lessons switch this off and on
  // pace: share of the top speed; crashes: collisions with walls per minute.
  void RateDriving(float pace, float crashes, float time);
  void CheckForgottenBoost(bool isWaitingFull, float time);  // isWaitingFull: the player could boost with a full meter

 private:
  bool watchesDriving = false, watchesBoost = false;
  float quality = 1, slowTime = 0, fullTime = 0;  // moving average of the pace, 1 is good; s
};

}  // namespace KovraEngine
