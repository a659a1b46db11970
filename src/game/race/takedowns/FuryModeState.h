#pragma once
#include "engine/core/Event.h"

namespace KovraEngine::Gameplay::EndlessTakedown {

// A car's fury meter, called Pool, and the time of its fury mode. Damage to targets fills the meter, which otherwise slowly
// empties. A full meter is used up by fury mode.
class FuryModeState {
 public:
  engine::Event<> Started;
  engine::Event<> Stopped;
  engine::Event<> PoolValueChanged;  // not sent when fury mode empties the meter, which Started and Stopped report

  float Pool() const { return mPool; }  // 0 to its maximum
  void SetPool(float to);
  float PoolMax() const { return mPoolMax; }
  float PoolPercentage() const { return mPool / mPoolMax; }  // 0 to 1
  void SetPoolPercentage(float to);                          // 0 to 1

  bool Active() const { return mActive; }
  float MaxDuration() const;  // how long fury mode lasts if it starts with a full meter, in s; a race can change it
  void SetMaxDuration(float seconds) { mMaxDuration = seconds; }
  float Duration() const { return mDuration; }  // s, of the current fury mode
  float TimeElapsed() const;                    // s; the first second doesn't count
  float TimeRemaining() const { return mActive ? mDuration - TimeElapsed() : 0; }
  float TimeRemainingPercentage() const;  // 0 to 1

  void Start();  // duration depends on the meter; has no effect if the current fury mode began with a fuller meter
  void Stop();
  void Step(float delta);  // delta: s

  bool AutoStartOnMaxPool = true;  // starts with a full meter; FuryMode switches this off, and waits until the car is on the ground

  // ---- not used by the game yet
  void Start(float poolPercentageOverride);  // starts fury mode as if this share of the meter were filled
  void SetPoolMax(float to);

 private:
  float mPool = 0;
  float mPoolMax = 4;       // a target's whole health adds 1 to the meter, before multipliers
  float mMaxDuration = 15;  // s
  float mDuration = 0;      // s
  float mTimeStarted = 0;   // s
  bool mActive = false;
};

}  // namespace KovraEngine::Gameplay::EndlessTakedown
