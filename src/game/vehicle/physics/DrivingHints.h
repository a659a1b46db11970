#pragma once

namespace KovraEngine {

// Notices that the player drives badly, or forgets to boost, and has them told: once in a race, until they have heard it often.
class DrivingHints {
 public:
  void Begin();                                            // for a race
  void WatchDriving(bool on) { watchesDriving = on; }      // whether it is worth a word; lessons switch it
  void SeeDriving(float pace, float crashes, float time);  // pace: share of the top speed; crashes: at walls, in a minute
  void SeeTank(bool isWaitingFull, float time);            // isWaitingFull: a boost would be there for the asking

 private:
  bool watchesDriving = false, watchesTank = false;
  float quality = 1, slowTime = 0, fullTime = 0;  // of the driving, 0 to 1 and more; s
};

}  // namespace KovraEngine
